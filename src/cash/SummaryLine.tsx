import type { ReactNode } from "react";
import { classNames } from "#app/widgets/classNames";
import type { Soles } from "#core/db/money/cents";
import { moneyText } from "#core/db/money/soles";
import styles from "./SummaryLine.module.css";

interface SummaryLineProps {
  label: string;
  /** Null where nobody counted. */
  amount: Soles | null;
  /** What the amount does to the sum: it starts it, adds to it, takes from it or is it. */
  kind?: "plain" | "plus" | "minus" | "total" | undefined;
  symbol?: string | undefined;
  /** What the amount holds that one wouldn't guess. */
  hint?: ReactNode;
}

/** One line of a sum that goes down the page. Put them into a `dl`. */
export function SummaryLine({ label, amount, kind = "plain", symbol, hint }: SummaryLineProps) {
  const isSigned = kind === "plus" || kind === "minus";
  const lowers = isSigned && (kind === "minus") !== Number(amount) < 0;
  const look = isSigned ? (lowers ? styles.minus : styles.plus) : styles[kind];
  return (
    <div className={classNames(styles.line, look)}>
      <dt>
        {label}
        {hint && <small className={styles.hint}>{hint}</small>}
      </dt>
      <dd>
        {isSigned && (lowers ? "- " : "+ ")}
        {amount === null ? "Sin contar" : moneyText(isSigned ? Math.abs(amount) : amount, symbol)}
      </dd>
    </div>
  );
}

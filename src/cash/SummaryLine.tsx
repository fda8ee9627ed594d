import { classNames } from "#app/widgets/classNames";
import type { Soles } from "#core/db/money/cents";
import { moneyText } from "#core/db/money/soles";
import styles from "./SummaryLine.module.css";

interface SummaryLineProps {
  label: string;
  amount: Soles;
  /** What the amount does to the sum: it starts it, adds to it, takes from it or is it. */
  kind?: "plain" | "plus" | "minus" | "total" | undefined;
  symbol?: string | undefined;
}

/** One line of a sum that goes down the page. Put them into a `dl`. */
export function SummaryLine({ label, amount, kind = "plain", symbol }: SummaryLineProps) {
  const isSigned = kind === "plus" || kind === "minus";
  const lowers = isSigned && (kind === "minus") !== amount < 0;
  const sign = lowers ? "- " : "+ ";
  const look = isSigned ? (lowers ? styles.minus : styles.plus) : styles[kind];
  return (
    <div className={classNames(styles.line, look)}>
      <dt>{label}</dt>
      <dd>{isSigned ? sign + moneyText(Math.abs(amount), symbol) : moneyText(amount, symbol)}</dd>
    </div>
  );
}

import { classNames } from "#app/widgets/classNames";
import type { Soles } from "#core/db/money/cents";
import { signedAmount } from "../shiftDetail/shiftTextRules";
import styles from "./AuditAmount.module.css";

/** What a difference is worth: below 0 it was lost. */
export const AuditAmount = ({ amount }: { amount: Soles }) => (
  <span className={classNames(amount < 0 && styles.lost, amount > 0 && styles.over)}>
    {signedAmount(amount)}
  </span>
);

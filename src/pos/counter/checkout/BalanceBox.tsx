import type { Ref } from "react";
import { classNames } from "#app/widgets/classNames";
import styles from "./BalanceBox.module.css";

interface BalanceBoxProps {
  ref?: Ref<HTMLParagraphElement>;
  label: string;
  amount: string;
  /** Money is still owed. Otherwise it is what goes back, the one thing that nobody may overlook. */
  isMissing?: boolean;
  /** A smaller line below. */
  detail?: string | false | undefined;
}

export function BalanceBox(props: BalanceBoxProps) {
  const { ref, label, amount, isMissing = false, detail } = props;
  return (
    <p ref={ref} role="status" className={classNames(styles.balance, isMissing && styles.missing)}>
      {label}
      <strong className={styles.amount}>{amount}</strong>
      {detail && <span className={styles.detail}>{detail}</span>}
    </p>
  );
}

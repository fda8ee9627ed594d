import type { ReactNode } from "react";
import { classNames } from "#app/widgets/classNames";
import styles from "./Receipt.module.css";

interface TicketLineProps {
  label: string;
  isStrong?: boolean;
  children: ReactNode;
}

/** A fact and its name at the two edges of a ticket. Stands in a `dl`. */
export const TicketLine = ({ label, isStrong, children }: TicketLineProps) => (
  <div className={styles.line}>
    <dt>{label}</dt>
    <dd className={classNames(isStrong && styles.strong)}>{children}</dd>
  </div>
);

import type { ReactNode } from "react";
import styles from "./ShiftSection.module.css";

interface ShiftSectionProps {
  title: string;
  /** `SummaryLine`s. */
  children: ReactNode;
}

/** Sums of a shift that stand apart from its drawer. */
export const ShiftSection = ({ title, children }: ShiftSectionProps) => (
  <section className={styles.section}>
    <h3>{title}</h3>
    <dl>{children}</dl>
  </section>
);

import type { ReactNode } from "react";
import styles from "./ListSection.module.css";

interface ListSectionProps {
  title: ReactNode;
  /** How much of it is shown, or a word about it. */
  detail: ReactNode;
  children: ReactNode;
}

/** A list with its name above it. */
export const ListSection = ({ title, detail, children }: ListSectionProps) => (
  <section className={styles.section}>
    <header className={styles.header}>
      <h2>{title}</h2>
      <span>{detail}</span>
    </header>
    {children}
  </section>
);

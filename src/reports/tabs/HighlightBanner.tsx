import type { ReactNode } from "react";
import styles from "./HighlightBanner.module.css";

interface HighlightBannerProps {
  label: string;
  title: ReactNode;
  children: ReactNode;
  /** A figure at the end, with its name. */
  figure: readonly [name: string, amount: string];
}

/** The one thing to know about a report. */
export const HighlightBanner = ({ label, title, children, figure }: HighlightBannerProps) => (
  <section className={styles.banner}>
    <div>
      <p className={styles.label}>{label}</p>
      <h2 className={styles.title}>{title}</h2>
      <p>{children}</p>
    </div>
    <p className={styles.figure}>
      {figure[0]}
      <strong>{figure[1]}</strong>
    </p>
  </section>
);

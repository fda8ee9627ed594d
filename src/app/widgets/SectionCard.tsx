import type { ReactNode } from "react";
import { classNames } from "./classNames";
import styles from "./SectionCard.module.css";

interface SectionCardProps {
  title?: ReactNode;
  subtitle?: ReactNode;
  actions?: ReactNode;
  /** For a table or a list that reaches the edges. */
  noPadding?: boolean | undefined;
  children: ReactNode;
}

export function SectionCard({ title, subtitle, actions, noPadding, children }: SectionCardProps) {
  const hasHeader = Boolean(title || subtitle || actions);
  return (
    <section className={styles.card}>
      {hasHeader && (
        <header className={styles.header}>
          <div>
            {title && <h2 className={styles.title}>{title}</h2>}
            {subtitle && <p className={styles.subtitle}>{subtitle}</p>}
          </div>
          {actions && <div className={styles.actions}>{actions}</div>}
        </header>
      )}
      <div className={classNames(styles.body, noPadding && styles.bare)}>{children}</div>
    </section>
  );
}

import type { ReactNode } from "react";
import { classNames } from "./classNames";
import styles from "./StatusBadge.module.css";

export type StatusVariant = "success" | "warning" | "danger" | "info" | "neutral" | "brand";

interface StatusBadgeProps {
  variant?: StatusVariant | undefined;
  children: ReactNode;
  dot?: boolean | undefined;
  className?: string | undefined;
}

export function StatusBadge(props: StatusBadgeProps) {
  const { variant = "neutral", children, dot = true, className } = props;
  return (
    <span className={classNames(styles.badge, styles[variant], className)}>
      {dot && <span className={styles.dot} />}
      {children}
    </span>
  );
}

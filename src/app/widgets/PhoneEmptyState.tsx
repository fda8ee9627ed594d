import type { ReactNode } from "react";
import { ActionButton } from "./ActionButton";
import { classNames } from "./classNames";
import styles from "./EmptyState.module.css";

interface PhoneEmptyStateProps {
  icon: ReactNode;
  title: string;
  message?: ReactNode;
  actionLabel?: string | undefined;
  onAction?: (() => void) | undefined;
}

export function PhoneEmptyState(props: PhoneEmptyStateProps) {
  const { icon, title, message, actionLabel, onAction } = props;
  return (
    <div role="status" className={styles.state}>
      <span className={classNames(styles.icon, styles.round)}>{icon}</span>
      <h3>{title}</h3>
      {message && <p className={styles.description}>{message}</p>}
      {actionLabel && onAction && (
        <div className={styles.action}>
          <ActionButton label={actionLabel} onClick={onAction} />
        </div>
      )}
    </div>
  );
}

/*
 * Tells that something failed and offers one button to act on it. It borrows the stylesheet of the
 * empty state, so a change there alters both. The alert role has it announced when it appears.
 */
import { TriangleAlert } from "lucide-react";
import type { ReactNode } from "react";
import { ActionButton } from "./ActionButton";
import { classNames } from "./classNames";
import styles from "./EmptyState.module.css";

interface FailedStateProps {
  /** What happened. */
  title: string;
  /** What to do now. */
  description: ReactNode;
  /**
   * When left out, the button offers to try again; a caller whose onAction does something else
   * should name it here.
   */
  actionLabel?: string | undefined;
  onAction: () => void;
}

/** Stands where something could not be loaded. */
export function FailedState(props: FailedStateProps) {
  const { title, description, actionLabel = "Intentar de nuevo", onAction } = props;
  return (
    <div role="alert" className={styles.state}>
      <span className={classNames(styles.icon, styles.failed)}>
        <TriangleAlert size={24} />
      </span>
      <h3>{title}</h3>
      <p className={styles.description}>{description}</p>
      <div className={styles.action}>
        <ActionButton label={actionLabel} variant="secondary" onClick={onAction} />
      </div>
    </div>
  );
}

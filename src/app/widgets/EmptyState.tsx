/*
 * Fills the place of missing content with an icon, a title and, where given, an explanation and a
 * button.
 */
import type { ReactNode } from "react";
import styles from "./EmptyState.module.css";
import type { IconComponent } from "./icon";

interface EmptyStateProps {
  icon: IconComponent;
  title: string;
  description?: ReactNode;
  /** The one button that leads on. */
  action?: ReactNode;
}

/**
 * The icon is renamed with a capital because JSX takes a lowercase tag for an HTML element.
 */
export function EmptyState({ icon: Icon, title, description, action }: EmptyStateProps) {
  return (
    <div className={styles.state}>
      <span className={styles.icon}>
        <Icon size={24} />
      </span>
      <h3>{title}</h3>
      {description && <p className={styles.description}>{description}</p>}
      {action && <div className={styles.action}>{action}</div>}
    </div>
  );
}

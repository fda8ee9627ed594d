/*
 * Lays out one thing kept in stock: category and state on top, then the name, the figures,
 * whatever the caller nests, and the cost beside the actions. It calculates nothing; texts,
 * variants and buttons come ready from the caller. It renders an `li`, so it belongs inside a
 * list.
 */
import type { ReactNode } from "react";
import { StatusBadge, type StatusVariant } from "#app/widgets/StatusBadge";
import styles from "./InventoryCard.module.css";

interface InventoryCardProps {
  category: string;
  name: string;
  status: { readonly variant: StatusVariant; readonly label: string };
  /** Missing where it can't be changed. */
  onEdit?: (() => void) | undefined;
  /** Two stand side by side. */
  figures: readonly CardFigure[];
  /** What it costs. */
  cost: ReactNode;
  actions?: ReactNode;
  children?: ReactNode;
}

interface CardFigure {
  /**
   * Also the React key, so two figures of one card can't share a label.
   */
  readonly label: string;
  readonly value: ReactNode;
  /**
   * Without a note, or with an empty string, its `dd` isn't drawn.
   */
  readonly note?: ReactNode;
}

/** What is kept in stock, how much of it there is, and whether that is enough. */
export function InventoryCard(props: InventoryCardProps) {
  const { category, name, status, onEdit, figures, cost, actions, children } = props;
  // Without `onEdit` the name is plain text, so there is no button that would do nothing.
  return (
    <li aria-label={name} className={styles.card}>
      <div className={styles.top}>
        <span className={styles.category}>{category}</span>
        <StatusBadge variant={status.variant}>{status.label}</StatusBadge>
      </div>
      <h3 className={styles.name}>
        {onEdit ? (
          <button type="button" onClick={onEdit}>
            {name}
          </button>
        ) : (
          name
        )}
      </h3>
      <dl className={styles.figures}>
        {figures.map(({ label, value, note }) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd className={styles.value}>{value}</dd>
            {note && <dd className={styles.note}>{note}</dd>}
          </div>
        ))}
      </dl>
      {children}
      <footer className={styles.footer}>
        <div>{cost}</div>
        <div className={styles.actions}>{actions}</div>
      </footer>
    </li>
  );
}

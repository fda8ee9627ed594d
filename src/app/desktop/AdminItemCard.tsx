/*
 * Draws one item as a button that is disabled when the item isn't allowed. The item's onClick
 * doesn't check permission itself, so the disabled state is what stops a click.
 */
import { Lock } from "lucide-react";
import { classNames } from "#app/widgets/classNames";
import styles from "./AdminItemCard.module.css";
import type { AdminItem } from "./adminAreas";

export function AdminItemCard({ item }: { item: AdminItem }) {
  const { name, description, icon: Icon, isAllowed, isHighlighted, requiredRoleLabel } = item;
  // A cashier-level item can be refused without a label of its own, and then reads "Módulo
  // restringido (Rol requerido)".
  const reason = `Módulo restringido (${requiredRoleLabel ?? "Rol requerido"})`;
  return (
    <button
      type="button"
      disabled={!isAllowed}
      title={isAllowed ? name : reason}
      className={classNames(styles.card, isHighlighted && styles.highlighted)}
      onClick={item.onClick}
    >
      <span className={styles.icon}>
        <Icon size={20} />
      </span>
      <span className={styles.texts}>
        <span className={styles.name}>{name}</span>
        <span className={styles.description}>{description}</span>
      </span>
      {!isAllowed && (
        <span role="img" aria-label="Acceso restringido" title="Acceso restringido">
          <Lock size={16} />
        </span>
      )}
    </button>
  );
}

/*
 * Lists stations or modifier groups by name, with a badge on inactive ones, a line of detail that
 * the caller words, and a button that hands the record back for editing.
 */
import { ActionButton } from "#app/widgets/ActionButton";
import { StatusBadge } from "#app/widgets/StatusBadge";
import type { ModifierGroup, Station } from "#core/db/records/salon";
import styles from "./ConfigList.module.css";

/**
 * One type parameter ties the three together: a list of stations takes callbacks for stations, and
 * the caller needs no cast.
 */
interface ConfigListProps<Item> {
  label: string;
  items: readonly Item[];
  detailOf: (item: Item) => string;
  onEdit: (item: Item) => void;
}

/** Records that are edited, each with a line about it. */
export function ConfigList<Item extends Station | ModifierGroup>(props: ConfigListProps<Item>) {
  const { label, items, detailOf, onEdit } = props;
  return (
    <ul aria-label={label} className={styles.list}>
      {items.map((item) => (
        <li key={item.id}>
          <div>
            <strong>
              {item.name} {!item.active && <StatusBadge>Inactiva</StatusBadge>}
            </strong>
            <p>{detailOf(item)}</p>
          </div>
          <ActionButton label="Editar" size="sm" variant="secondary" onClick={() => onEdit(item)} />
        </li>
      ))}
    </ul>
  );
}

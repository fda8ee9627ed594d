import { classNames } from "#app/widgets/classNames";
import type { ViewId } from "../accessRules/viewRules";
import styles from "./QuickAccessSection.module.css";
import type { QuickAccessItem } from "./usableApps";

interface QuickAccessSectionProps {
  items: readonly QuickAccessItem[];
  /** As cards instead of a row of small signs. */
  isLarge?: boolean | undefined;
  onOpenModule: (view: ViewId) => void;
  onOpenApps: () => void;
}

export function QuickAccessSection(props: QuickAccessSectionProps) {
  const { items, isLarge, onOpenModule, onOpenApps } = props;
  if (items.length === 0) return null;
  return (
    <section className={styles.section}>
      <header className={styles.header}>
        <h2>Accesos rápidos</h2>
        <button type="button" className={styles.all} onClick={onOpenApps}>
          Ver todo
        </button>
      </header>
      <ul
        className={classNames(
          isLarge ? styles.cards : styles.row,
          isLarge && items.length === 1 && styles.single,
        )}
      >
        {items.map(({ id, label, icon: Icon, view }) => (
          <li key={id}>
            <button type="button" className={styles.item} onClick={() => onOpenModule(view)}>
              <span className={styles.icon}>
                <Icon size={24} />
              </span>
              <span className={styles.label}>{label}</span>
            </button>
          </li>
        ))}
      </ul>
    </section>
  );
}

/*
 * Renders a fieldset of checkbox tiles, one per module, and keeps no state of its own: the ticks
 * follow `selected`, and a click hands the parent a whole new list made by toggledKey.
 */
import styles from "./ModuleTiles.module.css";
import { toggledKey } from "./newTenantRules";

interface ModuleTilesProps {
  label: string;
  modules: readonly {
    readonly key: string;
    readonly label: string;
    readonly note?: string;
    readonly category?: string;
  }[];
  selected: readonly string[];
  /**
   * Gets the complete next selection, not the key that was clicked; until the parent passes it
   * back as `selected`, the tile doesn't change.
   */
  onChange: (selected: readonly string[]) => void;
}

/** Modules to switch on and off. */
export function ModuleTiles({ label, modules, selected, onChange }: ModuleTilesProps) {
  return (
    <fieldset aria-label={label} className={styles.tiles}>
      {modules.map(({ key, label: name, note, category }) => (
        <label key={key} className={styles.tile}>
          <input
            type="checkbox"
            checked={selected.includes(key)}
            onChange={() => onChange(toggledKey(selected, key))}
          />
          <span>
            <strong>{name}</strong>
            {note && <span className={styles.note}>{note}</span>}
            {category && <span className={styles.note}>{category}</span>}
          </span>
        </label>
      ))}
    </fieldset>
  );
}

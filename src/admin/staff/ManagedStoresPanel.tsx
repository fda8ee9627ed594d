/*
 * Shows a tick box for each store and hands every change up as a complete new list, keeping no
 * state of its own.
 */
import { CheckboxField } from "#app/widgets/CheckboxField";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import styles from "./ModuleAccessPanel.module.css";
import { toggled } from "./staffFormRules";

interface ManagedStoresPanelProps {
  /**
   * One without a store name is labelled by its trade name, or failing that by its id.
   */
  stores: readonly Tenant[];
  /** The person's own one, which he always looks after. */
  homeStoreId: TenantId;
  /**
   * Need not hold the home store: its box is ticked and disabled either way.
   */
  chosen: readonly TenantId[];
  onChange: (chosen: readonly TenantId[]) => void;
  /**
   * Disables the fieldset, and with it every box inside.
   */
  isLocked: boolean;
}

/** The stores that an area manager looks after. */
export function ManagedStoresPanel(props: ManagedStoresPanelProps) {
  const { stores, homeStoreId, chosen, onChange, isLocked } = props;
  return (
    <fieldset disabled={isLocked}>
      <legend className={styles.heading}>Tiendas que administra</legend>
      <p className={styles.hint}>
        Puede crear personal, activar cajas y poner metas solo en estas tiendas. Ver reportes y
        stock no cambia.
      </p>
      {stores.map(({ id, storeName, tradeName }) => (
        <CheckboxField
          key={id}
          label={storeName || tradeName || id}
          checked={id === homeStoreId || chosen.includes(id)}
          disabled={id === homeStoreId}
          onChange={() => onChange(toggled(chosen, id))}
        />
      ))}
    </fieldset>
  );
}

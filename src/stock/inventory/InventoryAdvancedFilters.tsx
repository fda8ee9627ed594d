/*
 * Offers the stock state and the sort order of the inventory list as choices in a modal. It keeps
 * no draft: each choice goes straight into the `filters` it was given, which the screen behind it
 * uses too.
 */
import { SlidersHorizontal } from "lucide-react";
import { useId } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { ChoiceField } from "#app/widgets/ChoiceField";
import { ModalShell } from "#app/widgets/ModalShell";
import styles from "./Inventory.module.css";
import { catalogSortOptions, stockFilterOptions } from "./inventoryFilterRules";
import type { InventoryFilterState } from "./useInventoryFilters";

interface InventoryAdvancedFiltersProps {
  filters: InventoryFilterState;
  onClose: () => void;
}

/** What is chosen applies at once: the list behind it shows what would be left. */
export function InventoryAdvancedFilters({ filters, onClose }: InventoryAdvancedFiltersProps) {
  // `Aplicar filtros` only closes, with the same `onClose` as the modal itself, because nothing is
  // left to apply. `Restablecer` calls the reset that the screens use and leaves the modal open.
  // The stock state goes through `setStockFilterClean`, as it does from the figures on the
  // screens.
  return (
    <ModalShell
      id={useId()}
      title="Filtros avanzados"
      icon={SlidersHorizontal}
      onClose={onClose}
      footer={
        <>
          <ActionButton label="Restablecer" variant="secondary" onClick={filters.resetAllFilters} />
          <ActionButton label="Aplicar filtros" onClick={onClose} />
        </>
      }
    >
      <div className={styles.choices}>
        <ChoiceField
          label="Estado de stock"
          options={stockFilterOptions}
          value={filters.stockFilter}
          onChange={filters.setStockFilterClean}
          layout="columns"
        />
        <ChoiceField
          label="Ordenar catálogo"
          options={catalogSortOptions}
          value={filters.sortOption}
          onChange={(sortOption) => filters.changeFilters({ sortOption })}
          layout="columns"
        />
      </div>
    </ModalShell>
  );
}

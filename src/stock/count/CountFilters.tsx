import { CheckboxField } from "#app/widgets/CheckboxField";
import { useFormFactor } from "#app/widgets/formFactor";
import { PhoneSearchField } from "#app/widgets/PhoneSearchField";
import { SearchInput } from "#app/widgets/SearchInput";
import { SelectField } from "#app/widgets/SelectField";
import { BrandSupplierFilters } from "../filters/BrandSupplierFilters";
import styles from "./CountFilters.module.css";
import type { PhysicalInventory } from "./usePhysicalInventory";

const searchHint = "Buscar producto por nombre o código...";

/** What narrows the list down. It changes nothing of the count. */
export function CountFilters({ inventory }: { inventory: PhysicalInventory }) {
  const { searchQuery, setSearchQuery } = inventory;
  const isPhone = useFormFactor().formFactor === "PHONE";
  return (
    <>
      <div className={styles.tools}>
        {!isPhone && (
          <SearchInput
            value={searchQuery}
            onChange={setSearchQuery}
            placeholder={searchHint}
            className={styles.search}
          />
        )}
        <SelectField
          label="Categoría"
          isLabelHidden
          options={inventory.categories.map((category) => ({ value: category, label: category }))}
          value={inventory.selectedCategory}
          onChange={inventory.setSelectedCategory}
        />
        <BrandSupplierFilters filters={inventory.filters} />
        <CheckboxField
          label="Mostrar solo discrepancias"
          checked={inventory.filterDiscrepancyOnly}
          onChange={inventory.setFilterDiscrepancyOnly}
        />
      </div>
      {isPhone && (
        <PhoneSearchField label={searchHint} value={searchQuery} onChange={setSearchQuery} />
      )}
    </>
  );
}

import { SlidersHorizontal } from "lucide-react";
import { useState } from "react";
import { BottomSheet } from "#app/widgets/BottomSheet";
import { CheckboxField } from "#app/widgets/CheckboxField";
import { CountBadge } from "#app/widgets/CountBadge";
import { useFormFactor } from "#app/widgets/formFactor";
import { IconButton } from "#app/widgets/IconButton";
import { PhoneSearchField } from "#app/widgets/PhoneSearchField";
import { SearchInput } from "#app/widgets/SearchInput";
import { SelectField } from "#app/widgets/SelectField";
import { allCategories } from "#catalog/catalogListRules";
import { BrandSupplierFilters } from "../filters/BrandSupplierFilters";
import { filterAllValue } from "../filters/brandSupplierFilterRules";
import styles from "./CountFilters.module.css";
import { CountKpis } from "./CountKpis";
import type { PhysicalInventory } from "./usePhysicalInventory";

const searchHint = "Buscar producto por nombre o código...";

/** What narrows the list down. It changes nothing of the count. */
export function CountFilters({ inventory }: { inventory: PhysicalInventory }) {
  const { searchQuery, setSearchQuery } = inventory;
  const isPhone = useFormFactor().formFactor === "PHONE";
  if (isPhone) return <PhoneCountFilters inventory={inventory} />;
  return (
    <div className={styles.tools}>
      <SearchInput
        value={searchQuery}
        onChange={setSearchQuery}
        placeholder={searchHint}
        className={styles.search}
      />
      <FilterFields inventory={inventory} />
    </div>
  );
}

/** The products begin right below the search: the rest is behind a button. */
function PhoneCountFilters({ inventory }: { inventory: PhysicalInventory }) {
  const { selectedCategory, filterDiscrepancyOnly, filters } = inventory;
  const [isOpen, setIsOpen] = useState(false);
  const inUse = [
    selectedCategory !== allCategories,
    filterDiscrepancyOnly,
    filters.brandFilter !== filterAllValue,
    filters.supplierFilter !== filterAllValue,
  ].filter(Boolean);
  return (
    <>
      <PhoneSearchField
        label={searchHint}
        value={inventory.searchQuery}
        onChange={inventory.setSearchQuery}
        action={
          <div className={styles.more}>
            <IconButton
              icon={SlidersHorizontal}
              label="Cifras y filtros"
              framed
              onClick={() => setIsOpen(true)}
            />
            <CountBadge count={inUse.length} />
          </div>
        }
      />
      <BottomSheet
        isOpen={isOpen}
        isShort
        label="Cifras y filtros"
        onClose={() => setIsOpen(false)}
      >
        <div className={styles.sheet}>
          <CountKpis items={inventory.items} />
          <FilterFields inventory={inventory} />
        </div>
      </BottomSheet>
    </>
  );
}

const FilterFields = ({ inventory }: { inventory: PhysicalInventory }) => (
  <>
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
  </>
);

/*
 * Offers the search and the filters that narrow the list of a count. The values and their setters
 * live in the inventory, so the phone and the wider layout show the same choices and neither holds
 * a copy. On phones the fields go inside a shared filter widget together with the key figures.
 */
import { CheckboxField } from "#app/widgets/CheckboxField";
import { useFormFactor } from "#app/widgets/formFactor";
import { PhoneFilters } from "#app/widgets/PhoneFilters";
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

function PhoneCountFilters({ inventory }: { inventory: PhysicalInventory }) {
  const { selectedCategory, filterDiscrepancyOnly, filters } = inventory;
  // One entry per filter that is away from its neutral value; filter(Boolean) keeps the true ones.
  // A chosen category with the discrepancy box ticked gives [true, true, false, false], so 2. The
  // search text isn't counted.
  const inUse = [
    selectedCategory !== allCategories,
    filterDiscrepancyOnly,
    filters.brandFilter !== filterAllValue,
    filters.supplierFilter !== filterAllValue,
  ].filter(Boolean);
  // The key figures stand here on phones because the screen leaves them out there. They get items,
  // not filteredItems, so filters don't change them.
  return (
    <PhoneFilters
      searchHint={searchHint}
      search={inventory.searchQuery}
      onSearch={inventory.setSearchQuery}
      inUse={inUse.length}
    >
      <CountKpis items={inventory.items} />
      <FilterFields inventory={inventory} />
    </PhoneFilters>
  );
}

/**
 * Shared by both layouts, so that a new filter field appears in each. One that is added here also
 * needs its entry in the phone's inUse list.
 */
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

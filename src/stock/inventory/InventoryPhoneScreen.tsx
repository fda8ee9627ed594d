/*
 * Shows the inventory on a phone: products with search, tiles, category chips and rows, or the raw
 * materials where there are some. `useInventory` supplies the lists, rights and filters, and the
 * product section works on that same result. What a user may change is decided at the top, by
 * passing a handler down or leaving it out. Opening a product or editing a material ends in the
 * one `dialog` state, which `CatalogDialogs` draws.
 */
import { Plus, SlidersHorizontal } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { MobileSegmented } from "#app/widgets/MobileSegmented";
import { PageContainer } from "#app/widgets/PageContainer";
import { PhoneSearchField } from "#app/widgets/PhoneSearchField";
import { allCategories } from "#catalog/catalogListRules";
import { type CatalogDialog, CatalogDialogs } from "#catalog/catalogScreen/CatalogDialogs";
import {
  PhoneCategoryChips,
  PhoneKpiTiles,
  PhoneProductRows,
} from "#catalog/catalogScreen/PhoneProductList";
import { QuickAddLauncher } from "#catalog/quickEntry/launcher/QuickAddLauncher";
import type { Product } from "#core/db/records/product";
import styles from "./Inventory.module.css";
import { InventoryAdvancedFilters } from "./InventoryAdvancedFilters";
import type { StockFilter } from "./inventoryFilterRules";
import { RawMaterialsTab } from "./RawMaterialsTab";
import { type Inventory, type StoreInventory, useInventory } from "./useInventory";

/**
 * The type of `section` is taken from these values, which is why they are `as const`. A further
 * entry needs its own branch in the render, where anything but RAW_MATERIALS shows the products.
 */
const sections = [
  { value: "PRODUCTS", label: "Productos" },
  { value: "RAW_MATERIALS", label: "Insumos" },
] as const;

/** What is there and what is missing, between the shelves. */
export function InventoryPhoneScreen(props: StoreInventory) {
  const inventory = useInventory(props);
  // The rights differ: whoever isn't read-only can open a product, but editing a material and the
  // button for a new product also need an admin.
  const { isAdmin, isReadOnly, hasMaterials } = inventory;
  // Counts only while `hasMaterials` holds. If the last material goes while its section is open,
  // the products come back, since the switch to return by is gone as well.
  const [section, setSection] = useState<(typeof sections)[number]["value"]>("PRODUCTS");
  // One dialog at a time, and null for none. A PRODUCT dialog whose `item` is null begins a new
  // product, so the two nulls mean different things.
  const [dialog, setDialog] = useState<CatalogDialog | null>(null);

  return (
    <PageContainer>
      {hasMaterials && (
        <MobileSegmented label="Sección" options={sections} value={section} onChange={setSection} />
      )}
      {hasMaterials && section === "RAW_MATERIALS" ? (
        <RawMaterialsTab
          materials={props.rawMaterials}
          onEdit={isAdmin ? (item) => setDialog({ kind: "MATERIAL", item }) : undefined}
          onPurchase={props.onPurchase}
          onCounted={inventory.onCounted}
        />
      ) : (
        <ProductSection
          inventory={inventory}
          onOpen={isReadOnly ? undefined : (item) => setDialog({ kind: "PRODUCT", item })}
        />
      )}
      {!isReadOnly && (
        <QuickAddLauncher
          products={props.products}
          onRefresh={props.onRefreshProducts}
          onOpenProduct={(item) => setDialog({ kind: "PRODUCT", item })}
        />
      )}
      <CatalogDialogs dialog={dialog} store={props} onClose={() => setDialog(null)} />
    </PageContainer>
  );
}

interface ProductSectionProps {
  inventory: Inventory;
  /** Missing where nothing can be changed; null begins a new product. */
  onOpen: ((product: Product | null) => void) | undefined;
}

function ProductSection({ inventory, onOpen }: ProductSectionProps) {
  // `negativeEntries` can hold raw materials as well, so the tile below counts only those of kind
  // PRODUCT: with 3 products and 2 materials in negative it shows 3.
  const { products, filters, negativeEntries, isAdmin } = inventory;
  const { stockFilter, filteredProducts } = filters;
  // Closed again whenever the user returns from the raw materials, because switching sections
  // unmounts this component.
  const [showsFilters, setShowsFilters] = useState(false);

  /** A second press takes the filter away. */
  const tileFor = (filter: StockFilter) => ({
    isActive: stockFilter === filter,
    // While LOW_STOCK is active, its own tile sets ALL, but the NEGATIVE tile goes straight to
    // NEGATIVE.
    onPress: () => filters.setStockFilterClean(stockFilter === filter ? "ALL" : filter),
  });

  // The first tile resets the filters instead of setting one, so it has no active state. `hasAny`
  // looks at the unfiltered products, which lets the rows tell an empty catalogue from filters
  // that match nothing.
  return (
    <>
      <PhoneSearchField
        label="Buscar producto o código"
        value={filters.searchQuery}
        onChange={(searchQuery) => filters.changeFilters({ searchQuery })}
      />
      <PhoneKpiTiles
        items={[
          { label: "Productos", value: products.length, onPress: filters.resetAllFilters },
          {
            label: "Poco stock",
            value: filters.lowStockCount,
            tone: "warning",
            ...tileFor("LOW_STOCK"),
          },
          {
            label: "Agotados",
            value: filters.outOfStockCount,
            tone: "warning",
            ...tileFor("OUT_OF_STOCK"),
          },
          {
            label: "En negativo",
            value: negativeEntries.filter(({ kind }) => kind === "PRODUCT").length,
            tone: "danger",
            ...tileFor("NEGATIVE"),
          },
        ]}
      />
      <div className={styles.buttons}>
        <ActionButton
          label="Filtros"
          icon={SlidersHorizontal}
          variant="secondary"
          aria-pressed={filters.hasActiveAdvancedFilters}
          className={styles.filterButton}
          onClick={() => setShowsFilters(true)}
        />
        {isAdmin && onOpen && (
          <ActionButton label="Nuevo producto" icon={Plus} onClick={() => onOpen(null)} />
        )}
      </div>
      <PhoneCategoryChips
        categories={[allCategories, ...filters.categories]}
        selected={filters.selectedCategory}
        onSelect={(selectedCategory) => filters.changeFilters({ selectedCategory })}
      />
      <p className={styles.counts}>
        {filteredProducts.length} de {products.length} productos
      </p>
      <PhoneProductRows
        products={filteredProducts}
        hasAny={products.length > 0}
        listKey={filters.listKey}
        onOpen={onOpen}
        onResetFilters={filters.resetAllFilters}
      />
      {showsFilters && (
        <InventoryAdvancedFilters filters={filters} onClose={() => setShowsFilters(false)} />
      )}
    </>
  );
}

/*
 * Shows the inventory's products as cards, below key figures, a restock alert, search and filters.
 * These all read and change the one `filters` object inside `inventory`, so a figure, the alert
 * and a select act on the same list. The NEGATIVE filter swaps the cards for a list of its own,
 * which can hold raw materials too. The only state kept here is whether the filter modal is open
 * and whether the alert was closed.
 */
import { PackageSearch, SlidersHorizontal, X } from "lucide-react";
import { useState } from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { CategoryStrip } from "#app/widgets/CategoryStrip";
import { EmptyState } from "#app/widgets/EmptyState";
import { IconButton } from "#app/widgets/IconButton";
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { Notice } from "#app/widgets/Notice";
import { SearchInput } from "#app/widgets/SearchInput";
import { useLongList } from "#app/widgets/useLongList";
import { allCategories } from "#catalog/catalogListRules";
import type { CatalogDialog } from "#catalog/catalogScreen/CatalogDialogs";
import type { Product } from "#core/db/records/product";
import { BrandSupplierFilters } from "../filters/BrandSupplierFilters";
import { filterNegativeEntries, negativeAlertDaysOf } from "../negativeStockRules";
import styles from "./Inventory.module.css";
import { InventoryAdvancedFilters } from "./InventoryAdvancedFilters";
import cardStyles from "./InventoryCard.module.css";
import { InventoryProductCard } from "./InventoryProductCard";
import { NegativeStockList } from "./NegativeStockList";
import type { Inventory } from "./useInventory";

interface InventoryProductsTabProps {
  inventory: Inventory;
  /**
   * Handed unchanged to the memoised cards, so it should stay the same function between renders.
   */
  onOpenKardex: (product: Product) => void;
  /** Missing where nothing can be changed. */
  onChange: ((dialog: CatalogDialog) => void) | undefined;
}

export function InventoryProductsTab(props: InventoryProductsTabProps) {
  const { inventory } = props;
  // `negativeEntries` mixes products and raw materials. The figure on top counts both and the
  // alert only products: with 2 products and 1 material they say 3 and 2.
  const { products, filters, negativeEntries } = inventory;
  const { filteredProducts, selectedCategory } = filters;
  // The store is needed for the `alertDays` of the list of negatives.
  const { store } = useSession();
  const [showsFilters, setShowsFilters] = useState(false);
  const all = `Todos (${products.length})`;

  // Each figure passes a fixed filter, unlike the phone's tiles, which switch theirs off again;
  // the way back is the first figure, which resets. The list of negatives is narrowed separately
  // by search and category, because `filteredProducts` has no raw materials in it.
  return (
    <>
      <KpiBand>
        <KpiCard
          label="Total productos"
          value={products.length}
          onClick={filters.resetAllFilters}
        />
        <KpiCard
          label="Poco stock"
          value={filters.lowStockCount}
          variant="warning"
          onClick={() => filters.setStockFilterClean("LOW_STOCK")}
        />
        <KpiCard
          label="Productos agotados"
          value={filters.outOfStockCount}
          variant="danger"
          onClick={() => filters.setStockFilterClean("OUT_OF_STOCK")}
        />
        <KpiCard
          label="En negativo"
          value={negativeEntries.length}
          detail="Productos e insumos"
          variant={negativeEntries.length > 0 ? "warning" : "default"}
          onClick={() => filters.setStockFilterClean("NEGATIVE")}
        />
      </KpiBand>
      <RestockAlert inventory={inventory} />
      <div className={styles.tools}>
        <SearchInput
          value={filters.searchQuery}
          onChange={(searchQuery) => filters.changeFilters({ searchQuery })}
          placeholder="Buscar por nombre, código de barras o SKU..."
          className={styles.search}
        />
        <BrandSupplierFilters filters={filters.brandSupplier} />
        <ActionButton
          label="Filtros avanzados"
          icon={SlidersHorizontal}
          variant="secondary"
          aria-pressed={filters.hasActiveAdvancedFilters}
          className={styles.filterButton}
          onClick={() => setShowsFilters(true)}
        />
      </div>
      <CategoryStrip
        categories={[all, ...filters.categories]}
        selectedCategory={selectedCategory === allCategories ? all : selectedCategory}
        onSelectCategory={(name) =>
          filters.changeFilters({ selectedCategory: name === all ? allCategories : name })
        }
      />
      <div className={styles.counts}>
        <h2>Catálogo de productos ({products.length})</h2>
        <span>
          Mostrando {filteredProducts.length} de {products.length} productos
        </span>
      </div>
      {filters.stockFilter === "NEGATIVE" ? (
        <NegativeStockList
          entries={filterNegativeEntries(
            negativeEntries,
            products,
            filters.appliedSearch,
            selectedCategory,
          )}
          alertDays={negativeAlertDaysOf(store)}
        />
      ) : (
        <ProductCards {...props} />
      )}
      {showsFilters && (
        <InventoryAdvancedFilters filters={filters} onClose={() => setShowsFilters(false)} />
      )}
    </>
  );
}

/** What must be bought soon. Whoever closes it doesn't see it again before the screen is opened anew. */
function RestockAlert({ inventory }: { inventory: Inventory }) {
  const { filters, negativeEntries } = inventory;
  const { outOfStockCount, lowStockCount, isLowStockFilterActive } = filters;
  // The component stays mounted when it returns null, so a closed alert stays closed even if the
  // counts fall to zero and rise again.
  const [isDismissed, setIsDismissed] = useState(false);
  // Negative products aren't added, because the text names them as part of those out of stock.
  const total = outOfStockCount + lowStockCount;
  if (isDismissed || total === 0) return null;

  // Raw materials are left out, since the sentence speaks of products.
  const negative = negativeEntries.filter(({ kind }) => kind === "PRODUCT").length;
  // Brings its own commas. With 3 out of stock, 2 of them negative, and 5 low, the notice counts 8
  // and reads `3 agotados, 2 de ellos en negativo, y 5 con stock crítico`; without negatives it
  // reads `3 agotados y 5 con stock crítico`.
  const ofThem = negative > 0 ? `, ${negative} de ellos en negativo,` : "";
  // The button toggles the filter, and its label names what the next press does.
  return (
    <Notice
      variant="warning"
      action={
        <>
          <ActionButton
            label={isLowStockFilterActive ? "Ver Catálogo Completo" : "Filtrar Stock Bajo"}
            variant="secondary"
            size="sm"
            onClick={filters.toggleLowStockFilter}
          />
          <IconButton icon={X} label="Ocultar alerta" onClick={() => setIsDismissed(true)} />
        </>
      }
    >
      Alerta de Stock: {total} productos requieren reposición ({outOfStockCount} agotados{ofThem} y{" "}
      {lowStockCount} con stock crítico).
    </Notice>
  );
}

/**
 * Ends in one of three views: an invitation to register a product, an offer to reset the filters,
 * or the cards.
 */
function ProductCards({ inventory, onOpenKardex, onChange }: InventoryProductsTabProps) {
  const { filteredProducts, listKey, resetAllFilters } = inventory.filters;
  // Stands above the early returns because React needs the same hooks to run in each render.
  const { visibleItems, end } = useLongList(filteredProducts, listKey);
  // Has to be asked first: an empty catalogue has no filtered products either, and would otherwise
  // be offered a reset of filters that can't bring anything back.
  if (inventory.products.length === 0) {
    return (
      <EmptyState
        icon={PackageSearch}
        title="No se encontraron productos"
        description="Registra un nuevo producto: aquí verás cuánto queda de él."
      />
    );
  }
  if (filteredProducts.length === 0) {
    return (
      <EmptyState
        icon={PackageSearch}
        title="No se encontraron productos con los filtros seleccionados."
        action={
          <ActionButton label="Restablecer filtros" variant="secondary" onClick={resetAllFilters} />
        }
      />
    );
  }
  // Draws `visibleItems`, not the whole filtered list, and puts the hook's `end` after the last
  // card. With the product id as key, a card is moved and not rebuilt when the sort order changes.
  return (
    <ul aria-label="Productos" className={cardStyles.cards}>
      {visibleItems.map((product) => (
        <InventoryProductCard
          key={product.id}
          product={product}
          onOpenKardex={onOpenKardex}
          onChange={onChange}
          canDelete={inventory.isAdmin}
        />
      ))}
      {end}
    </ul>
  );
}

import { PackageSearch, SlidersHorizontal } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { CategoryStrip } from "#app/widgets/CategoryStrip";
import { EmptyState } from "#app/widgets/EmptyState";
import { FilterChip } from "#app/widgets/FilterChip";
import { SegmentedField } from "#app/widgets/MobileSegmented";
import { SearchInput } from "#app/widgets/SearchInput";
import { allCategories } from "../catalogListRules";
import type { ProductsCatalog } from "../useProductsCatalog";
import { CatalogLoadState } from "./CatalogLoadState";
import styles from "./CatalogPanel.module.css";
import { type ProductChanges, ProductTable } from "./ProductTable";
import { matchesStockFilter, type StockFilter } from "./stockTextRules";

interface ProductPanelProps {
  catalog: ProductsCatalog;
  /** Missing where nothing can be changed. */
  changes?: ProductChanges | undefined;
}

const stockFilters = [
  { value: "ALL", label: "Todos" },
  { value: "IN", label: "En Stock" },
  { value: "LOW", label: "Poco Stock" },
  { value: "OUT", label: "Agotado" },
] as const;

/** The store's products with what narrows them down. */
export function ProductPanel({ catalog, changes }: ProductPanelProps) {
  const { branch, productList, hasDishes, showsDishes } = catalog;
  const { search, category } = productList;
  const [stockFilter, setStockFilter] = useState<StockFilter>("ALL");
  const [showsFilters, setShowsFilters] = useState(false);
  const page = useRef<HTMLDivElement>(null);
  const products = productList.found.filter((product) => matchesStockFilter(product, stockFilter));
  const isNarrowed = search !== "" || category !== allCategories || stockFilter !== "ALL";

  useEffect(() => {
    function focusSearch(event: KeyboardEvent) {
      if (!(event.ctrlKey || event.metaKey) || event.key.toLowerCase() !== "k") return;
      event.preventDefault(); // browsers have a search of their own on this key
      page.current?.querySelector("input")?.focus();
    }
    window.addEventListener("keydown", focusSearch);
    return () => window.removeEventListener("keydown", focusSearch);
  }, []);

  function resetFilters() {
    productList.reset();
    setStockFilter("ALL");
  }

  return (
    <div ref={page} className={styles.panel}>
      <div className={styles.tools}>
        <SearchInput
          value={search}
          onChange={productList.setSearch}
          placeholder="Buscar por nombre, categoría o código..."
          clearLabel="Limpiar búsqueda"
          className={styles.search}
          onKeyDown={(event) => {
            if (event.key !== "Escape") return;
            event.preventDefault(); // or the field would be emptied
            event.currentTarget.blur();
          }}
        />
        <kbd className={styles.keys}>Ctrl + K</kbd>
        <ActionButton
          label="Filtros"
          icon={SlidersHorizontal}
          variant="secondary"
          aria-expanded={showsFilters}
          onClick={() => setShowsFilters(!showsFilters)}
        />
      </div>
      {showsFilters && (
        <div className={styles.filters}>
          <SegmentedField
            label="Filtrar por stock:"
            options={stockFilters}
            value={stockFilter}
            onChange={setStockFilter}
          />
        </div>
      )}
      <div className={styles.categories}>
        {hasDishes && (
          <FilterChip
            label="Platos"
            isActive={showsDishes}
            onClick={() => catalog.showDishes(!showsDishes)}
          />
        )}
        <CategoryStrip
          categories={productList.categories}
          selectedCategory={category}
          onSelectCategory={productList.setCategory}
        />
        <span className={styles.count}>
          {products.length} {products.length === 1 ? "producto" : "productos"} en el catálogo
        </span>
      </div>
      <CatalogLoadState branch={branch}>
        {branch.products.length === 0 ? (
          <EmptyState
            icon={PackageSearch}
            title="Todavía no hay productos"
            description={
              changes &&
              "Con “Importar Catálogo” traes tu lista de Excel, o una ya hecha para tu negocio. Con “Nuevo Producto” registras el primero."
            }
          />
        ) : products.length > 0 ? (
          <ProductTable
            products={products}
            listKey={`${branch.shownId} ${showsDishes} ${category} ${stockFilter} ${search}`}
            changes={changes}
          />
        ) : (
          <EmptyState
            icon={PackageSearch}
            title="No se encontraron productos"
            description="Ajusta los términos de búsqueda o registra un nuevo producto."
            action={
              isNarrowed && (
                <ActionButton label="Quitar filtros" variant="secondary" onClick={resetFilters} />
              )
            }
          />
        )}
      </CatalogLoadState>
    </div>
  );
}

/*
 * Lays out the raw materials of the store on display: a search field, the categories and, inside
 * CatalogLoadState, the table or a message that nothing was found. Search and category are kept in
 * catalog.materialList, so typing changes that list, and its found comes back through the props.
 * changes goes to the table untouched.
 */
import { Wheat } from "lucide-react";
import { CategoryStrip } from "#app/widgets/CategoryStrip";
import { EmptyState } from "#app/widgets/EmptyState";
import { SearchInput } from "#app/widgets/SearchInput";
import type { ProductsCatalog } from "../useProductsCatalog";
import { CatalogLoadState } from "./CatalogLoadState";
import styles from "./CatalogPanel.module.css";
import { type RawMaterialChanges, RawMaterialTable } from "./RawMaterialTable";

interface RawMaterialPanelProps {
  catalog: ProductsCatalog;
  /** Missing where nothing can be changed. */
  changes?: RawMaterialChanges | undefined;
}

export function RawMaterialPanel({ catalog, changes }: RawMaterialPanelProps) {
  const { branch, materialList } = catalog;
  // All three come from one list, so the rows belong to the filters that listKey names. The key
  // also holds branch.shownId: the same search in another store gives a different key.
  const { search, category, found } = materialList;
  return (
    <div className={styles.panel}>
      <div className={styles.tools}>
        <SearchInput
          value={search}
          onChange={materialList.setSearch}
          placeholder="Buscar insumo por nombre o categoría..."
          className={styles.search}
        />
      </div>
      <CategoryStrip
        categories={materialList.categories}
        selectedCategory={category}
        onSelectCategory={materialList.setCategory}
      />
      <CatalogLoadState branch={branch}>
        {found.length > 0 ? (
          <RawMaterialTable
            materials={found}
            listKey={`${branch.shownId} ${category} ${search}`}
            changes={changes}
          />
        ) : (
          <EmptyState
            icon={Wheat}
            title="No se encontraron insumos"
            description="Registra materias primas para abastecer las recetas del taller."
          />
        )}
      </CatalogLoadState>
    </div>
  );
}

/*
 * Lists the store's products as photo cards, narrowed by a category and a search text. Both
 * filters are plain state; the categories, the matches and the photo count are worked out anew
 * from products on each render. Saving is done inside each card, which then calls
 * onRefreshProducts, so the new list comes back in through the props.
 */
import { ImageOff } from "lucide-react";
import { useState } from "react";
import { CategoryStrip } from "#app/widgets/CategoryStrip";
import { EmptyState } from "#app/widgets/EmptyState";
import { SearchInput } from "#app/widgets/SearchInput";
import { SectionCard } from "#app/widgets/SectionCard";
import { useLongList } from "#app/widgets/useLongList";
import type { Product } from "#core/db/records/product";
import { searchText } from "#core/searchText";
import { ProductPhotoCard } from "./ProductPhotoCard";
import styles from "./ProductPhotosSection.module.css";

interface ProductPhotosSectionProps {
  /** All of the store. */
  products: readonly Product[];
  currencySymbol: string;
  onRefreshProducts: () => Promise<void>;
}

/** Gives the products of the store their photos, each saved at once. */
export function ProductPhotosSection(props: ProductPhotosSectionProps) {
  const { products, currencySymbol, onRefreshProducts } = props;
  const [search, setSearch] = useState("");
  // Null stands for all categories. It may name one that no longer exists, so the filter uses the
  // category looked up from it below.
  const [chosenCategory, setCategory] = useState<string | null>(null);
  // Drops missing and empty categories and keeps the rest once each, in the order in which they
  // first appear.
  const categories = [...new Set(products.map(({ category }) => category).filter(Boolean))];
  // The last product of a category can leave the list.
  const category = categories.find((name) => name === chosenCategory);
  const all = `Todos (${products.length})`;
  // Without a category the first half lets every product through, and only the search narrows the
  // list.
  const found = products.filter(
    (product) => (!category || product.category === category) && isFound(product, search),
  );
  // The second argument changes whenever the category or the search does, which tells the hook
  // that this is a different list.
  const { visibleItems, end } = useLongList(found, `${category} ${search}`);
  // Counted over all products, so the figure in the header does not move with the filters.
  const photographed = products.filter(({ imageUrl }) => imageUrl).length;

  return (
    <SectionCard
      title="Imagenes Referenciales de Productos"
      subtitle="Sube fotos para tus productos (comprimidas a WebP < 35KB). Carga instantanea a 0ms en el Punto de Venta."
      actions={`${photographed} / ${products.length} con foto`}
    >
      <div className={styles.content}>
        <SearchInput
          value={search}
          onChange={setSearch}
          placeholder="Buscar producto por nombre o codigo..."
        />
        {categories.length > 0 && (
          <CategoryStrip
            categories={[all, ...categories]}
            selectedCategory={category ?? all}
            onSelectCategory={(name) => setCategory(name === all ? null : name)}
          />
        )}
        {found.length > 0 ? (
          <ul className={styles.cards}>
            {visibleItems.map((product) => (
              <ProductPhotoCard
                key={product.id}
                product={product}
                currencySymbol={currencySymbol}
                onRefreshProducts={onRefreshProducts}
              />
            ))}
            {end}
          </ul>
        ) : (
          <EmptyState
            icon={ImageOff}
            title="No se encontraron productos"
            description="Prueba cambiando el termino de busqueda o categoria"
          />
        )}
      </div>
    </SectionCard>
  );
}

/**
 * One match in either name or barcode is enough. Both sides go through searchText, so that they
 * are compared in the same form.
 */
const isFound = ({ name, barcode }: Product, search: string): boolean =>
  [name, barcode].some((text) => searchText(text).includes(searchText(search)));

/*
 * Lets the user search the store's products, tick several and turn them into dishes in one go. The
 * search text, the error and the busy state live in the editor, while the ticks live here until
 * the form is submitted. Submitting hands the ticked ids to the editor, and cancelling goes back
 * to its list.
 */
import { PackageSearch } from "lucide-react";
import { useMemo, useState } from "react";
import { CheckboxField } from "#app/widgets/CheckboxField";
import { EmptyState } from "#app/widgets/EmptyState";
import { SearchInput } from "#app/widgets/SearchInput";
import { searchRetailProducts } from "#catalog/menuItemRules";
import { moneyText } from "#core/db/money/soles";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import { ConfigForm } from "../config/ConfigForm";
import styles from "./AddExistingProducts.module.css";
import type { MenuEditor } from "./useMenuEditor";

interface AddExistingProductsProps {
  products: readonly Product[];
  editor: MenuEditor;
}

/** Makes dishes of products that the store has already. */
export function AddExistingProducts({ products, editor }: AddExistingProductsProps) {
  const { search, setSearch } = editor;
  // Ticks are kept by id and apart from the search. A product ticked under one search stays ticked
  // when the next one hides it, and it is submitted too: two ticked under "agua" and one under
  // "pan" make the button say 3, though the list may show fewer.
  const [ticked, setTicked] = useState<ReadonlySet<ProductId>>(new Set());
  // Ticking renders again but changes neither dependency, so the products are not searched anew
  // for each tick.
  const found = useMemo(() => searchRetailProducts(products, search), [products, search]);

  function tick(id: ProductId, isTicked: boolean) {
    // A copy is needed: React compares state by identity, so changing the current set in place and
    // setting it again would not redraw the checkboxes or the count.
    const next = new Set(ticked);
    if (isTicked) next.add(id);
    else next.delete(id);
    setTicked(next);
  }

  return (
    <ConfigForm
      label="Agregar productos existentes"
      submitLabel={`Agregar a la carta (${ticked.size})`}
      error={editor.error}
      isBusy={editor.isBusy}
      onSubmit={() => void editor.addToMenu([...ticked])}
      onCancel={editor.goList}
    >
      <p>
        Un plato no lleva stock: al venderlo no se descuenta inventario y desaparece del Inventario.
        Deja como producto lo que sí controlas por unidades (gaseosas, agua).
      </p>
      <SearchInput
        value={search}
        onChange={setSearch}
        placeholder="Buscar producto por nombre o categoría"
        onKeyDown={(event) => {
          if (event.key === "Enter") event.preventDefault(); // nothing is added by it
        }}
      />
      {found.length === 0 ? (
        <EmptyState
          icon={PackageSearch}
          title="No hay productos para agregar"
          description="Todos los productos ya son platos o no coinciden con la búsqueda."
        />
      ) : (
        <ul aria-label="Productos" className={styles.products}>
          {found.map(({ id, name, category, price }) => (
            <li key={id}>
              <CheckboxField
                label={`${name} · ${category.trim() || "Sin categoría"} · ${moneyText(price)}`}
                checked={ticked.has(id)}
                onChange={(isTicked) => tick(id, isTicked)}
              />
            </li>
          ))}
        </ul>
      )}
    </ConfigForm>
  );
}

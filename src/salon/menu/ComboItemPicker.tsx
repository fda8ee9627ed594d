/*
 * Offers the items that can go into a combo, narrowed by text and by category, and reports each
 * pick to the parent. The parts belong to the parent: this component only reads them to show how
 * many are chosen and to decide what may still be added. Picks come from a click on a result or
 * from Enter in the search field, and both obey the same limit.
 */
import { useMemo, useState } from "react";
import { CountBadge } from "#app/widgets/CountBadge";
import { FilterChip } from "#app/widgets/FilterChip";
import { SearchInput } from "#app/widgets/SearchInput";
import { ProductPicture } from "#catalog/catalogScreen/ProductPicture";
import { parseNumberOrZero } from "#core/db/money/numbers";
import { moneyText } from "#core/db/money/soles";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import styles from "./ComboItemPicker.module.css";
import { type ComboPartRow, categoriesOfItems, findComboItems } from "./menuComboRules";

interface ComboItemPickerProps {
  items: readonly Product[];
  parts: readonly ComboPartRow[];
  /** Only more of what is chosen can be added. */
  isFull: boolean;
  /**
   * Called for items that are chosen already as well, so the parent must expect an id that is
   * among its parts.
   */
  onAdd: (productId: ProductId) => void;
}

/** Finds what goes into a combo. */
export function ComboItemPicker({ items, parts, isFull, onAdd }: ComboItemPickerProps) {
  const [search, setSearch] = useState("");
  const [category, setCategory] = useState<string | null>(null);
  const categories = useMemo(() => categoriesOfItems(items), [items]);
  const found = useMemo(() => findComboItems(items, search, category), [items, search, category]);
  // Looks up the quantity by product for the limit and the badge. Should a product stand in two
  // rows, the later row's quantity is the one shown.
  const chosen = new Map(parts.map((part) => [part.productId, part.quantity]));
  // With a full combo of rice and chicken, both can still be pressed, but a soup is disabled.
  const mayAdd = ({ id }: Product) => !isFull || chosen.has(id);

  function addFirst() {
    const [first] = found;
    // With a blank search the first result is just the top of the list, so Enter adds nothing. It
    // also never skips to the second result when the first may not be added; the text then stays
    // for correction.
    if (!search.trim() || !first || !mayAdd(first)) return;
    onAdd(first.id);
    // Cleared so that the next item can be typed at once. A click on a result leaves the search as
    // it is, which allows several picks from the same results.
    setSearch("");
  }

  return (
    <div className={styles.picker}>
      <SearchInput
        value={search}
        onChange={setSearch}
        placeholder="Buscar plato o producto para agregar"
        onKeyDown={(event) => {
          if (event.key !== "Enter") return;
          event.preventDefault(); // the combo isn't saved by it
          addFirst();
        }}
      />
      {categories.length > 1 && (
        <fieldset aria-label="Filtrar por categoría" className={styles.categories}>
          <FilterChip label="Todo" isActive={category === null} onClick={() => setCategory(null)} />
          {categories.map((name) => (
            <FilterChip
              key={name}
              label={name}
              isActive={category === name}
              onClick={() => setCategory(name)}
            />
          ))}
        </fieldset>
      )}
      {found.length === 0 ? (
        <p role="status">Nada coincide con la búsqueda.</p>
      ) : (
        <ul aria-label="Resultados" className={styles.items}>
          {found.map((item) => (
            <li key={item.id}>
              <button
                type="button"
                aria-label={`Agregar ${item.name}`}
                disabled={!mayAdd(item)}
                onClick={() => onAdd(item.id)}
              >
                <ProductPicture product={item} />
                <span className={styles.texts}>
                  <strong>{item.name}</strong>
                  <span>{`${item.category.trim() || "Sin categoría"} · ${moneyText(item.price)}`}</span>
                </span>
                {chosen.has(item.id) && (
                  <CountBadge count={parseNumberOrZero(chosen.get(item.id))} />
                )}
              </button>
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}

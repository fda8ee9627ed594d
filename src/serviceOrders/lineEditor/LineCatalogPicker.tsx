/*
 * Shows a search field with a drop-down of products and reports the one that is picked. The parent
 * owns the query and computes the matches; this component keeps only whether the list is open and
 * which row the arrow keys are on. Typing goes up through onQueryChange and comes back as new
 * matches, while a click or Enter ends in the same pick. Focus stays in the input during arrow key
 * use, and the active row is announced through its id.
 */
import { ChevronDown, ChevronUp } from "lucide-react";
import { type KeyboardEvent, useId, useState } from "react";
import { barcodeInputMarker } from "#app/scanner/useKeyboardWedgeScanner";
import { classNames } from "#app/widgets/classNames";
import { Field } from "#app/widgets/Field";
import { IconButton } from "#app/widgets/IconButton";
import { SearchInput } from "#app/widgets/SearchInput";
import { useLongList } from "#app/widgets/useLongList";
import { moneyText } from "#core/db/money/soles";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import styles from "./LineCatalogPicker.module.css";

interface LineCatalogPickerProps {
  label: string;
  /**
   * Already filtered and sorted by the parent; the order matters, because Enter can take the first
   * one.
   */
  matches: readonly Product[];
  query: string;
  onQueryChange: (query: string) => void;
  /**
   * Marks the product that the line has now. It is separate from the row the arrow keys stand on.
   */
  chosenId: ProductId | undefined;
  onPick: (product: Product) => void;
  showsStock: boolean;
}

/** Finds a product of the store by its name or code. */
export function LineCatalogPicker(props: LineCatalogPickerProps) {
  const { label, matches, query, onQueryChange, chosenId, onPick, showsStock } = props;
  const listId = useId();
  const [isOpen, setIsOpen] = useState(false);
  /** Where the arrow keys stand; before the first one nowhere. */
  const [active, setActive] = useState(-1);
  // The keys work on the visible items, not on all matches, so the active index always refers to
  // rows that can be rendered.
  const { visibleItems, end } = useLongList(matches, query, "div");

  function search(text: string) {
    onQueryChange(text);
    setIsOpen(true);
    // After new text the old index would point to a different product, so the position starts
    // over.
    setActive(-1);
  }

  function pick(product: Product) {
    onPick(product);
    setIsOpen(false);
    setActive(-1);
  }

  // Keeps the index within the visible rows. With three rows, down from 2 stays at 2, and up from
  // -1 gives 0. An empty list also gives 0, where Enter finds no product.
  function moveTo(index: number) {
    setIsOpen(true);
    setActive(Math.max(0, Math.min(index, visibleItems.length - 1)));
  }

  // While the list is closed only the arrows are taken, so Enter and Escape keep their usual
  // effect around the field. While it is open both are held back here, and Escape closes the list
  // and not the dialog too.
  function handleKeyDown(event: KeyboardEvent) {
    if (event.key === "ArrowDown") moveTo(active + 1);
    else if (event.key === "ArrowUp") moveTo(active - 1);
    else if (!isOpen) return;
    else if (event.key === "Escape") setIsOpen(false);
    else if (event.key === "Enter") {
      // A barcode reader ends its code with this key.
      const product = visibleItems[active] ?? (query.trim() ? visibleItems[0] : undefined);
      // Without a product the key is still swallowed below, so Enter in an open list doesn't
      // submit the form.
      if (product) pick(product);
    } else return;
    event.preventDefault();
    event.stopPropagation();
  }

  return (
    <Field label={label}>
      {(wiring) => (
        <div>
          <div className={styles.frame}>
            <SearchInput
              {...wiring}
              aria-label={label}
              role="combobox"
              aria-expanded={isOpen}
              aria-controls={listId}
              aria-autocomplete="list"
              aria-activedescendant={isOpen && active >= 0 ? `${listId}-${active}` : undefined}
              placeholder="Nombre o código"
              value={query}
              onChange={search}
              onClick={() => setIsOpen(true)}
              onKeyDown={handleKeyDown}
              {...{ [barcodeInputMarker]: true }}
            />
            <IconButton
              icon={isOpen ? ChevronUp : ChevronDown}
              label={isOpen ? "Cerrar la lista" : "Ver todos los productos"}
              framed
              onClick={() => setIsOpen(!isOpen)}
            />
          </div>
          {isOpen && (
            <div
              id={listId}
              role="listbox"
              aria-label={label}
              tabIndex={-1}
              className={styles.list}
            >
              {visibleItems.map((product, index) => (
                <button
                  key={product.id}
                  type="button"
                  id={`${listId}-${index}`}
                  ref={index === active ? showActive : undefined}
                  role="option"
                  tabIndex={-1}
                  aria-selected={product.id === chosenId}
                  className={classNames(styles.option, index === active && styles.active)}
                  onClick={() => pick(product)}
                >
                  {product.name}
                  <span>
                    {moneyText(product.price)}
                    {showsStock && ` · Stock ${product.currentStock}`}
                  </span>
                </button>
              ))}
              {end}
              {matches.length === 0 && <p className={styles.none}>Sin resultados</p>}
            </div>
          )}
        </div>
      )}
    </Field>
  );
}

/**
 * Used as a ref: React calls it with the element when a row becomes active and with null when it
 * stops being so. Defined outside the component it keeps its identity, so a plain rerender doesn't
 * scroll the list again.
 */
const showActive = (option: HTMLElement | null) => option?.scrollIntoView({ block: "nearest" });

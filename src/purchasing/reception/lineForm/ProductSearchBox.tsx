/*
 * Finds a product by typed text, by code or by camera, and passes it on through choice. The text
 * lives in reception as searchProduct and decides what hangs below the input: nothing while it is
 * empty, else the text about a combo, the products found, or the offer to create one. Enter
 * doesn't take its product from that list: it looks the text up as a code first, then searches
 * again. A code from the camera goes straight to scan.
 */
import type { KeyboardEvent } from "react";
import { CameraScanButton } from "#app/scanner/CameraScanButton";
import { barcodeInputMarker } from "#app/scanner/useKeyboardWedgeScanner";
import { SearchInput } from "#app/widgets/SearchInput";
import type { Product } from "#core/db/records/product";
import { DropDown, PickList } from "../DropDown";
import { unitOf } from "../entryUnitRules";
import { looksLikeCode, searchProducts } from "../lineEntryRules";
import { formatLineQuantity } from "../receivedQuantityLabel";
import type { ItemChoice } from "../useItemChoice";
import type { Reception } from "../useReception";
import styles from "./LineForm.module.css";
import { NothingFound } from "./NothingFound";

interface ProductSearchBoxProps {
  reception: Reception;
  products: readonly Product[];
  choice: ItemChoice;
  /** Gets what was looked for in vain. */
  onNewProduct: (searched: string) => void;
  onNewPackaging: (code: string) => void;
}

/** Finds a product by what stands on the paper or on the box. */
export function ProductSearchBox(props: ProductSearchBoxProps) {
  const { reception, products } = props;
  const { chooseProduct, findByCode, scan } = props.choice;
  const { searchProduct, setSearchProduct, filteredProducts } = reception;
  // Trimmed for the lookups and for what is handed on. The list is opened by the text as typed, so
  // a single space is enough to show it.
  const code = searchProduct.trim();
  const comboText = reception.comboTextOf(code);

  function handleEnter(event: KeyboardEvent) {
    if (event.key !== "Enter") return;
    event.preventDefault(); // the line isn't complete yet
    // Enter in an empty field has already been stopped from submitting the form, and chooses
    // nothing.
    if (!code) return;
    const found = findByCode(code);
    // Two names are enough to tell one hit from several: with two hits, others has one entry and
    // Enter chooses nothing.
    const [only, ...others] = searchProducts(products, searchProduct); // the list may lag behind
    // A code wins over the search, even if the text also fits several products. If the code is
    // that of a packaging, its id goes along, so that the line can be entered in it.
    if (found) chooseProduct(found.product, found.packaging?.id);
    else if (only && others.length === 0) chooseProduct(only);
  }

  /** Ends the search and goes on elsewhere. */
  const leadTo = (next: () => void) => () => {
    // The search is emptied before next runs, yet next still gets the text, because code was read
    // during the render that made this handler.
    setSearchProduct("");
    next();
  };

  return (
    <div className={styles.search}>
      <DropDown
        list={
          searchProduct !== "" &&
          (comboText ? (
            <p role="status" className={styles.nothing}>
              {comboText}
            </p>
          ) : filteredProducts.length > 0 ? (
            <PickList
              label="Productos encontrados"
              items={filteredProducts}
              listKey={searchProduct}
              keyOf={({ id }) => id}
              title={({ name }) => name}
              detail={detailOf}
              onPick={(product) => chooseProduct(product)}
            />
          ) : (
            <NothingFound
              message="No se encontro ningun producto con ese criterio."
              onCreate={leadTo(() => props.onNewProduct(code))}
              onNewPackaging={
                looksLikeCode(code) ? leadTo(() => props.onNewPackaging(code)) : undefined
              }
            />
          ))
        }
      >
        <SearchInput
          value={searchProduct}
          onChange={setSearchProduct}
          placeholder="Buscar producto por nombre, codigo de barras o categoria..."
          onKeyDown={handleEnter}
          {...{ [barcodeInputMarker]: true }}
        />
      </DropDown>
      <CameraScanButton mode="SINGLE" title="Escanear el producto de la factura" onCode={scan} />
    </div>
  );
}

/**
 * The second line of a row. Without a barcode the first part is empty and filter drops it, so the
 * text begins with the category and has no stray space.
 */
const detailOf = (product: Product): string =>
  [
    product.barcode && `[${product.barcode}]`,
    `(${product.category})`,
    `Stock: ${formatLineQuantity(product.currentStock)} ${unitOf(product)}`,
  ]
    .filter(Boolean)
    .join(" ");

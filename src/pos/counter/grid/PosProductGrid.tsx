/*
 * Shows the products of a selling screen and turns a press, a typed code or a camera scan into a
 * call of onSelectProduct. The category and the search text are kept here; the list, the chips and
 * the barcode index are derived from them and from the props. Presses go through the selection,
 * which may first open a question about size or quantity. Typed codes and camera scans check
 * sold-out dishes and package stock themselves, because they bypass the disabled buttons of the
 * cards.
 */
import { ArrowLeft, PackagePlus, SearchX } from "lucide-react";
import { startTransition, useMemo, useState } from "react";
import { CameraScanButton } from "#app/scanner/CameraScanButton";
import { scanBeep } from "#app/scanner/scanBeep";
import type { ScanResult } from "#app/scanner/scanRules";
import { ActionButton } from "#app/widgets/ActionButton";
import { CategoryStrip } from "#app/widgets/CategoryStrip";
import { EmptyState } from "#app/widgets/EmptyState";
import { IconButton } from "#app/widgets/IconButton";
import { useLongList } from "#app/widgets/useLongList";
import { buildBarcodeIndex, lookupBarcode } from "#catalog/barcodeIndexRules";
import { productSaleMode } from "#catalog/saleModeRules";
import type { ProductId } from "#core/db/records/ids";
import type { Packaging, Product } from "#core/db/records/product";
import { unsellableText } from "#pos/sales/cartRules";
import {
  isFullySoldOut,
  type SoldOutKey,
  soldOutPart,
  soldOutProblem,
} from "#salon/soldOut/soldOutRules";
import { PosProductCard } from "./PosProductCard";
import styles from "./PosProductGrid.module.css";
import { PosSearchField } from "./PosSearchField";
import {
  allCategories,
  canSellOneMore,
  categoryChoices,
  filterGridProducts,
} from "./productGridRules";
import { type SelectProduct, useProductSelection } from "./useProductSelection";

interface PosProductGridProps {
  /** What can be sold, with the prices of this minute. */
  products: readonly Product[];
  /** Gets what was chosen. The cart is the screen's. */
  onSelectProduct: SelectProduct;
  /**
   * When missing, the arrow goes one step back in the browser's history.
   */
  onBack?: (() => void) | undefined;
  /** False: a package that the stock doesn't hold can't be chosen. */
  allowNegativeStock?: boolean | undefined;
  /** How many units of a product the cart holds already. */
  unitsInCart?: ((id: ProductId) => number) | undefined;
  /** The screen asks for sizes itself. */
  sizesHandledOutside?: boolean | undefined;
  /** What the kitchen can't serve today. */
  soldOutIds?: ReadonlySet<SoldOutKey> | undefined;
  /** Where the grid shows only some of them: what a search or a code finds, and what combos can consist of. */
  allProducts?: readonly Product[] | undefined;
  /** Leads to where products are made; missing for whoever may not. */
  onCreateProducts?: (() => void) | undefined;
}

/** The product side of every selling screen: search, scan, pick. */
export function PosProductGrid(props: PosProductGridProps) {
  const { products, onSelectProduct, onBack = () => window.history.back() } = props;
  // Without unitsInCart every product counts as absent from the cart, so package checks see the
  // whole stock.
  const { allowNegativeStock = true, unitsInCart = () => 0, sizesHandledOutside = false } = props;
  const { soldOutIds, allProducts = products } = props;
  const [chosenCategory, setChosenCategory] = useState(allCategories);
  const [search, setSearch] = useState("");
  const selection = useProductSelection(onSelectProduct, sizesHandledOutside);

  // Built from allProducts, so a code also finds a product that the grid doesn't show at the
  // moment.
  const barcodes = useMemo(() => buildBarcodeIndex(allProducts), [allProducts]);
  // Only the shown products give chips, so a category found solely in allProducts has none.
  const categories = useMemo(() => categoryChoices(products), [products]);
  // The last combo of a category can leave the list while the category is chosen.
  const category = categories.includes(chosenCategory) ? chosenCategory : allCategories;
  // A search of blanks alone counts as no search and keeps to products. Any other text looks
  // through allProducts, still within the chosen category.
  const found = useMemo(
    () => filterGridProducts(search.trim() ? allProducts : products, category, search),
    [products, allProducts, category, search],
  );
  const { visibleItems, end } = useLongList(found, `${category} ${search}`);

  // Asks about packages only. For a box of 12 with 20 in stock and 9 in the cart, 11 remain and
  // the answer is false, unless negative stock is allowed.
  const isAllowed = (product: Product, packaging: Packaging) =>
    canSellOneMore(product, packaging, unitsInCart(product.id), allowNegativeStock);

  // Finds the parts of a combo by id. It needs allProducts, since a part may be missing from the
  // shown list.
  const productsById = useMemo(
    () => new Map(allProducts.map((product) => [product.id, product])),
    [allProducts],
  );
  /** "Agotado", for a combo with the dish that is missing. */
  function soldOutText(product: Product): string | undefined {
    // Undefined leaves the card enabled, so a screen that passes no set marks nothing as sold out.
    if (!soldOutIds) return undefined;
    if (isFullySoldOut(product, soldOutIds)) return "Agotado";
    const part = soldOutPart(product, productsById, soldOutIds);
    return part && `Agotado: ${part.name}`;
  }
  // Judges one choice, with its packaging, where soldOutText judges the whole product for its
  // card.
  const problemOf = (product: Product, packaging: Packaging | undefined): string | null =>
    soldOutIds ? soldOutProblem(product, packaging, productsById, soldOutIds) : null;

  /** Takes a whole code, or the only product that the text leaves. */
  function pickFromSearch(text: string): boolean {
    // The index is asked first and needs the whole code. A text that is only part of a code falls
    // through to the search below.
    const match = barcodes.get(text.trim());
    if (match) {
      const { product, packaging } = match;
      // False leaves the text in the field, so the cashier can see which code was refused. Stock
      // is checked only if the code belongs to a packaging.
      if (problemOf(product, packaging) || (packaging && !isAllowed(product, packaging))) {
        scanBeep("error");
        return false;
      }
      // Only a product code whose size is still open goes through the selection, which asks unless
      // the screen does so itself. Everything else goes straight to the screen, so a code never
      // opens the quantity dialog.
      const asksSize = !packaging && productSaleMode(product) === "SIZES";
      const select = asksSize ? selection.select : onSelectProduct;
      // A returned text is a refusal and gives the error beep. The result is still true, because
      // the code was understood and the field can be cleared for the next one.
      scanBeep(select(product, packaging) ? "error" : "success");
      return true;
    }

    // Taking the first two results is enough to tell whether the match is the only one. It must
    // also have no packagings, since the text doesn't say whether a unit or a package is meant,
    // and must not be sold out. Blank text finds nothing, or Enter in an empty field could pick
    // the product of a one-item grid.
    const [only, another] = text.trim() ? filterGridProducts(allProducts, category, text) : [];
    if (!only || another || only.packagings?.length || soldOutText(only)) return false;
    // An opened quantity question returns undefined as well, so it beeps as a success before
    // anything is in the cart.
    scanBeep(selection.select(only) ? "error" : "success");
    return true;
  }

  /** The camera stays open, so nothing can be asked: what needs an answer is refused. */
  function pickFromCamera(code: string): ScanResult {
    // Each refusal below returns its own message and ends the scan; the cart is called only after
    // all of them have passed.
    const match = lookupBarcode(barcodes, code);
    if (!match) return { ok: false, message: `No hay un producto con el código ${code}` };

    const { product, packaging } = match;
    const { name } = product;
    const problem = problemOf(product, packaging);
    if (problem) return { ok: false, message: problem };
    // The size dialog can't open behind the camera. If the screen asks for sizes itself, the
    // product passes on to it without one.
    if (!packaging && !sizesHandledOutside && productSaleMode(product) === "SIZES") {
      return { ok: false, message: `${name} se vende por tamaño: cierra la cámara y tócalo` };
    }
    if (packaging && !isAllowed(product, packaging)) {
      return { ok: false, message: `No hay stock para ${packaging.name} de ${name}` };
    }
    // The packaging key is left out, not set to undefined, when the code names the product itself.
    const unsellable = unsellableText({ product, ...(packaging && { packaging }) });
    if (unsellable) return { ok: false, message: unsellable };
    // Called directly, not through the selection, which would open a dialog. The screen can still
    // refuse, and its text becomes the scan's message.
    const refusal = onSelectProduct(product, packaging);
    if (refusal) return { ok: false, message: refusal };
    return { ok: true, message: `Agregado: ${name}${packaging ? ` (${packaging.name})` : ""}` };
  }

  return (
    <section aria-label="Productos" className={styles.grid}>
      <div className={styles.top}>
        <IconButton
          icon={ArrowLeft}
          label="Atrás"
          title="Volver al menú de aplicaciones"
          framed
          onClick={onBack}
        />
        <PosSearchField
          onSearch={(text) => startTransition(() => setSearch(text))}
          onPick={pickFromSearch}
        />
        <CameraScanButton
          mode="CONTINUOUS"
          title="Escanear productos para la venta"
          onCode={pickFromCamera}
        />
      </div>
      <CategoryStrip
        categories={categories}
        selectedCategory={category}
        onSelectCategory={setChosenCategory}
      />
      {products.length === 0 ? (
        <NoProducts onCreate={props.onCreateProducts} />
      ) : found.length === 0 ? (
        <EmptyState
          icon={SearchX}
          title="No se encontraron productos con el criterio de búsqueda."
        />
      ) : (
        <ul className={styles.cards}>
          {visibleItems.map((product) => (
            <PosProductCard
              key={product.id}
              product={product}
              onSelect={selection.select}
              allowNegativeStock={allowNegativeStock}
              reservedUnits={unitsInCart(product.id)}
              soldOutText={soldOutText(product)}
            />
          ))}
          {end}
        </ul>
      )}
      {selection.render(allowNegativeStock, unitsInCart)}
    </section>
  );
}

/**
 * Without onCreate there is neither a button nor the advice to create a product; the text sends
 * the user to an administrator.
 */
const NoProducts = ({ onCreate }: { onCreate: (() => void) | undefined }) => (
  <EmptyState
    icon={PackagePlus}
    title="Esta tienda todavía no tiene productos"
    description={
      onCreate
        ? "Crea el primero en Productos & Precios y aparecerá aquí para venderlo."
        : "Pide a tu administrador que los registre en Productos & Precios."
    }
    action={onCreate && <ActionButton label="Ir a Productos & Precios" onClick={onCreate} />}
  />
);

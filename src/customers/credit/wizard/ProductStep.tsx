/*
 * First step of the wizard: fills the cart of a sale on credit from a searched list, a keyboard
 * scanner or the camera. All ways end in setLines of the wizard state, so the cart outlasts this
 * step, while the search, the open dialogs and the refusal are local. Goods sold by measure are
 * asked for a quantity first, the others go in one at a time. A panel beside the list shows the
 * cart, warns of missing stock and leads on to the customer.
 */
import { Minus, Plus, ShoppingBasket } from "lucide-react";
import { useDeferredValue, useMemo, useState } from "react";
import { CameraScanButton } from "#app/scanner/CameraScanButton";
import type { ScanResult } from "#app/scanner/scanRules";
import { useKeyboardWedgeScanner } from "#app/scanner/useKeyboardWedgeScanner";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { FormButtons } from "#app/widgets/FormButtons";
import { IconButton } from "#app/widgets/IconButton";
import { Notice } from "#app/widgets/Notice";
import { SearchInput } from "#app/widgets/SearchInput";
import { SectionCard } from "#app/widgets/SectionCard";
import { shortList } from "#app/widgets/shortList";
import { buildBarcodeIndex, lookupBarcode } from "#catalog/barcodeIndexRules";
import { isMeasureUnit } from "#catalog/saleModeRules";
import { parseTypedQuantity } from "#catalog/typedQuantityRules";
import { moneyText } from "#core/db/money/soles";
import type { Product } from "#core/db/records/product";
import { searchText } from "#core/searchText";
import { DiscountModal } from "#pos/counter/discount/DiscountModal";
import { QuantityEntryDialog } from "#pos/counter/grid/QuantityEntryDialog";
import { lineName } from "#pos/counter/ticket/lineRules";
import { newShortageText } from "#pos/counter/ticket/shortageRules";
import {
  applyLineDiscounts,
  cartLineKey,
  lineUnitPrice,
  salePriceText,
  unsellableText,
} from "#pos/sales/cartRules";
import { isNegativeStockBlocked } from "#stock/negativeStockRules";
import {
  type CreditItem,
  creditItemsOf,
  lineOf,
  stepQuantity,
  withQuantity,
} from "./creditCartRules";
import styles from "./ProductStep.module.css";
import type { CreditSaleWizardState } from "./useCreditSaleWizard";

interface ProductStepProps {
  wizard: CreditSaleWizardState;
  products: readonly Product[];
}

/**
 * Counts entries of the list, not products: one product can give several, for instance one for
 * each size.
 */
const mostListed = 40;

export function ProductStep({ wizard, products }: ProductStepProps) {
  // Changes to the cart go through a function of the current lines. Two quick scans would
  // otherwise both start from the same old cart, and one would be lost.
  const { lines, setLines } = wizard;
  const { store } = useSession();
  const [query, setQuery] = useState("");
  const [isDiscounting, setIsDiscounting] = useState(false);
  // Combos can't be taken on credit here. The barcode index is built from this list too, so a scan
  // doesn't let one in either.
  const offered = useMemo(() => products.filter(({ combo }) => !combo), [products]);
  const barcodes = useMemo(() => buildBarcodeIndex(offered), [offered]);
  // Prepared the same way as the names and barcodes it is compared with, and deferred so that
  // typing doesn't wait for the filter.
  const searched = searchText(useDeferredValue(query));
  const found = useMemo(
    () =>
      offered
        .filter(
          ({ name, barcode }) =>
            searchText(name).includes(searched) || searchText(barcode).includes(searched),
        )
        .flatMap(creditItemsOf),
    [offered, searched],
  );
  const { listed, moreText } = shortList(found, mostListed);
  // Built from all products, not from the search results: the lines in the cart have to be found
  // whatever is typed.
  const productsById = useMemo(
    () => new Map(products.map((product) => [product.id, product])),
    [products],
  );
  // Said before somebody is registered for it.
  const shortage = isNegativeStockBlocked(store)
    ? newShortageText([], lines, productsById)
    : undefined;
  // The product whose quantity is being asked for. Null means that the dialog is closed.
  const [weighed, setWeighed] = useState<Product | null>(null);
  const add = (item: CreditItem, quantity = 1) =>
    setLines((current) => stepQuantity(current, item, quantity));

  /** What is taken on credit goes by the unit: a pack would count as one. */
  function addScanned(code: string): ScanResult {
    // Each refusal goes back as a message, because the scanner and the camera show it in their own
    // way. The cart changes at the very end, once nothing speaks against the item.
    const found = lookupBarcode(barcodes, code);
    if (!found) return { ok: false, message: `No hay un producto con el código ${code}` };
    const { product, packaging } = found;
    const items = creditItemsOf(product);
    // A code of the product itself has no packaging, so undefined matches the entry without one. A
    // code of a packaging must find that very packaging among the entries.
    const item = items.find((one) => one.packaging?.id === packaging?.id);
    // The product's own code was read, but it is offered by size alone, and the code doesn't tell
    // which.
    if (!item && !packaging) {
      return { ok: false, message: `${product.name}: elige el tamaño en la lista` };
    }
    // Here the code belongs to a packaging that isn't offered on credit. Adding the plain unit
    // instead would charge one piece for a whole pack.
    if (!item) {
      const message = `${product.name}: el fiado va por unidad, agrégalo de la lista`;
      return { ok: false, message };
    }
    const unsellable = unsellableText(item);
    if (unsellable) return { ok: false, message: unsellable };
    // One scan can't tell how many kilos are meant, and adding 1 would be a guess.
    if (isWeighed(item)) {
      return { ok: false, message: `${product.name}: escribe la cantidad en la lista` };
    }
    add(item);
    return { ok: true, message: `Agregado: ${product.name}` };
  }

  const [refusal, setRefusal] = useState("");
  // Off while a dialog is open: a scan would otherwise change the cart behind it.
  useKeyboardWedgeScanner({
    enabled: !isDiscounting && !weighed,
    onScan(code) {
      const { ok, message } = addScanned(code);
      setRefusal(ok ? "" : message);
      // Such a scanner types like a keyboard, so its digits can land in the search field and would
      // filter the list.
      setQuery("");
    },
  });

  return (
    <div className={styles.columns}>
      <SectionCard noPadding>
        <div className={styles.search}>
          <SearchInput
            value={query}
            onChange={setQuery}
            placeholder="Buscar por nombre o código de barras..."
          />
          <CameraScanButton
            mode="CONTINUOUS"
            title="Escanear productos del fiado"
            onCode={addScanned}
          />
        </div>
        {refusal && <Notice variant="danger">{refusal}</Notice>}
        {listed.length === 0 && (
          <EmptyState icon={ShoppingBasket} title="No hay productos con esa búsqueda" />
        )}
        <ul aria-label="Productos" className={styles.products}>
          {listed.map((item) => {
            const name = lineName(item);
            // Undefined until the item is in the cart. The minus button and the quantity field
            // appear with the line.
            const line = lineOf(lines, item);
            return (
              <li key={cartLineKey(item)}>
                <span className={styles.name}>
                  <strong>{name}</strong>
                  {salePriceText(lineUnitPrice(item))}
                </span>
                {line && (
                  <>
                    <IconButton
                      icon={Minus}
                      label={`Quitar uno de ${name}`}
                      onClick={() => setLines((current) => stepQuantity(current, item, -1))}
                    />
                    <QuantityInput
                      name={name}
                      quantity={line.quantity}
                      isWhole={!isWeighed(item)}
                      onChange={(quantity) =>
                        setLines((current) => withQuantity(current, item, quantity))
                      }
                    />
                  </>
                )}
                <IconButton
                  icon={Plus}
                  label={`Agregar ${name}`}
                  onClick={() => (isWeighed(item) ? setWeighed(item.product) : add(item))}
                />
              </li>
            );
          })}
          {moreText && <li>{moreText}</li>}
        </ul>
      </SectionCard>
      <CartPanel wizard={wizard} shortage={shortage} onDiscount={() => setIsDiscounting(true)} />
      {weighed && (
        <QuantityEntryDialog
          product={weighed}
          onClose={() => setWeighed(null)}
          onConfirm={(quantity) => {
            // The dialog gives the quantity as typed, hence Number. It is added to what the line
            // already holds: 0.5 on top of 1 makes 1.5.
            add({ product: weighed }, Number(quantity));
            setWeighed(null);
          }}
        />
      )}
      <DiscountModal
        isOpen={isDiscounting}
        items={lines}
        areaLabel="Fiados"
        onClose={() => setIsDiscounting(false)}
        onApply={(discounts) => setLines((current) => applyLineDiscounts(current, discounts))}
      />
    </div>
  );
}

/** It goes by the kilo, litre or metre, and nobody always takes whole ones. */
const isWeighed = ({ product, packaging }: CreditItem): boolean =>
  !packaging && isMeasureUnit(product.unit);

interface QuantityInputProps {
  name: string;
  quantity: number;
  isWhole: boolean;
  onChange: (quantity: number) => void;
}

/** Two hundred screws aren't two hundred touches. While the field is empty, the quantity stays. */
function QuantityInput({ name, quantity, isWhole, onChange }: QuantityInputProps) {
  // The raw text while somebody types, null otherwise. Showing the cart's number straight away
  // would swallow an unfinished "1." before its decimals come. Leaving the field drops the text,
  // and the cart's quantity shows again.
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <input
      type="text"
      inputMode={isWhole ? "numeric" : "decimal"}
      aria-label={`Cantidad de ${name}`}
      className={styles.quantity}
      value={typed ?? quantity}
      onFocus={({ target }) => target.select()}
      onBlur={() => setTyped(null)}
      onChange={({ target }) => {
        // For whole pieces, whatever isn't a digit is dropped before it is shown or read.
        const text = isWhole ? target.value.replace(/\D/g, "") : target.value;
        setTyped(text);
        const next = parseTypedQuantity(text);
        // Text that gives no quantity yet stays in the field without touching the line.
        if (next) onChange(Number(next));
      }}
    />
  );
}

interface CartPanelProps {
  wizard: CreditSaleWizardState;
  /** What it takes more of than there is. */
  shortage: string | undefined;
  onDiscount: () => void;
}

/**
 * Shows the cart as it will be charged, with the total taken from the wizard instead of added up
 * again here. An empty cart closes both the discount and the way on. A shortage appears as an
 * error by the buttons but doesn't disable them.
 */
function CartPanel({ wizard, shortage, onDiscount }: CartPanelProps) {
  const { lines, total, goTo } = wizard;
  const isEmpty = lines.length === 0;
  // A line without a discount counts as 0. One discounted line is enough for the button to offer a
  // change.
  const hasDiscount = lines.some(({ discount = 0 }) => discount > 0);
  return (
    <>
      <SectionCard title="Lo que se lleva">
        {isEmpty ? (
          <p>Agrega productos de la lista.</p>
        ) : (
          <dl className={styles.lines}>
            {lines.map((line) => (
              <div key={cartLineKey(line)}>
                <dt>
                  {line.quantity} x {lineName(line)}
                </dt>
                <dd>{moneyText(line.subtotal)}</dd>
              </div>
            ))}
            <div className={styles.total}>
              <dt>Total del fiado</dt>
              <dd>{moneyText(total)}</dd>
            </div>
          </dl>
        )}
      </SectionCard>
      <FormButtons error={shortage ?? null}>
        <ActionButton
          label={hasDiscount ? "Cambiar descuento" : "Descuento"}
          variant="secondary"
          disabled={isEmpty}
          onClick={onDiscount}
        />
        <ActionButton label="Siguiente: cliente" disabled={isEmpty} onClick={() => goTo(2)} />
      </FormButtons>
    </>
  );
}

/*
 * Builds the form for one product line of a reception: search, select, entry unit, quantity and
 * cost, then what the line would mean for stock and cost. The typed values live in reception and a
 * choice goes through choice, so no state is held here and the rest is derived on each render.
 * Without products there is only an invitation to register one, and until one is selected only the
 * search and the select are shown. Quantity and cost are brought to the product's own unit before
 * they are set against its stock and sale price.
 */
import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import { MoneyField, NumberField } from "#app/widgets/TextField";
import { unitCostText } from "#catalog/unitCostRules";
import { multiplyRounded, roundTo } from "#core/db/money/numbers";
import { moneyText } from "#core/db/money/soles";
import type { Product } from "#core/db/records/product";
import { readInvoicePrice } from "#purchasing/invoicePriceRules";
import { paidPrice } from "#purchasing/purchaseTaxRules";
import { isNegativeWithoutCost, negativeStockIntakeNote } from "#stock/negativeStockRules";
import { unitOf } from "../entryUnitRules";
import { formatLineQuantity } from "../receivedQuantityLabel";
import type { ItemChoice } from "../useItemChoice";
import type { Reception } from "../useReception";
import { AverageCostPreview } from "./AverageCostPreview";
import { EntryUnitFields } from "./EntryUnitFields";
import { ItemSelect } from "./ItemSelect";
import { LineForm } from "./LineForm";
import styles from "./LineForm.module.css";
import { ProductSearchBox } from "./ProductSearchBox";

interface ProductLineFormProps {
  reception: Reception;
  choice: ItemChoice;
  products: readonly Product[];
  /** Gets what was looked for in vain, if anything. */
  onNewProduct: (searched?: string) => void;
  /** For a code that no product has yet. */
  onNewPackaging: (code: string) => void;
}

/** The next product of the document: found or scanned, then how much came and at which cost. */
export function ProductLineForm(props: ProductLineFormProps) {
  const { reception, choice, products, onNewProduct } = props;
  const { selectedProduct, entryUnit, lineErrors } = reception;

  // The whole list decides here, not the result of a search, so a search without hits keeps the
  // form.
  if (products.length === 0) {
    return (
      <div className={styles.empty}>
        <p>
          <strong>No hay productos registrados en este negocio.</strong>
          <br />
          Registra un nuevo producto para comenzar a recibir mercaderia.
        </p>
        <ActionButton label="Registrar Primer Producto" onClick={() => onNewProduct()} />
      </div>
    );
  }
  const search = (
    <ProductSearchBox
      reception={reception}
      products={products}
      choice={choice}
      onNewProduct={onNewProduct}
      onNewPackaging={props.onNewPackaging}
    />
  );
  // This and the search box both end in choice.chooseProduct. The select stays in the form after a
  // choice, so that another product can be taken.
  const select = (
    <ItemSelect
      label="Producto seleccionado"
      items={products}
      selected={selectedProduct}
      onSelect={(product) => choice.chooseProduct(product)}
    />
  );
  // Below this line a product is certain, which the unit, stock and price need. No facts are
  // passed here, so LineForm leaves out its submit button.
  if (!selectedProduct) return <LineForm reception={reception} search={search} fields={select} />;

  const unit = unitOf(selectedProduct);
  // The unit that both labels name: that of the chosen packaging, or else the product's entry
  // unit.
  const enteredUnit = entryUnit.packaging ? entryUnit.label : reception.productEntryUnit;
  // A price that can't be read, be it NaN or undefined, becomes 0, so that the arithmetic below
  // has a number to work on.
  const paid = paidPrice(readInvoicePrice(reception.lineCost) || 0, reception.pricesWithoutIgv);
  // The cost of one own unit. A box paid at 36 with a factor of 12 gives 3, and it is this 3, not
  // the 36, that is compared with the sale price.
  const cost = paid / entryUnit.factor;
  // What comes in, counted in own units and rounded to 4 decimals: 3 boxes with a factor of 12 are
  // 36. While it is 0, the warning about the cost stays away.
  const incoming = multiplyRounded(reception.countedQuantity, entryUnit.factor, 4);
  return (
    <LineForm
      reception={reception}
      search={search}
      fields={
        <>
          {select}
          <EntryUnitFields reception={reception} product={selectedProduct} />
          <NumberField
            name="quantity"
            label={`Cantidad (${enteredUnit})`}
            placeholder="Ej.: 10"
            countedIn={reception.lineUnit}
            value={reception.lineQuantity}
            onChange={reception.setLineQuantity}
            error={lineErrors.lineQuantity}
          />
          <MoneyField
            label={`Costo por ${enteredUnit} (S/)`}
            placeholder="3.90"
            value={reception.lineCost}
            onChange={reception.setLineCost}
            error={lineErrors.lineCost}
          />
        </>
      }
      facts={[
        `Stock actual: ${formatLineQuantity(selectedProduct.currentStock)} ${unit}`,
        `Costo: ${unitCostText(selectedProduct.costPrice)}`,
      ]}
    >
      <NegativeStockNotice product={selectedProduct} incoming={incoming} />
      {incoming > 0 && cost > selectedProduct.price && (
        <Notice variant="warning">
          Cada {unit} cuesta {unitCostText(cost)} y se vende a {moneyText(selectedProduct.price)}.
          Revisa el costo y cuántas unidades trae.
        </Notice>
      )}
      <AverageCostPreview product={selectedProduct} incoming={incoming} cost={cost} />
    </LineForm>
  );
}

/** What was sold before its invoice came is put right by it. */
function NegativeStockNotice({ product, incoming }: { product: Product; incoming: number }) {
  const { currentStock } = product;
  // Stock of zero or more needs no notice. NaN ends here too, since it isn't below 0.
  if (!(currentStock < 0)) return null;
  const unit = unitOf(product);
  // The text after ?? is used when negativeStockIntakeNote has nothing to say. The paragraph about
  // the missing cost is added to either text.
  return (
    <Notice variant="warning">
      {negativeStockIntakeNote(currentStock, incoming, unit) ??
        `Stock actual ${roundTo(currentStock, 3)} ${unit}: se vendió sin existencias en el sistema`}
      {isNegativeWithoutCost(product) && (
        <p>
          Sin costo: este producto se vendió en negativo y no tiene costo cargado. Indica el costo
          de la factura.
        </p>
      )}
    </Notice>
  );
}

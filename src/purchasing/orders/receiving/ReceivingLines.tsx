/*
 * Lists the order lines that are still to come, with a field for the packs that arrived and one
 * for the invoice price. The lines are prepared once and then laid out as a list on a phone or as
 * a table elsewhere, with the same two fields in both. The fields keep no state: they read drafts
 * and errors from the reception and send each change back to it.
 */
import { DataTable, tableStyles } from "#app/widgets/DataTable";
import { useFormFactor } from "#app/widgets/formFactor";
import { MoneyField, NumberField } from "#app/widgets/TextField";
import type { PurchaseOrderLine } from "#core/db/records/purchase";
import { formatOrderQuantity } from "../orderFormat";
import { remainingPacks } from "../orderLineRules";
import styles from "./ReceiveOrderDialog.module.css";
import type { OrderReception, Reception } from "./useReceiveOrder";

interface ReceivingLinesProps {
  reception: OrderReception;
  products: Reception["products"];
}

/** Everything that is still to come: a table, and on a phone one product below the other. */
export function ReceivingLines({ reception, products }: ReceivingLinesProps) {
  const { formFactor } = useFormFactor();
  // The missing amount is in packs, not units: with 24 ordered, 6 received and 12 to a pack, 18
  // units are missing, which is 1.5 packs. A product that isn't in the map still gets a row, under
  // a general name.
  const lines = reception.pending.map((line) => {
    const name = products.get(line.productId)?.name ?? "Producto";
    return {
      line,
      name,
      missing: formatOrderQuantity(remainingPacks(line)),
      unit: line.packLabel || "UND",
    };
  });

  if (formFactor === "PHONE") {
    return (
      <ul className={styles.lines}>
        {lines.map(({ line, name, missing, unit }) => (
          <li key={line.id} className={styles.line}>
            <div>
              <strong>{name}</strong>
              <p className={styles.detail}>
                Falta {missing} {unit}
              </p>
            </div>
            <div className={styles.fields}>
              <PacksField reception={reception} line={line} name={name} />
              <PriceField reception={reception} line={line} name={name} />
            </div>
          </li>
        ))}
      </ul>
    );
  }

  return (
    <DataTable label="Por recibir">
      <thead>
        <tr>
          <th scope="col">Producto</th>
          <th scope="col" className={tableStyles.numericCell}>
            Falta
          </th>
          <th scope="col">Llegó</th>
          <th scope="col">UdM</th>
          <th scope="col">Precio de la factura ({priceKind(reception)})</th>
        </tr>
      </thead>
      <tbody>
        {lines.map(({ line, name, missing, unit }) => (
          <tr key={line.id}>
            <td>{name}</td>
            <td className={tableStyles.numericCell}>{missing}</td>
            <td className={styles.packs}>
              <PacksField isLabelHidden reception={reception} line={line} name={name} />
            </td>
            <td>{unit}</td>
            <td className={styles.price}>
              <PriceField isLabelHidden reception={reception} line={line} name={name} />
            </td>
          </tr>
        ))}
      </tbody>
    </DataTable>
  );
}

/**
 * Follows the choice made for the whole document, so the column heading and the price labels
 * change together.
 */
const priceKind = ({ pricesWithoutIgv }: OrderReception): string =>
  pricesWithoutIgv ? "sin IGV" : "con IGV";

/**
 * The label is hidden in the table, where the column heading takes its place.
 */
interface LineFieldProps {
  reception: OrderReception;
  line: PurchaseOrderLine;
  name: string;
  isLabelHidden?: boolean;
}

/**
 * The value is the text as typed, so an unfinished number isn't reformatted under the cursor.
 * Drafts and errors are found by product id, while the rows are keyed by line id. The change names
 * only the packs, so the price typed beside it stays.
 */
const PacksField = ({ reception, line, name, isLabelHidden }: LineFieldProps) => (
  <NumberField
    label="Llegó"
    isLabelHidden={isLabelHidden}
    aria-label={`Llegó de ${name}`}
    countedIn={line.packLabel}
    error={reception.errors.get(line.productId)?.packs}
    value={reception.drafts.get(line.productId)?.packs ?? ""}
    onChange={(packs) => reception.change(line.productId, { packs })}
  />
);

/**
 * The price is that of one pack, in the kind the document uses. The spoken label names the
 * product, because the visible one is the same in every row.
 */
const PriceField = ({ reception, line, name, isLabelHidden }: LineFieldProps) => (
  <MoneyField
    label={`Precio ${priceKind(reception)}`}
    isLabelHidden={isLabelHidden}
    aria-label={`Precio de ${name}`}
    error={reception.errors.get(line.productId)?.price}
    value={reception.drafts.get(line.productId)?.price ?? ""}
    onChange={(price) => reception.change(line.productId, { price })}
  />
);

import { formatMoney } from "#core/db/money/cents";
import type { ProductId, UserId } from "#core/db/records/ids";
import type { OrderLine } from "#core/db/records/salon";
import { quantityText } from "../kitchen/stationRules";
import { orderedProductName, orderLineName } from "../orders/orderCartRules";
import { lineAmountCents } from "../orders/orderLineRules";
import styles from "./OrderLineRow.module.css";

interface VoidedDishesProps {
  lines: readonly OrderLine[];
  productNames: ReadonlyMap<ProductId, string>;
  staffNames: ReadonlyMap<UserId, string>;
}

/** What a voided account held, why it was voided and who agreed. */
export function VoidedDishes({ lines, productNames, staffNames }: VoidedDishesProps) {
  const nameOf = (id: UserId | undefined, name = "otra persona") =>
    (id && staffNames.get(id)) ?? name;
  return (
    <ul aria-label="Platos anulados">
      {lines.map((line) => (
        <li key={line.id} className={styles.line}>
          <p className={styles.name}>
            {quantityText(line.quantity, line.measure)}{" "}
            {orderLineName(orderedProductName(line, productNames), line)}
            <span>{formatMoney(lineAmountCents(line))}</span>
          </p>
          <div className={styles.details}>
            <span>Anuló {nameOf(line.voidedBy, line.voidedByName)}</span>
            {line.voidAuthorizedBy && (
              <span>Autorizó {line.voidAuthorizedByName ?? nameOf(line.voidAuthorizedBy)}</span>
            )}
            {line.voidReason && <span>Motivo: {line.voidReason}</span>}
          </div>
        </li>
      ))}
    </ul>
  );
}

/*
 * Shows the form in which the delivery of one order is registered. useReceiveOrder holds what is
 * typed and works out rows, errors, alerts and totals from it; the dialog passes that one
 * reception object on to the fields and the line list. Beside it, the receipts of the store are
 * searched for the same document and for an earlier delivery without invoice, which only leads to
 * notices. Submitting runs the register action of the hook.
 */
import { PackageCheck } from "lucide-react";
import { serviceRegistry } from "#app/serviceRegistry";
import { FieldGrid } from "#app/widgets/Field";
import { FormDialog } from "#app/widgets/FormDialog";
import { Notice } from "#app/widgets/Notice";
import { TextField } from "#app/widgets/TextField";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { displayDate, limaDate } from "#core/calendar";
import { moneyText } from "#core/db/money/soles";
import { CreditNoteNotice } from "#purchasing/reception/CreditNoteNotice";
import { DocumentDateField } from "#purchasing/reception/DocumentDateField";
import { PriceKindField } from "#purchasing/reception/PriceKindField";
import { SameDocumentNotice } from "#purchasing/reception/SameDocumentNotice";
import {
  findDeliveriesWithoutInvoice,
  findSameDocument,
} from "#purchasing/reception/sameDocumentRules";
import { DraftNumberField } from "../editor/DraftNumberField";
import { priceAlertText } from "./priceAlertText";
import styles from "./ReceiveOrderDialog.module.css";
import { ReceivingLines } from "./ReceivingLines";
import { type Reception, useReceiveOrder } from "./useReceiveOrder";

/** The truck is there: what came of the order, and at which price? */
export function ReceiveOrderDialog(props: Reception & { onClose: () => void }) {
  const { order, supplier, products, onClose } = props;
  const reception = useReceiveOrder(props);
  const { alerts, register } = reception;
  // Asked for again when the store changes.
  const receipts = useLiveQuery(
    () => serviceRegistry.inventory.getPurchaseReceipts(order.storeId),
    [order.storeId],
  );
  const { legalName: name, id: supplierId, ruc } = supplier;
  // Both searches start with the same three arguments, and "as const" keeps them a tuple that can
  // be spread into the calls. Until the receipts are loaded an empty list is searched.
  const document = [receipts ?? [], { name, supplierId, ruc }, reception.invoiceNumber] as const;
  const earlier = findSameDocument(...document);
  // Only the first match is shown, and only if the same document wasn't found already. The search
  // gets the items as they are typed now and today's date in Lima, not the date of the invoice.
  const [delivery] = findDeliveriesWithoutInvoice(
    ...document,
    reception.currentItems,
    limaDate(Date.now()),
  );
  // A higher price changes the wording of the button but doesn't block it. Only errors in the
  // lines do; a missing invoice number or an empty delivery is refused by the action itself.
  const label = alerts.length > 0 ? "Registrar con la factura más alta" : "Registrar recepción";
  return (
    <FormDialog
      title={`Recibir ${order.orderNumber}`}
      icon={PackageCheck}
      submitLabel={register.isRunning ? "Registrando..." : label}
      canSubmit={!reception.isInvalid}
      action={register}
      onClose={onClose}
      wide
    >
      <FieldGrid>
        <TextField
          label="Factura o guía *"
          value={reception.invoiceNumber}
          onChange={reception.setInvoiceNumber}
        />
        <DocumentDateField value={reception.invoiceDate} onChange={reception.setInvoiceDate} />
        <DraftNumberField
          label="Avisar si el precio sube más de (%)"
          value={reception.limit}
          onChange={reception.setLimit}
        />
      </FieldGrid>
      <CreditNoteNotice number={reception.invoiceNumber} />
      <SameDocumentNotice earlier={earlier} />
      {delivery && !earlier && (
        <Notice variant="warning">
          Este proveedor ya trajo estos productos sin factura, con {delivery.invoiceNumber} del{" "}
          {displayDate(limaDate(delivery.createdAt))}. Si la factura es de esa compra, agrégala en
          Facturas de proveedores: registrada aquí, la mercadería entraría otra vez.
        </Notice>
      )}
      <PriceKindField reception={reception} />
      <ReceivingLines reception={reception} products={products} />
      {alerts.length > 0 && (
        <Notice variant="warning">
          <strong>Factura más alta{!reception.pricesWithoutIgv && " (comparada sin IGV)"}</strong>
          <ul>
            {alerts.map((alert) => (
              <li key={alert.productId}>{priceAlertText(alert)}</li>
            ))}
          </ul>
        </Notice>
      )}
      <div className={styles.total}>
        <p>Total de la factura (sin IGV): {moneyText(reception.total)}</p>
        <p>
          Total con IGV: <strong>{moneyText(reception.invoiceTotal)}</strong>
        </p>
      </div>
    </FormDialog>
  );
}

/*
 * Shows one receipt as a list of facts and a table of its items, with the total of its factura in
 * both places. Everything shown is worked out from the receipt at each render, and the only state
 * is whether the dialog for adding a factura is open. That dialog is offered to who may write, and
 * only while the receipt has no invoice; it stores the factura itself, so the new figures appear
 * here once the caller passes the changed receipt.
 */
import { FileText } from "lucide-react";
import { useId, useState } from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { ModalShell } from "#app/widgets/ModalShell";
import { type Column, RecordList } from "#app/widgets/RecordList";
import { unitCostText } from "#catalog/unitCostRules";
import { displayDate, displayTime, limaDate } from "#core/calendar";
import { moneyText } from "#core/db/money/soles";
import type { PurchaseReceipt, PurchaseReceiptItem } from "#core/db/records/purchase";
import { addedIgvText } from "#purchasing/purchaseTaxRules";
import { receivedQuantityLabel } from "#purchasing/reception/receivedQuantityLabel";
import { lineName } from "#purchasing/reception/receptionLineRules";
import {
  documentNumbers,
  hasInvoice,
  invoiceOf,
  otherGoodsTotal,
} from "#purchasing/supplierInvoiceRules";
import { AddInvoiceDialog } from "./AddInvoiceDialog";
import styles from "./InvoiceDetailDialog.module.css";

interface InvoiceDetailDialogProps {
  receipt: PurchaseReceipt;
  onClose: () => void;
}

/** Everything that came with one document. Only a factura that arrives later can be added. */
export function InvoiceDetailDialog({ receipt, onClose }: InvoiceDetailDialogProps) {
  const { isReadOnly } = useSession();
  // The second dialog is drawn inside this one, so closing it sets this back to false and leaves
  // the details open.
  const [isAdding, setIsAdding] = useState(false);
  const { items, createdAt, receivedBy, invoice } = receipt;
  const total = moneyText(invoiceOf(receipt).total);
  // Undefined when there is no separate total of the goods to show; the row is then left out
  // below.
  const goodsTotal = otherGoodsTotal(receipt);
  // The keys are the labels on the screen, and their order here is the order of the rows.
  // Spreading false or undefined adds nothing, so the last two rows appear only when there is
  // something to tell. The goods total is compared with undefined, so that a total of zero would
  // still get its row.
  const facts = {
    "Fecha de Ingreso": displayDate(limaDate(createdAt)),
    "Hora de Registro": displayTime(createdAt),
    "Registrado Por": receivedBy || "Personal",
    "Total Liquidado": total,
    ...(goodsTotal !== undefined && { "Total de la Mercadería": moneyText(goodsTotal) }),
    ...(invoice && { "Fecha de la Factura": displayDate(invoice.date) }),
  };
  return (
    <ModalShell
      id={useId()}
      title={`Factura N° ${documentNumbers(receipt) || "Sin Número"}`}
      icon={FileText}
      onClose={onClose}
      wide
      footer={
        <>
          <ActionButton label="Cerrar" variant="secondary" onClick={onClose} />
          {!isReadOnly && !hasInvoice(receipt) && (
            <ActionButton
              label="Agregar factura"
              variant="secondary"
              onClick={() => setIsAdding(true)}
            />
          )}
        </>
      }
    >
      <div className={styles.content}>
        <p>Proveedor: {receipt.supplierName}</p>
        <dl className={styles.facts}>
          {Object.entries(facts).map(([name, value]) => (
            <div key={name}>
              <dt>{name}</dt>
              <dd>{value}</dd>
            </div>
          ))}
        </dl>
        {receipt.pricesWithoutIgv && <p>{addedIgvText}</p>}
        <h3>Artículos Ingresados en Almacén ({items.length})</h3>
        <RecordList
          label="Artículos ingresados"
          items={items.map((item, index) => ({ ...item, position: index + 1 }))}
          keyOf={({ position }) => String(position)}
          columns={columns}
          phoneRow={(item) => ({
            title: nameOf(item),
            subtitle: `${receivedQuantityLabel(item)} a ${unitCostText(item.unitPrice)}`,
            trailing: moneyText(item.subtotal),
          })}
          footer={
            <>
              <span>Total Factura:</span>
              <strong>{total}</strong>
            </>
          }
        />
      </div>
      {isAdding && <AddInvoiceDialog receipt={receipt} onClose={() => setIsAdding(false)} />}
    </ModalShell>
  );
}

/**
 * The place in the receipt, counted from 1, serves as the row's key, since two lines could hold
 * the same product.
 */
type NumberedItem = PurchaseReceiptItem & { readonly position: number };

/**
 * A third line without a name reads "Artículo #3".
 */
const nameOf = (item: NumberedItem): string => lineName(item) || `Artículo #${item.position}`;

/**
 * Stands below the component that uses it, which works because the component reads it when it
 * renders, after the whole module has run.
 */
const columns: readonly Column<NumberedItem>[] = [
  { title: "Artículo", cell: nameOf },
  { title: "Unidad", cell: ({ enteredUnit }) => enteredUnit || "UNIDAD" },
  { title: "Cantidad", cell: receivedQuantityLabel },
  { title: "Costo Unitario", isNumeric: true, cell: ({ unitPrice }) => unitCostText(unitPrice) },
  { title: "Subtotal", isNumeric: true, cell: ({ subtotal }) => moneyText(subtotal) },
];

import { ReceiptText } from "lucide-react";
import { useId } from "react";
import { ModalShell } from "#app/widgets/ModalShell";
import { type Column, RecordList } from "#app/widgets/RecordList";
import { unitCostText } from "#catalog/unitCostRules";
import { displayDateTime } from "#core/calendar";
import { moneyText } from "#core/db/money/soles";
import type { PurchaseReceipt, PurchaseReceiptItem } from "#core/db/records/purchase";
import { addedIgvText } from "../purchaseTaxRules";
import { documentNumbers } from "../supplierInvoiceRules";
import { ItemTypeBadge } from "./ItemTypeBadge";
import styles from "./ReceiptDialogs.module.css";
import { receivedQuantityLabel } from "./receivedQuantityLabel";
import { lineName } from "./receptionLineRules";

interface ReceiptDetailDialogProps {
  receipt: PurchaseReceipt;
  onClose: () => void;
}

/** What came with a document that was registered. */
export function ReceiptDetailDialog({ receipt, onClose }: ReceiptDetailDialogProps) {
  const { supplierName, receivedBy, items, createdAt, totalAmount } = receipt;
  return (
    <ModalShell
      id={useId()}
      title={`Detalle de Factura: ${documentNumbers(receipt)}`}
      icon={ReceiptText}
      onClose={onClose}
      wide
    >
      <div className={styles.content}>
        <p>
          Proveedor: {supplierName} · Recibido por: {receivedBy}
        </p>
        <RecordList
          label="Artículos"
          items={items.map((item, index) => ({ ...item, place: String(index) }))}
          keyOf={({ place }) => place}
          columns={columns}
          phoneRow={(item) => ({
            title: lineName(item),
            subtitle: `${receivedQuantityLabel(item)} a ${unitCostText(item.unitPrice)}`,
            trailing: moneyText(item.subtotal),
          })}
        />
        {receipt.pricesWithoutIgv && <p>{addedIgvText}</p>}
        <dl className={styles.facts}>
          <div>
            <dt>FECHA RECEPCIÓN</dt>
            <dd>{displayDateTime(createdAt)}</dd>
          </div>
          <div>
            <dt>TOTAL FACTURADO</dt>
            <dd>{moneyText(totalAmount)}</dd>
          </div>
        </dl>
      </div>
    </ModalShell>
  );
}

const columns: readonly Column<PurchaseReceiptItem>[] = [
  {
    title: "Artículo",
    cell: (item) => (
      <>
        {lineName(item)} <ItemTypeBadge item={item} />
      </>
    ),
  },
  { title: "Cantidad", cell: receivedQuantityLabel },
  { title: "Costo Unit.", isNumeric: true, cell: ({ unitPrice }) => unitCostText(unitPrice) },
  { title: "Subtotal", isNumeric: true, cell: ({ subtotal }) => moneyText(subtotal) },
];

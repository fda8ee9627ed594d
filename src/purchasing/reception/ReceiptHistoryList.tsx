import { ReceiptText } from "lucide-react";
import { EmptyState } from "#app/widgets/EmptyState";
import { SectionCard } from "#app/widgets/SectionCard";
import { useLongList } from "#app/widgets/useLongList";
import { displayTime, formatShortDate } from "#core/calendar";
import { moneyText } from "#core/db/money/soles";
import type { PurchaseReceipt, PurchaseReceiptItem } from "#core/db/records/purchase";
import { documentNumbers } from "../supplierInvoiceRules";
import styles from "./ReceiptHistoryList.module.css";
import { formatLineQuantity } from "./receivedQuantityLabel";
import { lineName } from "./receptionLineRules";

interface ReceiptHistoryListProps {
  receipts: readonly PurchaseReceipt[];
  /** Says which ones are listed. */
  listKey: string;
  onOpen: (receipt: PurchaseReceipt) => void;
}

const shownItems = 3;

/** What came in before, the newest first. */
export function ReceiptHistoryList({ receipts, listKey, onOpen }: ReceiptHistoryListProps) {
  const { visibleItems, end } = useLongList(receipts, listKey);
  return (
    <SectionCard title={`Facturas registradas (${receipts.length})`} noPadding>
      {receipts.length === 0 ? (
        <EmptyState
          icon={ReceiptText}
          title="No hay facturas registradas"
          description="Las compras registradas en este establecimiento aparecerán aquí."
        />
      ) : (
        <ul aria-label="Facturas registradas" className={styles.list}>
          {visibleItems.map((receipt) => (
            <li key={receipt.id} className={styles.receipt}>
              <div className={styles.line}>
                <strong>{receipt.supplierName}</strong>
                <strong className={styles.amount}>{moneyText(receipt.totalAmount)}</strong>
              </div>
              <div className={styles.line}>
                <span>{documentNumbers(receipt)}</span>
                <span>{momentText(receipt.createdAt)}</span>
              </div>
              <ul className={styles.items}>
                {receipt.items.slice(0, shownItems).map((item, index) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: a stored receipt never changes
                  <li key={index}>{itemText(item)}</li>
                ))}
                {receipt.items.length > shownItems && (
                  <li>+{receipt.items.length - shownItems} mas</li>
                )}
              </ul>
              <button type="button" className={styles.open} onClick={() => onOpen(receipt)}>
                Ver detalle completo »
              </button>
            </li>
          ))}
          {end}
        </ul>
      )}
    </SectionCard>
  );
}

/** "05 Mar, 14:07" */
const momentText = (moment: string): string =>
  `${formatShortDate(moment).slice(0, "05 Mar".length)}, ${displayTime(moment)}`;

function itemText(item: PurchaseReceiptItem): string {
  const { quantity, enteredQuantity, enteredUnit } = item;
  const isEntered = enteredQuantity !== undefined && enteredUnit;
  const entered = isEntered
    ? `${formatLineQuantity(enteredQuantity)} ${enteredUnit}`
    : formatLineQuantity(quantity);
  return `${lineName(item)}: +${entered}`;
}

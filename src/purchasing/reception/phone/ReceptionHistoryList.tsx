import { ReceiptText } from "lucide-react";
import { useMemo, useState } from "react";
import { MobileSegmented } from "#app/widgets/MobileSegmented";
import { PhoneEmptyState } from "#app/widgets/PhoneEmptyState";
import { PhoneListGroup, PhoneListRow } from "#app/widgets/PhoneList";
import { useLongList } from "#app/widgets/useLongList";
import { formatShortDate, limaDate } from "#core/calendar";
import { moneyText } from "#core/db/money/soles";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import { filterReceiptsByPeriod, type ReceiptPeriod, receiptsTotal } from "../receiptPeriodRules";
import styles from "./ReceptionPhone.module.css";

interface ReceptionHistoryListProps {
  /** The newest first. */
  receipts: readonly PurchaseReceipt[];
  onView: (receipt: PurchaseReceipt) => void;
}

const periods: readonly { readonly value: ReceiptPeriod; readonly label: string }[] = [
  { value: "ALL", label: "Todo" },
  { value: "DAY", label: "Día" },
  { value: "WEEK", label: "Semana" },
  { value: "MONTH", label: "Mes" },
];

export function ReceptionHistoryList({ receipts, onView }: ReceptionHistoryListProps) {
  const [period, setPeriod] = useState<ReceiptPeriod>("ALL");
  const shown = useMemo(
    () => filterReceiptsByPeriod(receipts, period, limaDate(Date.now())),
    [receipts, period],
  );
  const { visibleItems, end } = useLongList(shown, period);
  return (
    <>
      <MobileSegmented label="Periodo" options={periods} value={period} onChange={setPeriod} />
      <p className={styles.period}>Compras del periodo: {moneyText(receiptsTotal(shown))}</p>
      {shown.length === 0 ? (
        <PhoneEmptyState
          icon={<ReceiptText size={28} />}
          title="Sin compras"
          message="No hay facturas recibidas en este periodo."
        />
      ) : (
        <PhoneListGroup label="Facturas recibidas">
          {visibleItems.map((receipt) => (
            <PhoneListRow
              key={receipt.id}
              title={receipt.supplierName}
              subtitle={`${receipt.invoiceNumber} · ${formatShortDate(receipt.createdAt).slice(0, "05 Mar".length)}`}
              trailing={moneyText(receipt.totalAmount)}
              onPress={() => onView(receipt)}
            />
          ))}
          {end}
        </PhoneListGroup>
      )}
    </>
  );
}

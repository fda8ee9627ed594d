/*
 * Lists the receipts of a chosen period and hands the one that is pressed to onView. The period is
 * the state kept here: on each render the receipts are filtered by it and by today's date in Lima,
 * and the sum, the empty state and the rows all follow from that result.
 */
import { ReceiptText } from "lucide-react";
import { useState } from "react";
import { MobileSegmented } from "#app/widgets/MobileSegmented";
import { PhoneEmptyState } from "#app/widgets/PhoneEmptyState";
import { PhoneListGroup, PhoneListRow } from "#app/widgets/PhoneList";
import { useLongList } from "#app/widgets/useLongList";
import { formatShortDate, limaDate } from "#core/calendar";
import { moneyText } from "#core/db/money/soles";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import { documentNumbers } from "#purchasing/supplierInvoiceRules";
import {
  filterReceiptsByPeriod,
  type ReceiptPeriod,
  receiptsTotal,
  receptionPeriods,
} from "../receiptPeriodRules";

interface ReceptionHistoryListProps {
  /** The newest first. */
  receipts: readonly PurchaseReceipt[];
  onView: (receipt: PurchaseReceipt) => void;
}

/** What came in before. */
export function ReceptionHistoryList({ receipts, onView }: ReceptionHistoryListProps) {
  const [period, setPeriod] = useState<ReceiptPeriod>("ALL");
  // Today is read on each render, so a list left open past midnight moves on to the new day with
  // its next render.
  const ofPeriod = filterReceiptsByPeriod(receipts, period, limaDate(Date.now()));
  // Only the rows come from visibleItems. The sum and the empty state use ofPeriod, so the sum is
  // that of the whole period even when some rows aren't shown yet.
  const { visibleItems, end } = useLongList(ofPeriod, period);
  // The subtitle keeps the first six characters of the short date, the length of "05 Mar". This
  // relies on formatShortDate putting the day and the month first.
  return (
    <>
      <MobileSegmented
        label="Periodo"
        options={receptionPeriods.map(({ id, label }) => ({ value: id, label }))}
        value={period}
        onChange={setPeriod}
      />
      <strong>Compras del periodo: {moneyText(receiptsTotal(ofPeriod))}</strong>
      {ofPeriod.length === 0 ? (
        <PhoneEmptyState
          icon={<ReceiptText size={24} />}
          title="Sin compras"
          message="No hay facturas recibidas en este periodo."
        />
      ) : (
        <PhoneListGroup label="Facturas recibidas">
          {visibleItems.map((receipt) => (
            <PhoneListRow
              key={receipt.id}
              title={receipt.supplierName}
              subtitle={`${documentNumbers(receipt)} · ${formatShortDate(receipt.createdAt).slice(0, "05 Mar".length)}`}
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

import { addDays, startOfDay } from "#core/calendar";
import type { Soles } from "#core/db/money/cents";
import { sumSoles } from "#core/db/money/soles";
import type { PurchaseReceipt } from "#core/db/records/purchase";

export type ReceiptPeriod = "ALL" | "DAY" | "WEEK" | "MONTH";

export const receptionPeriods = [
  { id: "ALL", label: "Todo" },
  { id: "DAY", label: "Día" },
  { id: "WEEK", label: "Semana" },
  { id: "MONTH", label: "Mes" },
] as const satisfies readonly { readonly id: ReceiptPeriod; readonly label: string }[];

/** The receipts since the period began. A week is today and the six days before. */
export function filterReceiptsByPeriod<Receipt extends Pick<PurchaseReceipt, "createdAt">>(
  receipts: readonly Receipt[],
  period: ReceiptPeriod,
  today: string,
): readonly Receipt[] {
  if (period === "ALL") return receipts;
  const firstDays = {
    DAY: today,
    WEEK: addDays(today, -6),
    MONTH: `${today.slice(0, "2026-07-".length)}01`,
  };
  const start = startOfDay(firstDays[period]).getTime();
  return receipts.filter(({ createdAt }) => Date.parse(createdAt) >= start);
}

export const receiptsTotal = (receipts: readonly Pick<PurchaseReceipt, "totalAmount">[]): Soles =>
  sumSoles(receipts.map(({ totalAmount }) => totalAmount));

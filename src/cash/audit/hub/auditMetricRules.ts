import { sumSoles } from "#core/db/money/soles";
import { lossOf } from "#stock/waste/wasteFigureRules";
import type { AuditLists } from "./auditFilterRules";

export type AuditMetrics = ReturnType<typeof auditMetrics>;

/** The figures of the overview. */
export function auditMetrics(lists: AuditLists) {
  const { shifts, inventorySessions, transfers, purchases, adjustments, terminals } = lists;
  return {
    totalShiftsCount: shifts.length,
    closedShiftsCount: shifts.filter(({ status }) => status === "CLOSED").length,
    totalInventorySessionsCount: inventorySessions.length,
    totalInventoryDiscrepancy: sumSoles(
      inventorySessions.map(({ totalDiscrepancyCost }) => totalDiscrepancyCost),
    ),
    totalTransfersCount: transfers.length,
    pendingTransfersCount: transfers.filter(({ status }) => status === "EN_TRANSITO").length,
    totalPurchasesCount: purchases.length,
    totalPurchasesAmount: sumSoles(purchases.map(({ totalAmount }) => totalAmount)),
    totalAdjustmentsCount: adjustments.filter(({ isSurplus }) => !isSurplus).length,
    totalMermasCost: sumSoles(adjustments.map(lossOf)),
    totalTerminalsCount: terminals.length,
    approvedTerminalsCount: terminals.filter(({ status }) => status === "APPROVED").length,
  };
}

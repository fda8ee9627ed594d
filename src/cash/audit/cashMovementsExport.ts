import { centsToSoles, subtractCents, sumCents, toCentsOrZero } from "#core/db/money/cents";
import { roundSoles } from "#core/db/money/soles";
import type { CashMovement } from "#core/db/records/cashShift";
import { categoryMoneyChart } from "#documents/excelExport/exportChartRules";
import type { ExportDefinition } from "#documents/excelExport/exportDefinitionRules";
import type { ExportRange } from "#documents/excelExport/exportPeriodRules";
import type { ExportScope } from "#documents/excelExport/exportScopeRules";
import type { SheetRow } from "#documents/workbook/workbookRules";
import { isDollarChange } from "../dollarChangeRules";
import { cashMovementReasonLabel, movedText } from "../movements/cashMovementReasonRules";
import { betweenShifts } from "../refundMovementRules";
import type { AuditDataService } from "./auditDataService";
import { auditedStoreNames, auditQuery } from "./auditScopeRules";
import { cashierNames, sumInSoles } from "./exportSums";

export interface CashMovementEntry {
  readonly movement: CashMovement;
  /** The name of its store. */
  readonly store: string;
}

/** The entries and withdrawals of the period in the stores that somebody may see. */
export async function loadCashMovementEntries(
  audit: AuditDataService,
  audited: ExportScope,
  range: ExportRange,
): Promise<CashMovementEntry[]> {
  const { stores, movements } = await audit.loadCashMovements(auditQuery(audited, range));
  const storeNames = auditedStoreNames(audited, stores);
  return movements.flatMap((movement) => {
    const isOfShift = movement.shiftId !== betweenShifts;
    if (isDollarChange(movement) && isOfShift) return []; // it belongs to its sale
    const store = storeNames.get(movement.tenantId);
    return store === undefined ? [] : { movement, store };
  });
}

export const cashMovementsExportDefinition: ExportDefinition<CashMovementEntry> = {
  report: "Movimientos de caja",
  filePrefix: "movimientos_caja",
  columns: [
    { key: "fecha", header: "Fecha", kind: "datetime" },
    { key: "tienda", header: "Tienda", kind: "text" },
    { key: "cajero", header: "Cajero", kind: "text" },
    { key: "tipo", header: "Tipo", kind: "text" },
    { key: "motivo", header: "Motivo", kind: "text", width: 30 },
    { key: "entrada", header: "Entrada", kind: "money" },
    { key: "retiro", header: "Retiro", kind: "money" },
    { key: "autoriza", header: "Autorizó", kind: "text" },
    { key: "notas", header: "Notas", kind: "text", width: 30 },
  ],
  dateOf: ({ movement }) => movement.createdAt,
  toRows: (entries) => entries.map(sheetRow),
  summary: {
    columns: [
      { key: "mes", header: "Mes", kind: "text" },
      { key: "entradas", header: "Entradas", kind: "money" },
      { key: "retiros", header: "Retiros", kind: "money" },
      { key: "neto", header: "Neto", kind: "formula", formula: "{entradas}-{retiros}" },
    ],
    row({ name }, entries) {
      const entered = sumCents(entries.filter(isEntry).map(amountCents));
      const withdrawn = sumCents(entries.filter(isWithdrawal).map(amountCents));
      return {
        mes: name,
        entradas: centsToSoles(entered),
        retiros: centsToSoles(withdrawn),
        neto: centsToSoles(subtractCents(entered, withdrawn)),
      };
    },
  },
  charts: [
    {
      id: "retiros_por_motivo",
      label: "Retiros por motivo",
      kinds: ["pie", "doughnut", "bar"],
      build: (entries, kind) =>
        categoryMoneyChart(
          entries.filter(isWithdrawal),
          kind,
          { title: "Retiros por motivo", categoryHeader: "Motivo", seriesName: "Retirado" },
          ({ movement }) => cashMovementReasonLabel(movement),
          amountCents,
        ),
    },
    {
      id: "por_cajero",
      label: "Entradas y retiros por cajero",
      kinds: ["bar", "line"],
      build(entries, kind) {
        const cashiers = cashierNames(entries.map(({ movement }) => movement));
        const sumsOf = (isWanted: (entry: CashMovementEntry) => boolean) =>
          cashiers.map((cashier) =>
            sumInSoles(
              entries.filter((entry) => entry.movement.cashierName === cashier && isWanted(entry)),
              amountCents,
            ),
          );
        return {
          kind,
          title: "Entradas y retiros por cajero",
          categoryHeader: "Cajero",
          categories: cashiers,
          series: [
            { name: "Entradas", values: sumsOf(isEntry) },
            { name: "Retiros", values: sumsOf(isWithdrawal) },
          ],
        };
      },
    },
  ],
};

function sheetRow(entry: CashMovementEntry): SheetRow {
  const { movement, store } = entry;
  const amount = roundSoles(movement.amount);
  return {
    fecha: movement.createdAt,
    tienda: store,
    cajero: movement.cashierName,
    tipo: isEntry(entry) ? "Entrada" : "Retiro",
    motivo: cashMovementReasonLabel(movement),
    entrada: isEntry(entry) ? amount : null,
    retiro: isEntry(entry) ? null : amount,
    autoriza: movement.authorizedBy,
    // The amounts are in soles: dollars are only named here.
    notas: [movement.amountUSD && movedText(movement), movement.notes].filter(Boolean).join(" · "),
  };
}

const isEntry = ({ movement }: CashMovementEntry): boolean => movement.type === "IN";

const isWithdrawal = (entry: CashMovementEntry): boolean => !isEntry(entry);

const amountCents = ({ movement }: CashMovementEntry) => toCentsOrZero(movement.amount);

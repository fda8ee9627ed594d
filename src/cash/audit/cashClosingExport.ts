import { centsToSoles } from "#core/db/money/cents";
import { periodTimelineChart } from "#documents/excelExport/exportChartRules";
import type { ExportDefinition } from "#documents/excelExport/exportDefinitionRules";
import type { ExportRange } from "#documents/excelExport/exportPeriodRules";
import type { ExportScope } from "#documents/excelExport/exportScopeRules";
import type { ColumnSpec, SheetRow } from "#documents/workbook/workbookRules";
import { auditedKinds, digitalAccounts, eachDigital } from "../shiftFigureRules";
import type { AuditDataService } from "./auditDataService";
import { auditedStoreNames, auditQuery } from "./auditScopeRules";
import { buildCashClosingRows, type CashClosingRow } from "./cashClosingRules";
import { cashierNames, sumInSoles } from "./exportSums";

const digitalCells = auditedKinds.map((kind) => `{${kind}}`).join("+");

/** The closings of the period in the stores that somebody may see. */
export async function loadCashClosingRows(
  audit: AuditDataService,
  audited: ExportScope,
  range: ExportRange,
): Promise<CashClosingRow[]> {
  const { stores, shifts } = await audit.loadCashClosings(auditQuery(audited, range));
  const storeNames = auditedStoreNames(audited, stores);
  const visible = shifts.filter(({ tenantId }) => storeNames.has(tenantId));
  return buildCashClosingRows(visible, storeNames);
}

export const cashClosingExportDefinition: ExportDefinition<CashClosingRow> = {
  report: "Cierres de caja",
  filePrefix: "cierres_caja",
  columns: [
    { key: "fecha", header: "Fecha", kind: "date" },
    { key: "tienda", header: "Tienda", kind: "text" },
    { key: "nombre", header: "Nombre", kind: "text" },
    { key: "turno", header: "Turno", kind: "text" },
    { key: "inicio", header: "Inicio", kind: "money" },
    { key: "efectivo", header: "Efectivo", kind: "money" },
    ...auditedKinds.map(
      (kind): ColumnSpec => ({ key: kind, header: digitalAccounts[kind].name, kind: "money" }),
    ),
    { key: "retiro", header: "Retiro", kind: "money" },
    {
      key: "total_fisico",
      header: "Total físico",
      kind: "formula",
      formula: `{efectivo}+${digitalCells}+{retiro}-{inicio}`,
    },
    { key: "total_sistema", header: "Total sistema", kind: "money" },
    {
      key: "cierre_pos",
      header: "Cierre POS físico",
      kind: "formula",
      formula: digitalCells,
    },
    {
      key: "sobrante",
      header: "Sobrante o faltante",
      kind: "formula",
      formula: "{total_fisico}-{total_sistema}",
    },
    { key: "detalle", header: "Detalle", kind: "text", width: 30 },
    // Stays empty: the auditor writes there.
    { key: "observaciones", header: "Observaciones", kind: "text", width: 40 },
  ],
  dateOf: ({ openedAt }) => openedAt,
  toRows: (closings) => closings.map(sheetRow),
  summary: {
    columns: [
      { key: "mes", header: "Mes", kind: "text" },
      { key: "turnos", header: "Turnos", kind: "integer" },
      { key: "total_fisico", header: "Total físico", kind: "money" },
      { key: "total_sistema", header: "Total sistema", kind: "money" },
      {
        key: "sobrante",
        header: "Sobrante o faltante",
        kind: "formula",
        formula: "{total_fisico}-{total_sistema}",
      },
    ],
    row: ({ name }, closings) => ({
      mes: name,
      turnos: closings.length,
      total_fisico: sumInSoles(closings, ({ physicalTotal }) => physicalTotal),
      total_sistema: sumInSoles(closings, ({ systemTotal }) => systemTotal),
      sobrante: sumInSoles(closings, ({ overShort }) => overShort),
    }),
  },
  charts: [
    {
      id: "por_cajero",
      label: "Sobrante o faltante por cajero",
      kinds: ["bar", "line"],
      build(closings, kind) {
        const title = "Sobrante o faltante por cajero";
        const cashiers = cashierNames(closings);
        const values = cashiers.map((cashier) =>
          sumInSoles(
            closings.filter(({ cashierName }) => cashierName === cashier),
            ({ overShort }) => overShort,
          ),
        );
        const series = [{ name: "Sobrante o faltante", values }];
        return { kind, title, categoryHeader: "Cajero", categories: cashiers, series };
      },
    },
    {
      id: "por_medio",
      label: "Cobros por medio",
      kinds: ["pie", "doughnut", "bar"],
      build(closings, kind) {
        const media = [
          { name: "Efectivo", value: sumInSoles(closings, ({ netCash }) => netCash) },
          ...auditedKinds.map((kind) => ({
            name: digitalAccounts[kind].name,
            value: sumInSoles(closings, (closing) => closing[kind]),
          })),
        ].filter(() => closings.length > 0);
        return {
          kind,
          title: "Cobros por medio",
          categoryHeader: "Medio",
          categories: media.map(({ name }) => name),
          series: [{ name: "Cobrado", values: media.map(({ value }) => value) }],
        };
      },
    },
    {
      id: "por_dia",
      label: "Total por día",
      kinds: ["line", "bar"],
      build: (closings, kind, context) =>
        periodTimelineChart(
          closings,
          kind,
          context,
          { monthTitle: "Total por mes", dayTitle: "Total por día", seriesName: "Total físico" },
          ({ openedAt }) => openedAt,
          ({ physicalTotal }) => physicalTotal,
        ),
    },
  ],
};

const sheetRow = (closing: CashClosingRow): SheetRow => ({
  fecha: closing.openedAt,
  tienda: closing.storeName,
  nombre: closing.cashierName,
  turno: closing.turn,
  inicio: centsToSoles(closing.initial),
  efectivo: centsToSoles(closing.cash),
  ...eachDigital((kind) => centsToSoles(closing[kind])),
  retiro: centsToSoles(closing.withdrawals),
  total_fisico: centsToSoles(closing.physicalTotal),
  total_sistema: centsToSoles(closing.systemTotal),
  cierre_pos: centsToSoles(closing.posPhysical),
  sobrante: centsToSoles(closing.overShort),
  detalle: closing.detail,
});

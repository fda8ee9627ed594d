import type { Instant } from "#core/calendar";
import { centsToSoles, sumCents, toCentsOrZero } from "#core/db/money/cents";
import { roundSoles } from "#core/db/money/soles";
import type { TenantId } from "#core/db/records/ids";
import type { Sale, SunatStatus } from "#core/db/records/sale";
import { mapInTurns } from "#core/inTurns";
import { categoryMoneyChart, categoryQuantityChart } from "#documents/excelExport/exportChartRules";
import type { ExportDefinition } from "#documents/excelExport/exportDefinitionRules";
import { type ExportRange, isInRange } from "#documents/excelExport/exportPeriodRules";
import type { SheetRow } from "#documents/workbook/workbookRules";
import { documentTypeLabels, saleNumber } from "../saleTextRules";
import { sunatStatusLabel } from "../sunatStatus/sunatStatusRules";
import { inOrderOfIssue } from "./salesFilterRules";

/** A boleta or factura, and what has become of it. */
interface ElectronicDocument {
  readonly sale: Sale;
  readonly sunatLabel: string;
}

/** Those of one store and a period, the oldest first. */
export async function loadElectronicDocuments(
  sales: readonly Sale[],
  storeId: TenantId,
  range: ExportRange,
  now: Instant = Date.now(),
): Promise<ElectronicDocument[]> {
  const isWanted = ({ documentType, tenantId, createdAt }: Sale) =>
    (documentType === "BOLETA" || documentType === "FACTURA") &&
    tenantId === storeId &&
    isInRange(createdAt, range);
  const documents = await mapInTurns(sales, (sale) =>
    isWanted(sale) ? [{ sale, sunatLabel: sunatLabelOf(sale, now) }] : [],
  );
  return documents.flat().sort((a, b) => inOrderOfIssue(a.sale, b.sale));
}

const sunatLabelOf = (sale: Sale, now: Instant): string =>
  sunatStatusLabel(sale, now)?.label ?? "Sin enviar";

export const electronicDocumentsExport: ExportDefinition<ElectronicDocument> = {
  report: "Comprobantes electrónicos",
  filePrefix: "comprobantes_electronicos",
  columns: [
    { key: "fecha", header: "Fecha de emisión", kind: "datetime" },
    { key: "comprobante", header: "Comprobante", kind: "text" },
    { key: "tipo", header: "Tipo", kind: "text" },
    { key: "cliente", header: "Cliente o razón social", kind: "text", width: 28 },
    { key: "documento", header: "DNI o RUC", kind: "text" },
    { key: "total", header: "Total", kind: "money", total: "none" }, // what was voided is there too
    { key: "venta", header: "Venta", kind: "text" },
    { key: "cobrado", header: "Total cobrado", kind: "money" },
    { key: "sunat", header: "Estado SUNAT", kind: "text" },
    { key: "codigo", header: "Código CDR", kind: "text" },
    { key: "respuesta", header: "Respuesta de SUNAT", kind: "text", width: 40 },
    { key: "enviado", header: "Enviado", kind: "datetime" },
    { key: "hash", header: "Código hash", kind: "text" },
  ],
  dateOf: ({ sale }) => sale.createdAt,
  toRows: (documents) => documents.map(electronicDocumentRow),
  summary: {
    columns: [
      { key: "mes", header: "Mes", kind: "text" },
      { key: "emitidos", header: "Emitidos", kind: "integer" },
      { key: "aceptados", header: "Aceptados", kind: "integer" },
      { key: "pendientes", header: "Pendientes", kind: "integer" },
      { key: "rechazados", header: "Rechazados o por revisar", kind: "integer" },
      { key: "total", header: "Total cobrado", kind: "money" },
    ],
    row: ({ name }, documents) => ({
      mes: name,
      emitidos: documents.length,
      aceptados: countIn(documents, ["ACEPTADO", "OBSERVADO"]),
      pendientes: documents.filter(isPending).length,
      rechazados: countIn(documents, ["RECHAZADO", "EXCEPCION"]),
      total: centsToSoles(sumCents(documents.filter(isCharged).map(totalCents))),
    }),
  },
  charts: [
    {
      id: "por_estado",
      label: "Comprobantes por estado SUNAT",
      kinds: ["pie", "doughnut", "bar"],
      build: (documents, kind) => ({
        ...categoryQuantityChart(
          documents,
          kind,
          {
            title: "Comprobantes por estado SUNAT",
            categoryHeader: "Estado",
            seriesName: "Comprobantes",
          },
          ({ sunatLabel }) => sunatLabel,
          () => 1,
        ),
        valueKind: "integer",
      }),
    },
    {
      id: "por_tipo",
      label: "Monto por tipo de comprobante",
      kinds: ["pie", "doughnut", "bar"],
      build: (documents, kind) =>
        categoryMoneyChart(
          documents.filter(isCharged),
          kind,
          { title: "Monto por tipo de comprobante", categoryHeader: "Tipo", seriesName: "Total" },
          ({ sale }) => documentTypeLabels[sale.documentType],
          totalCents,
        ),
    },
  ],
};

function electronicDocumentRow(document: ElectronicDocument): SheetRow {
  const { sale, sunatLabel } = document;
  const total = roundSoles(sale.totalAmount);
  return {
    fecha: sale.createdAt,
    comprobante: saleNumber(sale),
    tipo: documentTypeLabels[sale.documentType],
    cliente: sale.customerBusinessName || "Público general",
    documento: sale.customerDocumentNumber,
    total,
    venta: isCharged(document) ? "Cobrada" : "Anulada",
    cobrado: isCharged(document) ? total : 0,
    sunat: sunatLabel,
    codigo: sale.sunatCdrResponseCode,
    respuesta: sale.sunatCdrDescription,
    enviado: sale.sunatSentAt,
    hash: sale.sunatHash,
  };
}

const isCharged = ({ sale }: ElectronicDocument): boolean => sale.status === "COMPLETED";

const totalCents = ({ sale }: ElectronicDocument) => toCentsOrZero(sale.totalAmount);

const countIn = (documents: readonly ElectronicDocument[], statuses: readonly SunatStatus[]) =>
  documents.filter(({ sale }) => sale.sunatStatus && statuses.includes(sale.sunatStatus)).length;

function isPending({ sale }: ElectronicDocument): boolean {
  const { sunatStatus = "PENDIENTE_ENVIO" } = sale;
  return (
    sale.status === "COMPLETED" &&
    !sale.isSimulation &&
    (sunatStatus === "PENDIENTE_ENVIO" || sunatStatus === "ENVIADO")
  );
}

/*
 * Turns purchase receipts into the sheets of an Excel export: it loads a store's receipts for a
 * range, lays them out as one row per item, and defines the columns, the monthly summary and the
 * chart by supplier. Rows, summary and chart take the invoice total from totalCents and the name
 * from supplierOf, so they agree with one another. Item subtotals come from the receipt itself and
 * can differ from the total when an invoice was added later.
 */
import { roundCost } from "#catalog/unitCostRules";
import { inTimeOrder } from "#core/calendar";
import {
  allocateCents,
  type Cents,
  centsToSoles,
  sumCents,
  toCentsOrZero,
} from "#core/db/money/cents";
import { finiteOrZero } from "#core/db/money/numbers";
import { roundSoles } from "#core/db/money/soles";
import type { TenantId } from "#core/db/records/ids";
import type { PurchaseReceipt, PurchaseReceiptItem } from "#core/db/records/purchase";
import { categoryMoneyChart } from "#documents/excelExport/exportChartRules";
import type { ExportDefinition } from "#documents/excelExport/exportDefinitionRules";
import { type ExportRange, isInRange } from "#documents/excelExport/exportPeriodRules";
import type { SheetRow } from "#documents/workbook/workbookRules";
import { withIgv } from "#purchasing/purchaseTaxRules";
import { documentNumbers, invoiceOf } from "#purchasing/supplierInvoiceRules";
import type { InventoryService } from "#stock/inventoryService";

/** What a store received in a period. */
export async function loadReceiptsForExport(
  inventory: Pick<InventoryService, "getPurchaseReceipts">,
  storeId: TenantId,
  range: ExportRange,
): Promise<PurchaseReceipt[]> {
  // Reads all receipts of the store and picks the range afterwards, by createdAt, the same date
  // that the definition's dateOf gives.
  const receipts = await inventory.getPurchaseReceipts(storeId);
  return receipts.filter(({ createdAt }) => isInRange(createdAt, range));
}

/**
 * The column keys are the field names that receiptExportRows and the summary's row write; rename
 * them in both places.
 */
export const receptionExportDefinition: ExportDefinition<PurchaseReceipt> = {
  report: "Recepción de mercadería",
  filePrefix: "compras",
  columns: [
    { key: "fecha", header: "Fecha", kind: "datetime" },
    { key: "proveedor", header: "Proveedor", kind: "text", width: 28 },
    { key: "ruc", header: "RUC", kind: "text" },
    { key: "comprobante", header: "Comprobante", kind: "text" },
    { key: "recibido", header: "Recibido por", kind: "text" },
    { key: "tipo", header: "Tipo", kind: "text" },
    { key: "item", header: "Producto o insumo", kind: "text", width: 34 },
    { key: "cantidad", header: "Cantidad", kind: "quantity", total: "none" },
    { key: "unidad", header: "Unidad", kind: "text" },
    { key: "costo", header: "Costo unitario", kind: "cost" },
    { key: "subtotal", header: "Subtotal", kind: "money" },
    { key: "total", header: "Total factura", kind: "money" },
  ],
  // The day the receipt was made, not the date printed on its invoice.
  dateOf: ({ createdAt }) => createdAt,
  toRows: receiptExportRows,
  summary: {
    columns: [
      { key: "mes", header: "Mes", kind: "text" },
      { key: "comprobantes", header: "Comprobantes", kind: "integer" },
      { key: "proveedores", header: "Proveedores", kind: "integer", total: "none" },
      { key: "total", header: "Total comprado", kind: "money" },
    ],
    // Suppliers are told apart by their trimmed name, and all receipts without one count together
    // as a single supplier. One that delivers in two months is counted in each, so the months
    // don't add up to the number of suppliers. Totals are added in cents, which keeps
    // floating-point remainders out.
    row: ({ name }, receipts) => ({
      mes: name,
      comprobantes: receipts.length,
      proveedores: new Set(receipts.map(supplierOf)).size,
      total: centsToSoles(sumCents(receipts.map(totalCents))),
    }),
  },
  charts: [
    {
      id: "por_proveedor",
      label: "Compras por proveedor",
      kinds: ["bar", "pie", "doughnut"],
      build: (receipts, kind) =>
        categoryMoneyChart(
          receipts,
          kind,
          {
            title: "Compras por proveedor",
            categoryHeader: "Proveedor",
            seriesName: "Total comprado",
          },
          supplierOf,
          totalCents,
        ),
    },
  ],
};

/** One row for each item, the oldest receipt first. What its factura costs in all stands in the first of them. */
export function receiptExportRows(receipts: readonly PurchaseReceipt[]): SheetRow[] {
  // Copied first, because sort would reorder the caller's list.
  return [...receipts]
    .sort((a, b) => inTimeOrder(a.createdAt, b.createdAt))
    .flatMap((receipt) => {
      const { createdAt, receivedBy, items, totalAmount } = receipt;
      // These cells are repeated on every row of the receipt, so each row can be read and filtered
      // by itself.
      const document = {
        fecha: createdAt,
        proveedor: supplierOf(receipt),
        ruc: invoiceOf(receipt).ruc?.trim(),
        comprobante: documentNumbers(receipt),
        recibido: receivedBy,
      };
      const total = centsToSoles(totalCents(receipt));
      // Without a row of its own, a receipt with no items would be missing from the sheet along
      // with its money.
      if (items.length === 0) return [{ ...document, subtotal: roundSoles(totalAmount), total }];
      // With three items, a total of 40 on each row would add up to 120 in the column; so only the
      // first row has it.
      return itemsWithIgv(receipt).map((item, index) => ({
        ...{ ...document, ...itemCells(item) },
        ...(index === 0 && { total }),
      }));
    });
}

/** As paid, so that they add up to the total of their document. */
function itemsWithIgv({
  items,
  totalAmount,
  pricesWithoutIgv,
}: PurchaseReceipt): readonly PurchaseReceiptItem[] {
  // These prices already include the IGV, so the items stay as they are.
  if (!pricesWithoutIgv) return items;
  // Shares out the paid total in proportion to the subtotals. Adding the tax to each line and
  // rounding it could leave the sum a cent away from the document.
  const subtotals = allocateCents(
    toCentsOrZero(totalAmount),
    items.map(({ subtotal }) => subtotal),
  );
  // The unit price is taxed by itself, so quantity times price may differ slightly from the
  // shared-out subtotal.
  return items.map((item, index) => ({
    ...item,
    unitPrice: withIgv(item.unitPrice),
    subtotal: centsToSoles(subtotals[index] ?? 0),
  }));
}

function itemCells(item: PurchaseReceiptItem): SheetRow {
  const { productId, rawMaterialId, itemType, quantity, unitPrice, subtotal } = item;
  // An item that isn't marked RAW_MATERIAL still counts as one when it has a rawMaterialId and no
  // productId; with both ids it is a product.
  const isMaterial = itemType === "RAW_MATERIAL" || (rawMaterialId && !productId);
  return {
    tipo: isMaterial ? "Insumo" : "Producto",
    item: item.productName || item.rawMaterialName,
    cantidad: finiteOrZero(quantity),
    unidad: item.unitOfMeasure || item.enteredUnit,
    costo: roundCost(unitPrice),
    subtotal: roundSoles(subtotal),
  };
}

/**
 * A name of nothing but spaces is trimmed to empty text, so || replaces it where ?? would let it
 * through.
 */
const supplierOf = ({ supplierName }: PurchaseReceipt): string =>
  supplierName?.trim() || "Sin proveedor";

/**
 * Goes through invoiceOf, so an invoice added later counts instead of the receipt's first total.
 */
const totalCents = (receipt: PurchaseReceipt): Cents => toCentsOrZero(invoiceOf(receipt).total);

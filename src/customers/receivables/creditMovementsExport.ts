/*
 * Merges the credit sales and the standing payments of one store and period into a single list of
 * movements, and defines the Excel report made from it. creditMovementsRows builds the rows; the
 * definition then turns them into sheet cells, a summary and two charts. Amounts stay in cents
 * from the rows through every sum and become soles only where a cell or a chart value is filled
 * in.
 */
import { inTimeOrder } from "#core/calendar";
import {
  type Cents,
  centsToSoles,
  subtractCents,
  sumCents,
  toCentsOrZero,
} from "#core/db/money/cents";
import type { CustomerPayment } from "#core/db/records/customer";
import type { CustomerId, IsoTime, TenantId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { categoryMoneyChart, topCategories } from "#documents/excelExport/exportChartRules";
import type { ExportDefinition } from "#documents/excelExport/exportDefinitionRules";
import { type ExportRange, isInRange } from "#documents/excelExport/exportPeriodRules";
import { formatDocumentNumber } from "#einvoice/documentSeriesRules";
import { saleCreditAmount } from "../ledger/ledgerRules";
import { standingPayments } from "../moneyBack/moneyBackRules";

/** A sale on credit that stands, or a payment. What was given back is a payment below zero. */
interface MovementRow {
  /**
   * Decides which money column the amount lands in. Rows of CREDIT carry document; those of
   * PAYMENT carry method and notes.
   */
  readonly kind: "CREDIT" | "PAYMENT";
  readonly time: IsoTime;
  readonly customer: string;
  /**
   * Above zero for CREDIT, since creditMovementsRows drops the other sales; a PAYMENT keeps its
   * sign.
   */
  readonly amount: Cents;
  readonly cashier: string;
  /** Of the sale. */
  readonly document?: string;
  /** Of the payment. */
  readonly method?: string;
  readonly notes?: string | undefined;
}

/**
 * The Record type asks for a label for each payment method, so a new method doesn't compile until
 * it has one here.
 */
const methodLabels: Readonly<Record<CustomerPayment["paymentMethod"], string>> = {
  CASH: "Efectivo",
  YAPE: "Yape",
  CARD: "Tarjeta",
};

/** Those of a store and a period, the oldest first. */
export function creditMovementsRows(
  sales: readonly Sale[],
  payments: readonly CustomerPayment[],
  /** By customer: two may share one. */
  names: ReadonlyMap<CustomerId, string>,
  storeId: TenantId,
  range: ExportRange,
): MovementRow[] {
  const credits = sales.flatMap((sale): MovementRow[] => {
    // A sale of another store counts as 0, so the one check below drops it together with sales
    // that have no credit.
    const amount = sale.tenantId === storeId ? toCentsOrZero(saleCreditAmount(sale)) : 0;
    if (amount <= 0 || !isInRange(sale.createdAt, range)) return [];
    // The name in names wins over the one kept on the sale. The || also sends a blank business
    // name on to "Cliente", which ?? would not.
    return [
      {
        kind: "CREDIT",
        time: sale.createdAt,
        customer: names.get(sale.customerId ?? "") ?? (sale.customerBusinessName || "Cliente"),
        amount,
        cashier: sale.cashierName,
        document: formatDocumentNumber(sale.series, sale.correlative),
      },
    ];
  });
  // standingPayments gets the full list before store and period narrow it, so its result doesn't
  // depend on the chosen range.
  const paid = standingPayments(payments)
    .filter(({ tenantId, createdAt }) => tenantId === storeId && isInRange(createdAt, range))
    .map(
      (payment): MovementRow => ({
        kind: "PAYMENT",
        time: payment.createdAt,
        customer: names.get(payment.customerId) ?? payment.customerName,
        amount: toCentsOrZero(payment.amount),
        cashier: payment.cashierName,
        method: methodLabels[payment.paymentMethod],
        notes: payment.notes,
      }),
    );
  // The spread makes a new array, so sorting leaves the inputs alone. Credits go first: at equal
  // times the stable sort keeps a sale ahead of a payment.
  return [...credits, ...paid].sort((a, b) => inTimeOrder(a.time, b.time));
}

/**
 * Used for both the chart's label and its cut, so the two agree.
 */
const mostShown = 15;

export const creditMovementsExport: ExportDefinition<MovementRow> = {
  report: "Fiados y abonos",
  filePrefix: "fiados_movimientos",
  columns: [
    { key: "fecha", header: "Fecha", kind: "datetime" },
    { key: "cliente", header: "Cliente", kind: "text", width: 30 },
    { key: "tipo", header: "Movimiento", kind: "text" },
    { key: "comprobante", header: "Comprobante", kind: "text" },
    { key: "fiado", header: "Fiado", kind: "money" },
    { key: "abono", header: "Abono", kind: "money" },
    { key: "medio", header: "Medio del abono", kind: "text" },
    { key: "cajero", header: "Cajero", kind: "text" },
    { key: "notas", header: "Notas", kind: "text", width: 30 },
  ],
  dateOf: ({ time }) => time,
  // A row fills either fiado or abono and leaves the other null. A payment of -500 cents gives
  // "Devolución" with -5 under abono.
  toRows: (rows) =>
    rows.map((row) => ({
      fecha: row.time,
      cliente: row.customer,
      tipo: isCredit(row) ? "Fiado" : row.amount < 0 ? "Devolución" : "Abono",
      comprobante: row.document,
      fiado: isCredit(row) ? centsToSoles(row.amount) : null,
      abono: isPayment(row) ? centsToSoles(row.amount) : null,
      medio: row.method,
      cajero: row.cashier,
      notas: row.notes,
    })),
  summary: {
    columns: [
      { key: "mes", header: "Mes", kind: "text" },
      { key: "fiado", header: "Fiado entregado", kind: "money" },
      { key: "abonado", header: "Abonado", kind: "money" },
      { key: "neto", header: "Deuda nueva neta", kind: "formula", formula: "{fiado}-{abonado}" },
    ],
    // Payments below zero reduce what was paid: credit of 10000 cents with payments of 3000 and
    // -1000 gives 100, 20 and a neto of 80. That value has to match the formula of the neto
    // column.
    row({ name }, rows) {
      const credit = sumCents(rows.filter(isCredit).map(amountOf));
      const paid = sumCents(rows.filter(isPayment).map(amountOf));
      return {
        mes: name,
        fiado: centsToSoles(credit),
        abonado: centsToSoles(paid),
        neto: centsToSoles(subtractCents(credit, paid)),
      };
    },
  },
  charts: [
    {
      id: "abonos_por_medio",
      label: "Abonos por medio",
      kinds: ["pie", "doughnut", "bar"],
      build: (rows, kind) =>
        categoryMoneyChart(
          rows.filter(isPayment),
          kind,
          { title: "Abonos por medio", categoryHeader: "Medio", seriesName: "Abonado" },
          ({ method = "" }) => method,
          amountOf,
        ),
    },
    {
      id: "fiado_por_cliente",
      label: `Los ${mostShown} clientes con más fiado`,
      kinds: ["bar"],
      // The cut comes after categoryMoneyChart has sorted by sum; it keeps whatever comes first.
      build: (rows, kind) =>
        topCategories(
          categoryMoneyChart(
            rows.filter(isCredit),
            kind,
            { title: "Fiado por cliente", categoryHeader: "Cliente", seriesName: "Fiado" },
            ({ customer }) => customer,
            amountOf,
          ),
          mostShown,
        ),
    },
  ],
};

/**
 * These helpers stand below the definition that uses them. That works because it reaches them only
 * inside functions, which run once the module has loaded.
 */
const isCredit = ({ kind }: MovementRow): boolean => kind === "CREDIT";
const isPayment = ({ kind }: MovementRow): boolean => kind === "PAYMENT";
const amountOf = ({ amount }: MovementRow): Cents => amount;

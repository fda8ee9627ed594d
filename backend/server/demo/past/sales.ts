import { toCents } from "#core/db/money/cents";
import { sumSoles } from "#core/db/money/soles";
import type { Customer } from "#core/db/records/customer";
import type { IsoTime } from "#core/db/records/ids";
import type { DocumentType, Sale } from "#core/db/records/sale";
import type { Tenant } from "#core/db/records/tenant";
import { customerDocumentTypeCode } from "#einvoice/customerDocumentRules";
import { todayIgvRate } from "#einvoice/igvScheduleRules";
import { buildInvoicePayload } from "#einvoice/payloadRules";
import { buildQrText, bytesToBase64 } from "#einvoice/ubl/xmlSignature";
import type { CartLine } from "#pos/sales/cartRules";
import { buildSaleItems, buildSaleRecord, type SaleRecordInput } from "#pos/sales/posSaleBuilder";
import { withUnitCost } from "#stock/saleStock";
import { payTicket } from "./payments";
import type { SeededRandom } from "./seededRandom";
import { customersOfTurn } from "./shopHours";
import { limaMoment, type WorkingShift } from "./storePast";
import { fillTicket } from "./tickets";

/** Whoever opens the demo looks at today first. */
const moreToday = 3;

/** The sales of a shift. Its last three quarters of an hour are left for what follows them. */
export function sell(working: WorkingShift): void {
  const { day, today, opens, closes, past, randomFor } = working;
  const random = randomFor("sales");
  const customers = customersOfTurn(day, past.store, random) + (day === today ? moreToday : 0);
  const moments = Array.from({ length: customers }, () =>
    limaMoment(day, random.whole(opens + 10, closes - 45), random.whole(0, 59)),
  );
  for (const moment of moments.sort()) {
    const sale = sellTo(working, moment, random);
    if (sale) past.putSale(sale);
  }
}

/** Today somebody bought something right before the close, which is some minutes ago. */
export function sellLast(working: WorkingShift): void {
  const { day, today, closes, past, randomFor } = working;
  if (day !== today) return;
  const sale = sellTo(working, limaMoment(day, closes - 2), randomFor("last sale"));
  if (sale) past.putSale(sale);
}

export function sellTo(
  working: WorkingShift,
  now: IsoTime,
  random: SeededRandom,
): Sale | undefined {
  const { past } = working;
  const customer = random.chance(0.2) ? random.pick(past.store.customers) : undefined;
  const lines = fillTicket(past, customer?.customerType === "WHOLESALE", random);
  return lines.length > 0 ? chargeTicket(working, now, random, lines, customer) : undefined; // sold out
}

export function chargeTicket(
  working: WorkingShift,
  now: IsoTime,
  random: SeededRandom,
  lines: readonly CartLine[],
  customer?: Customer,
): Sale {
  const { tenant } = working.past.store;
  const documentType = documentFor(customer, random);
  const paid = payTicket(sumSoles(lines.map(({ subtotal }) => subtotal)), tenant, random);
  return recordSale(working, random, { customer, lines, documentType, now, paid });
}

interface Ticket {
  readonly customer: Customer | undefined;
  readonly lines: readonly CartLine[];
  readonly documentType: DocumentType;
  readonly now: IsoTime;
  readonly paid: Pick<SaleRecordInput, "method" | "payments" | "change" | "currencyDetails">;
}

/** The sale as the till would have stored it. */
export function recordSale(
  { past, shift }: WorkingShift,
  random: SeededRandom,
  { customer, lines, documentType, now, paid }: Ticket,
): Sale {
  const { tenant } = past.store;
  const customerDoc = customer?.documentNumber;
  const saleId = random.uuid();
  const items = buildSaleItems(saleId, lines).map((item) =>
    withUnitCost({ ...item, id: random.uuid() }, past.products.get(item.productId), past.products),
  );
  const sale = buildSaleRecord(
    {
      ...paid,
      ...past.nextNumber(documentType, shift.terminalId),
      saleId,
      targetTenantId: tenant.id,
      shiftId: shift.id,
      cashierId: shift.cashierId,
      cashierName: shift.cashierName,
      customerId: customer?.id,
      customerDoc,
      customerDocType: customerDocumentTypeCode(documentType, customerDoc),
      customerName: customer?.name,
      documentType,
      igvRate: todayIgvRate(tenant.igvSchedule, now),
      now,
    },
    items,
  );
  return { ...sale, isOfflineSynced: true };
}

/** The bakery sent real documents, and all were accepted. */
export async function issueDocument(sale: Sale, { taxId: ruc = "" }: Tenant): Promise<Sale> {
  if (sale.documentType === "NOTA_VENTA") return sale;
  const text = new TextEncoder().encode(`${ruc} ${sale.series} ${sale.correlative}`);
  const digest = bytesToBase64(await crypto.subtle.digest("SHA-1", text));
  const totals = { igv: toCents(sale.taxAmount), total: toCents(sale.totalAmount) };
  const payload = buildInvoicePayload(sale, sale.items);
  return {
    ...sale,
    isSimulation: false,
    sunatStatus: "ACEPTADO",
    sunatHash: digest,
    sunatQrData: buildQrText(payload, { ruc }, { totals }, digest),
    sunatCdrResponseCode: "0",
    sunatCdrDescription: `El comprobante ${sale.series}-${sale.correlative} ha sido aceptado`,
    sunatSentAt: sale.createdAt,
  };
}

function documentFor(customer: Customer | undefined, random: SeededRandom): DocumentType {
  if (customer) return customer.customerType === "WHOLESALE" ? "FACTURA" : "BOLETA";
  return random.chance(0.25) ? "NOTA_VENTA" : "BOLETA";
}

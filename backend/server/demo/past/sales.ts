import { sumSoles } from "#core/db/money/soles";
import type { Customer } from "#core/db/records/customer";
import type { IsoTime } from "#core/db/records/ids";
import type { DocumentType, Sale } from "#core/db/records/sale";
import type { Tenant } from "#core/db/records/tenant";
import { customerDocumentTypeCode } from "#einvoice/customerDocumentRules";
import { simulateAcceptance } from "#einvoice/demo/demoIssue";
import { todayIgvRate } from "#einvoice/igvScheduleRules";
import type { CartLine } from "#pos/sales/cartRules";
import { buildSaleItems, buildSaleRecord } from "#pos/sales/posSaleBuilder";
import { payTicket } from "./payments";
import type { SeededRandom } from "./seededRandom";
import { customersOfTurn } from "./shopHours";
import { limaMoment, type WorkingShift } from "./storePast";
import { fillTicket } from "./tickets";

/** The sales of a shift. Its last three quarters of an hour are left for what follows them. */
export function sell(working: WorkingShift): void {
  const { day, opens, closes, past, randomFor } = working;
  const random = randomFor("sales");
  const moments = Array.from({ length: customersOfTurn(day, past.store, random) }, () =>
    limaMoment(day, random.whole(opens + 10, closes - 45), random.whole(0, 59)),
  );
  for (const moment of moments.sort()) {
    const sale = sellTo(working, moment, random);
    if (sale) past.putSale(sale);
  }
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
  { past, shift }: WorkingShift,
  now: IsoTime,
  random: SeededRandom,
  lines: readonly CartLine[],
  customer?: Customer,
): Sale {
  const { tenant } = past.store;
  const documentType = documentFor(customer, random);
  const customerDoc = customer?.documentNumber;
  const saleId = random.uuid();
  const items = buildSaleItems(saleId, lines).map((item) => ({ ...item, id: random.uuid() }));
  const sale = buildSaleRecord(
    {
      ...payTicket(sumSoles(lines.map(({ subtotal }) => subtotal)), tenant, random),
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

/** Without the texts of the document: they weigh more than all the rest, and are made when somebody wants them. */
export async function issueDocument(sale: Sale, issuer: Tenant): Promise<Sale> {
  if (sale.documentType === "NOTA_VENTA") return sale;
  return { ...sale, ...(await simulateAcceptance(sale, issuer)), sunatSentAt: sale.createdAt };
}

function documentFor(customer: Customer | undefined, random: SeededRandom): DocumentType {
  if (customer) return customer.customerType === "WHOLESALE" ? "FACTURA" : "BOLETA";
  return random.chance(0.25) ? "NOTA_VENTA" : "BOLETA";
}

import type { Soles } from "#core/db/money/cents";
import { divideSoles, sumSoles } from "#core/db/money/soles";
import type { PaymentMethod, Sale } from "#core/db/records/sale";
import { salePaymentLines } from "../paymentSplitRules";

export interface SalesKpis {
  readonly totalAmount: Soles;
  readonly totalCount: number;
  readonly averageTicket: Soles;
  readonly cashTotal: Soles;
  readonly yapeTotal: Soles;
  readonly cardTotal: Soles;
  readonly boletasCount: number;
  readonly facturasCount: number;
  readonly cancelledCount: number;
}

/** Only the count of cancelled sales looks at cancelled sales. */
export function computeSalesKpis(sales: readonly Sale[]): SalesKpis {
  const valid = sales.filter((sale) => sale.status === "COMPLETED");
  const totalAmount = sumSoles(valid.map((sale) => sale.totalAmount));
  const payments = valid.flatMap(salePaymentLines);
  const paidBy = (method: PaymentMethod) =>
    sumSoles(payments.filter((line) => line.method === method).map(({ amount }) => amount));
  const countOf = (documentType: Sale["documentType"]) =>
    valid.filter((sale) => sale.documentType === documentType).length;
  return {
    totalAmount,
    totalCount: valid.length,
    averageTicket: valid.length === 0 ? 0 : divideSoles(totalAmount, valid.length),
    cashTotal: paidBy("CASH"),
    yapeTotal: paidBy("YAPE"),
    cardTotal: paidBy("CARD"),
    boletasCount: countOf("BOLETA"),
    facturasCount: countOf("FACTURA"),
    cancelledCount: sales.filter((sale) => sale.status === "CANCELLED").length,
  };
}

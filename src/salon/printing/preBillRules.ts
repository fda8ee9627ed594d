/*
 * Lays out the pre-bill as a list of print blocks: heading, date and waiter, two rows for each
 * order line, then the tax breakdown and a notice that it is no receipt. It does no sums of its
 * own. Amounts come ready from the order totals and are only formatted here, so paper and account
 * can't differ.
 */
import { formatCents, formatMoney } from "#core/db/money/cents";
import { trimDecimalZeros } from "#core/db/money/exactDecimal";
import type { ProductId } from "#core/db/records/ids";
import type { OrderLine } from "#core/db/records/salon";
import type { PrintBlock } from "#documents/tickets/printBlockRules";
import type { OrderTotals } from "../account/orderTotalsRules";
import { orderedProductName, orderLineName } from "../orders/orderCartRules";

export interface PreBill {
  /**
   * When empty, MI NEGOCIO is printed instead.
   */
  readonly businessName: string;
  readonly accountLabel: string;
  /**
   * Without a name the whole row is left out.
   */
  readonly waiterName?: string | undefined;
  /** 05/03/2025, 14:07 */
  readonly printedAt: string;
  /**
   * A percentage as decimal text: "10.50" is printed as 10.5%.
   */
  readonly igvRate: string;
  /** What is owed. */
  readonly lines: readonly OrderLine[];
  /**
   * Has to be worked out from the same lines, as amounts are looked up by line id.
   */
  readonly totals: OrderTotals;
  readonly productNames: ReadonlyMap<ProductId, string>;
}

/** What the guests see before they pay. */
export function preBillBlocks(bill: PreBill): PrintBlock[] {
  const { lines, productNames, waiterName } = bill;
  const { totals, lines: lineTotals } = bill.totals;
  return [
    { kind: "text", text: bill.businessName || "MI NEGOCIO", align: "center", bold: true },
    { kind: "separator" },
    { kind: "text", text: "PRECUENTA", align: "center", bold: true, size: 2 },
    { kind: "text", text: bill.accountLabel, align: "center", bold: true },
    { kind: "separator" },
    { kind: "columns", left: "Fecha:", right: bill.printedAt },
    ...(waiterName ? [{ kind: "columns", left: "Mesero:", right: waiterName } as const] : []),
    { kind: "separator" },
    ...lines.flatMap((line): PrintBlock[] => {
      // The unit price already includes the modifiers. A line that the totals don't know would be
      // printed with zeros.
      const { unitPrice = 0, total = 0 } = lineTotals.get(line.id) ?? {};
      const name = orderLineName(orderedProductName(line, productNames), line);
      return [
        { kind: "text", text: name.toUpperCase() },
        {
          kind: "columns",
          left: `  ${line.quantity} x ${formatCents(unitPrice)}`,
          right: formatCents(total),
        },
      ];
    }),
    { kind: "separator" },
    { kind: "columns", left: "OP. GRAVADA:", right: formatMoney(totals.operGravadas) },
    {
      kind: "columns",
      left: `I.G.V. (${trimDecimalZeros(bill.igvRate)}%):`,
      right: formatMoney(totals.igv),
    },
    { kind: "columns", left: "TOTAL:", right: formatMoney(totals.total), bold: true },
    { kind: "separator" },
    {
      kind: "text",
      text: "DOCUMENTO NO VÁLIDO COMO COMPROBANTE DE PAGO",
      align: "center",
      bold: true,
    },
  ];
}

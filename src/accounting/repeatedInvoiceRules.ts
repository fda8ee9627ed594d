import { inTimeOrder } from "#core/calendar";
import type { Soles } from "#core/db/money/cents";
import { roundTo } from "#core/db/money/numbers";
import { moneyText, sumSoles } from "#core/db/money/soles";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import { groupBy } from "#core/groupByRules";
import { paidPrice } from "#purchasing/purchaseTaxRules";
import { invoiceOf } from "#purchasing/supplierInvoiceRules";
import { invoiceNumberParts } from "./registerLineRules";

/** A factura that came in several times with the same goods: two people received it, or it came in equal parts. */
export interface RepeatedInvoice {
  readonly number: string;
  readonly times: number;
  /** What the month has of it, besides the first time. */
  readonly excess: Soles;
}

/** Of those that a month declares. The first time may have been in an earlier one. */
export function repeatedInvoices(
  declared: readonly PurchaseReceipt[],
  receipts: readonly PurchaseReceipt[],
): RepeatedInvoice[] {
  const ofMonth = new Set(declared);
  const documents = new Set(declared.map(documentKey));
  const counted = receipts.filter(
    (receipt) => documents.has(documentKey(receipt)) && invoiceOf(receipt).total > 0,
  );
  return [...groupBy(counted, contentKey).values()].flatMap((same) => {
    const [first, ...others] = same.toSorted((a, b) =>
      inTimeOrder(invoiceOf(a).enteredAt, invoiceOf(b).enteredAt),
    );
    const again = others.filter((receipt) => ofMonth.has(receipt));
    if (!first || again.length === 0) return [];
    const excess = sumSoles(again.map((receipt) => invoiceOf(receipt).total));
    return { number: invoiceOf(first).number, times: same.length, excess };
  });
}

/** The same for the receipts that one line of the register adds up. */
function documentKey(receipt: PurchaseReceipt): string {
  const { ruc, number } = invoiceOf(receipt);
  const { series, correlative } = invoiceNumberParts(number);
  return [ruc?.trim(), series, correlative].join(" ");
}

/** The same for the same document with the same products, quantities and prices. */
function contentKey(receipt: PurchaseReceipt): string {
  const goods = receipt.items.map(({ productId, rawMaterialId, quantity, unitPrice }) => {
    const price = roundTo(paidPrice(unitPrice, receipt.pricesWithoutIgv), 2);
    return [productId ?? rawMaterialId, quantity, price].join(" ");
  });
  return [documentKey(receipt), ...goods.sort()].join("\n");
}

export const repeatedInvoiceText = ({ number, times, excess }: RepeatedInvoice): string =>
  `${number} entró ${times === 2 ? "dos" : times} veces con lo mismo. Si llegó una sola vez, resta ${moneyText(excess)} aquí y corrige el stock con un conteo.`;

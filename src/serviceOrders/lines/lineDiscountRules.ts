import { type Cents, centsToSoles, type Soles, toCentsOrZero } from "#core/db/money/cents";
import type { ServiceLineId, ServiceOrderLine } from "#core/db/records/serviceOrder";
import type { CartLine } from "#pos/sales/cartRules";
import { unlistedProduct } from "../charge/serviceCartRules";
import { discountableLines, discountBreaksApproval, lineNetCents } from "./serviceLineRules";

/** The lines that can still be discounted, as the discount dialog of the counter shows them. */
export const serviceDiscountItems = (lines: readonly ServiceOrderLine[]): CartLine[] =>
  discountableLines(lines).map((line) => ({
    product: { ...unlistedProduct(line), id: `${line.id}` },
    quantity: line.quantity,
    subtotal: centsToSoles(lineNetCents(line)),
    ...(line.discountCents && { discount: centsToSoles(line.discountCents) }),
  }));

export const discountCentsByLine = (
  discounts: ReadonlyMap<string, Soles>,
): ReadonlyMap<ServiceLineId, Cents> =>
  new Map([...discounts].map(([lineId, soles]) => [lineId, toCentsOrZero(soles)]));

/** The lines whose discount is another one now. */
export const changedDiscounts = (
  lines: readonly ServiceOrderLine[],
  discounts: ReadonlyMap<ServiceLineId, Cents>,
): ServiceOrderLine[] =>
  lines.filter(({ id, discountCents = 0 }) => {
    const wanted = discounts.get(id);
    return wanted !== undefined && wanted !== discountCents;
  });

/** Does one of them take something off that the customer has said yes to? */
export const discountsBreakApproval = (
  lines: readonly ServiceOrderLine[],
  discounts: ReadonlyMap<ServiceLineId, Cents>,
): boolean =>
  changedDiscounts(lines, discounts).some((line) =>
    discountBreaksApproval(line, discounts.get(line.id) ?? 0),
  );

/*
 * Makes the work entries that a demo repair is told with: labour, parts bought elsewhere, and
 * services or parts looked up by name in a product list. Prices stay in soles here, and tellRepair
 * turns them into cents.
 */
import type { Soles } from "#core/db/money/cents";
import type { Product } from "#core/db/records/product";
import type { PartPaidWith } from "#core/db/records/serviceOrder";
import type { RepairWork } from "./tellRepair";

export function findNamed<Item extends { readonly name: string }>(
  items: readonly Item[],
  name: string,
): Item {
  // The first match wins, so a second item of the same name would never be found.
  const item = items.find((one) => one.name === name);
  if (!item) throw new Error(`The demo workshop has no ${name}.`);
  return item;
}

export const labour = (description: string, price: Soles): RepairWork => ({
  kind: "LABOR",
  description,
  price,
});

/** From the shop down the street. */
export const outsidePart = (
  description: string,
  price: Soles,
  cost: Soles,
  paidWith: PartPaidWith,
): RepairWork => ({ kind: "OUTSIDE_PART", description, price, cost, paidWith });

/** What the workshop's own lists offer, by its name. */
export const workFrom = (products: readonly Product[]) => ({
  service(name: string): RepairWork {
    const product = findNamed(products, name);
    // The kind comes from labour, so a listed service is a LABOR line as well, only with its
    // product attached.
    return { ...labour(name, product.price), product };
  },
  part(name: string): RepairWork {
    const product = findNamed(products, name);
    const { price, costPrice: cost } = product;
    return { kind: "PART", description: name, price, cost, product };
  },
});

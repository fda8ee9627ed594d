import { subtractRounded } from "#core/db/money/numbers";
import { linesOfCombo } from "#stock/saleStock";
import { chargeTicket } from "./sales";
import { limaMoment, type WorkingShift } from "./storePast";

/** Now and then the last customer of a shift takes a pack, whose products come off the shelf then. */
export function sellPack(working: WorkingShift): void {
  const { past, day, closes, randomFor } = working;
  const random = randomFor("packs");
  const pack = past.store.packs.find(({ combo }) => combo?.type === "VIRTUAL");
  if (!pack?.combo || !random.chance(0.25)) return;

  const { components } = pack.combo;
  if (components.some(({ productId, quantity }) => (past.shelf.get(productId) ?? 0) < quantity)) {
    return;
  }
  for (const { productId, quantity } of components) {
    past.shelf.set(productId, subtractRounded(past.shelf.get(productId) ?? 0, quantity, 3));
  }
  const line = { product: pack, quantity: 1, subtotal: pack.price };
  const sale = chargeTicket(working, limaMoment(day, closes - 42), random, [line]);
  const { combo } = pack;
  const items = sale.items.flatMap((item) =>
    linesOfCombo(item, combo, past.products).map((one) =>
      one.comboParentId ? { ...one, id: random.uuid() } : one,
    ),
  );
  past.putSale({ ...sale, items });
}

import { divideRounded, multiplyRounded, subtractRounded } from "#core/db/money/numbers";
import type { PurchaseOrder, PurchaseOrderLine } from "#core/db/records/purchase";

type Quantities = Pick<PurchaseOrderLine, "quantity" | "receivedQuantity" | "packSize">;

/** Base units in a pack of the line. */
export const linePackSize = ({ packSize }: Pick<Quantities, "packSize">): number =>
  packSize > 1 ? packSize : 1;

export const linePackCount = (line: Pick<Quantities, "quantity" | "packSize">): number =>
  divideRounded(line.quantity, linePackSize(line), 3);

/** Base units that haven't arrived yet. */
export const remainingToReceive = (
  line: Pick<Quantities, "quantity" | "receivedQuantity">,
): number => Math.max(0, subtractRounded(line.quantity, line.receivedQuantity ?? 0, 3));

export const remainingPacks = (line: Quantities): number =>
  divideRounded(remainingToReceive(line), linePackSize(line), 3);

/** Base units of the packs that came. Packs may only come near them: 3.333 x 3 are the 10 that were missing, or 10 others. */
export function unitsOfPacks(line: Quantities, packs: number): number {
  if (packs === remainingPacks(line)) return remainingToReceive(line);
  const packSize = linePackSize(line);
  const units = multiplyRounded(packs, packSize, 3);
  const whole = Math.round(units);
  return divideRounded(whole, packSize, 3) === packs ? whole : units;
}

export const hasRemainingToReceive = ({ lines }: Pick<PurchaseOrder, "lines">): boolean =>
  lines.some((line) => remainingToReceive(line) > 0);

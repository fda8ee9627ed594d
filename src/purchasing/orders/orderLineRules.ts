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

/** Base units of the packs that came. All that was missing is all of it, also where packs only come near it: 3.333 x 3. */
export const unitsOfPacks = (line: Quantities, packs: number): number =>
  packs === remainingPacks(line)
    ? remainingToReceive(line)
    : multiplyRounded(packs, linePackSize(line), 3);

export const hasRemainingToReceive = ({ lines }: Pick<PurchaseOrder, "lines">): boolean =>
  lines.some((line) => remainingToReceive(line) > 0);

import { divideRounded, subtractRounded } from "#core/db/money/numbers";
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

export const hasRemainingToReceive = ({ lines }: Pick<PurchaseOrder, "lines">): boolean =>
  lines.some((line) => remainingToReceive(line) > 0);

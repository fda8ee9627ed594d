import { type Cents, divideCents, multiplyCents } from "#core/db/money/cents";
import type { ServiceOrderLine } from "#core/db/records/serviceOrder";

type Costed = Pick<ServiceOrderLine, "unitCostCents" | "quantity">;

export const lineCostCents = ({ unitCostCents, quantity }: Costed): Cents =>
  multiplyCents(unitCostCents, quantity);

type Purchased = Costed & Pick<ServiceOrderLine, "partPurchase">;

/** What the part cost in the end. */
export const partPurchaseCostCents = (line: Purchased): Cents =>
  line.partPurchase?.amountCents ?? lineCostCents(line);

export const lineUnitCostCents = ({ unitCostCents, quantity, partPurchase }: Purchased): Cents =>
  partPurchase?.amountCents === undefined
    ? unitCostCents
    : divideCents(partPurchase.amountCents, quantity);

import type { Soles } from "#core/db/money/cents";
import { multiplyRounded } from "#core/db/money/numbers";

/** What so many units cost at the price of one; nothing unless both are known. */
export const packagingSalePrice = (unitPrice: Soles, units: number): Soles | undefined =>
  Number.isFinite(unitPrice) && Number.isFinite(units) && unitPrice > 0 && units > 0
    ? multiplyRounded(unitPrice, units, 2)
    : undefined;

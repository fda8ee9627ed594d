import { useState } from "react";
import { useMinuteClock } from "#app/widgets/useMinuteClock";
import type { CashShift } from "#core/db/records/cashShift";
import type { Sale } from "#core/db/records/sale";
import { saleBeforeStart } from "./lastSaleRules";

/** The sale to name on an empty ticket after a start, until the next one begins. */
export function useSaleBeforeStart(
  sales: readonly Sale[],
  currentShift: CashShift | null,
  hasLines: boolean,
): Sale | null {
  const now = useMinuteClock();
  const [startedAt] = useState(() => Date.now() - performance.now());
  const [hasBegun, setHasBegun] = useState(false);
  if (hasLines && !hasBegun) setHasBegun(true);
  return hasBegun ? null : saleBeforeStart(sales, currentShift?.id, startedAt, now.getTime());
}

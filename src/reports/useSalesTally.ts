import { useEffect, useState } from "react";
import type { Sale } from "#core/db/records/sale";
import { inTurns } from "#core/inTurns";
import { emptyTally, type SalesTally, tallySales } from "./salesTallyRules";

/**
 * What the sales come to, however many. Null until it is known; when a sale is added to the same choice, what was known
 * stays until the new sum is there.
 */
export function useSalesTally(sales: readonly Sale[], choice: string): SalesTally | null {
  const [known, setKnown] = useState<{ choice: string; tally: SalesTally } | null>(null);

  useEffect(() => {
    let isWanted = true;
    const work = tallySales(sales);
    void inTurns(work).then((tally) => {
      if (isWanted) setKnown({ choice, tally });
    });
    return () => {
      isWanted = false;
      work.return(emptyTally); // nobody waits for the rest
    };
  }, [sales, choice]);

  return known?.choice === choice ? known.tally : null;
}

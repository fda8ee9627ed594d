import { addCents, formatMoney, multiplyCents, percentOfCents } from "#core/db/money/cents";
import { splitIgv } from "#core/db/money/igv";
import type { Bench } from "./page";
import { timeOf } from "./timing";

/** The quickest measurement of all: the tests run it, to see that measuring works. */
export const benches: readonly Bench[] = [
  {
    name: "100,000 money operations",
    run: () =>
      timeOf(() => {
        let total = 0;
        for (let line = 0; line < 20_000; line++) {
          const amount = multiplyCents(line, "1.5");
          total = addCents(total, splitIgv(amount, "18").igv, percentOfCents(amount, 10));
          formatMoney(total);
        }
      }),
  },
];

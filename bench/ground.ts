import Dexie from "dexie";
import { LocalDatabase } from "#core/db/localDatabase";
import { addCents, formatMoney, multiplyCents, percentOfCents } from "#core/db/money/cents";
import { splitIgv } from "#core/db/money/igv";
import { testSale } from "../testing/records";
import type { Bench } from "./page";
import { timeOf } from "./timing";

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
  {
    name: "Opening the local database with 50,000 sales in it",
    async run() {
      const name = "bench-ground";
      const filled = new LocalDatabase(name);
      const sales = Array.from({ length: 50_000 }, (_, index) =>
        testSale({ id: `sale-${index}`, correlative: index + 1 }),
      );
      await filled.sales.bulkPut(sales);
      filled.close();
      const figure = await timeOf(async () => {
        const db = new LocalDatabase(name);
        await db.open();
        db.close();
      });
      await Dexie.delete(name);
      return figure;
    },
  },
];

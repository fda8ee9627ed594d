/*
 * Times opening a database that already holds many sales, apart from any screen.
 */
import Dexie from "dexie";
import { LocalDatabase } from "#core/db/localDatabase";
import { testSale } from "../testing/records";
import type { Bench } from "./page";
import { timeOf } from "./timing";

export const benches: readonly Bench[] = [
  {
    name: "Opening the local database with 50,000 sales in it",
    async run() {
      const name = "bench-ground";
      const filled = new LocalDatabase(name);
      const sales = Array.from({ length: 50_000 }, (_, index) =>
        testSale({ id: `sale-${index}`, correlative: index + 1 }),
      );
      await filled.sales.bulkPut(sales);
      // Closed so that the timed part starts without an open connection; each call then makes its
      // own and closes it again.
      filled.close();
      const figure = await timeOf(async () => {
        const db = new LocalDatabase(name);
        await db.open();
        db.close();
      });
      // Removes the 50,000 sales, which would otherwise stay on the disk.
      await Dexie.delete(name);
      return figure;
    },
  },
];

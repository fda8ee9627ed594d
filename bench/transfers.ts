import { LocalDatabase } from "#core/db/localDatabase";
import type { Product } from "#core/db/records/product";
import { TransferService } from "#stock/transfers/transferService";
import { testProduct, testTenant, testUser } from "../testing/records";
import type { Bench } from "./page";
import { besideBare, millisecondsOf } from "./timing";

export const benches: readonly Bench[] = [
  { name: "Sending 100 products to another store", run: compareWithBare },
];

const rounds = 40;
const lineCount = 100;

/** Next to a transaction that writes the same records and nothing else, in turns. */
async function compareWithBare(): Promise<string> {
  const db = new LocalDatabase("bench-transfers");
  await db.products.bulkAdd(
    Array.from({ length: 5_000 }, (_, index) =>
      testProduct({ id: `product-${index}`, currentStock: 1_000 }),
    ),
  );
  const transfers = new TransferService(db);
  const origin = testTenant();
  const destination = testTenant({ id: "branch", parentTenantId: origin.id });
  const lines = Array.from({ length: lineCount }, (_, index) => ({
    productId: `product-${index * 50}`,
    quantity: 2,
  }));
  const dispatch = { origin, destination, lines, notes: "", user: testUser() };

  const sent: number[] = [];
  const bare: number[] = [];
  for (let round = 0; round < rounds; round++) {
    sent.push(await millisecondsOf(() => transfers.dispatchTransfer(dispatch)));
    const [transfer] = await transfers.getTransfers(origin.id);
    const products = await db.products.bulkGet(lines.map(({ productId }) => productId));
    if (!transfer) throw new Error("The transfer wasn't stored.");
    const write = () =>
      db.transaction("rw", db.products, db.storeTransfers, async () => {
        const changed = products.map((product) => ({ ...product, currentStock: 900 }) as Product);
        await db.products.bulkPut(changed);
        await db.storeTransfers.add({ ...transfer, id: `bare-${round}` });
      });
    bare.push(await millisecondsOf(write));
  }
  await db.delete();
  return besideBare(sent, bare);
}

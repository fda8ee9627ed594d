import { openTill, type TestTill } from "../../backend/sync/pushingTill";
import { startTestBackend, type TestBackend } from "../../testing/backend/testBackend";
import { testSaleItem } from "../../testing/records";
import { timeOf } from "../timing";

/** Prints what the backend takes for a count and for a new till's first question, however much was sold before. */
export async function printLongPast(): Promise<void> {
  const backend = await startTestBackend();
  for (const sold of [30, 40_000]) {
    const [store = ""] = await backend.addBusiness();
    const till = await openTill(backend, store);
    await sellFor(backend, till, store, sold);
    const name = `after ${sold.toLocaleString("en")} sales of each`;
    console.log(
      `The backend takes a count of 5 products, ${name}: ${await timeOf(() => count(till), 9)}`,
    );
    const ask = () => till.run(itemsOfStore, store);
    console.log(`It tells how many items were sold, ${name}: ${await timeOf(ask, 9)}`);
  }
  await backend.stop();
}

const productIds = ["pan", "leche", "arroz", "azúcar", "aceite"];

const itemsOfStore = `(select count(*) from sync_records
  where tenant_id = $1 and entity = 'saleItems' and deleted_at is null)`;

/** One of each every ten minutes. */
async function sellFor({ database }: TestBackend, till: TestTill, store: string, sold: number) {
  await till.pushAll(productIds.map((id) => ({ entity: "products", id, data: { id } })));
  await database.query(
    `with sales as (
      select 'sold-' || n as id, now() - n * interval '10 minutes' as at from generate_series(1, $2::integer) as n
    ), moves as (
      insert into private.stock_moves (tenant_id, entity, id, op_id, clock, delta, moved_at)
      select $1, 'products', product, sales.id, at, -1, at from sales, unnest($3::text[]) as product
    )
    insert into sync_records (tenant_id, entity, id, data, updated_at)
    select $1, 'saleItems', sales.id || product, $4::jsonb || jsonb_build_object('saleId', sales.id), at
    from sales, unnest($3::text[]) as product`,
    [store, sold, `{${productIds.join()}}`, JSON.stringify(testSaleItem())],
  );
  await database.run("vacuum analyze"); // as the server does every hour
}

let counts = 0;

function count(till: TestTill) {
  const lastCount = { id: `count-${++counts}`, at: new Date().toISOString(), stock: 7 };
  const stock_deltas = { currentStock: 0, op_id: lastCount.id };
  return till.pushAll(
    productIds.map((id) => ({ entity: "products", id, data: { id, lastCount }, stock_deltas })),
  );
}

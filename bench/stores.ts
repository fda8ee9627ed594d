import { localDb } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import { testSale, testStoreId, testTenant } from "../testing/records";
import type { Bench } from "./page";
import { shown } from "./shown";
import { timeAndBlockOf } from "./timing";

/** What an owner waits for who wants to see how her stores do. */
export const benches: readonly Bench[] = [
  { name: "Three stores with 2,000 sales each", run: () => openStores(2_000) },
  { name: "Three stores with 50,000 sales each", run: () => openStores(50_000) },
];

const branches = ["branch", "north"];

async function openStores(salesEach: number): Promise<string> {
  const frame = document.createElement("iframe");
  frame.style.cssText = "width: 1366px; height: 768px";
  frame.src = `/testing/pages/enterWorkplace.html?rol=ADMIN&turno&ventas=${salesEach}`;
  document.body.append(frame);
  const tile = await shown(frame, 'main button[title^="Administrar Tiendas"]:enabled');
  await localDb.tenants.put(testTenant({ id: "north", parentTenantId: testStoreId }));
  for (const storeId of branches) await addSales(storeId, salesEach);

  await pause(salesEach / 5); // the home reads its own store's sales first

  const cards = await timeAndBlockOf(async () => {
    tile.click();
    await shown(frame, "article");
  });
  const sum = await timeAndBlockOf(async () => {
    while (frame.contentDocument?.body.textContent?.includes("Sumando...")) await pause(20);
  });
  frame.remove();
  return `cards ${cards}; sum of all time ${sum}`;
}

const addSales = (tenantId: TenantId, count: number) =>
  localDb.sales.bulkAdd(
    Array.from({ length: count }, (_, index) =>
      testSale({
        id: `${tenantId}-${index}`,
        tenantId,
        createdAt: new Date(Date.now() - index * 660_000).toISOString(),
      }),
    ),
  );

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

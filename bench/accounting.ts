/*
 * Times two waits of an accountant's month: the click that opens the module, and the click that
 * prepares the bundle. The bench page and its iframe share one origin, so sales written here
 * through localDb are what the frame reads. The frame is loaded once to set up the store, then
 * reloaded after the sales are in, so that it starts with them like any real device. Only the two
 * clicks and the waits for their results are timed.
 */
import { localDb } from "#core/db/localDatabase";
import type { Sale } from "#core/db/records/sale";
import { testSale, testSaleItem } from "../testing/records";
import type { Bench } from "./page";
import { shown } from "./shown";
import { timeAndBlockOf } from "./timing";

/** The owner declares a month of 2,000 sales. */
export const benches: readonly Bench[] = [2_000, 50_000].map((saleCount) => ({
  name: `A month of 2,000 sales for the accountant, in a store with ${saleCount.toLocaleString("en")}`,
  run: () => declareMonth(saleCount),
}));

async function declareMonth(saleCount: number): Promise<string> {
  const frame = document.createElement("iframe");
  frame.style.cssText = "width: 1366px; height: 768px";
  frame.src = "/testing/pages/enterWorkplace.html?rol=ADMIN&ventas=0&contador";
  document.body.append(frame);
  await shown(frame, tile);
  // Batches of 2,000 keep each write small. The last one for 50,000 starts at 48,000; a count that
  // is no multiple of 2,000 would be rounded up.
  for (let start = 0; start < saleCount; start += 2_000) {
    await localDb.sales.bulkPut(Array.from({ length: 2_000 }, (_, index) => saleOf(start + index)));
  }
  frame.contentWindow?.location.reload();
  // Without this wait the next line could find the tile of the page that is about to go away.
  await new Promise((resolve) => frame.addEventListener("load", resolve, { once: true }));
  const module = await shown(frame, tile);
  await new Promise((resolve) => setTimeout(resolve, 5_000)); // the frame reads its own lists meanwhile

  const month = await timeAndBlockOf(async () => {
    module.click();
    await shown(frame, '[aria-label="Ventas y compras del mes"]');
  });
  const tabs = frame.contentDocument?.querySelectorAll<HTMLElement>("main [aria-pressed]") ?? [];
  [...tabs].at(-1)?.click();
  const names = await shown(frame, "main section code");
  const bundle = await timeAndBlockOf(async () => {
    names.closest("section")?.querySelector("button")?.click();
    await shown(frame, 'p[role="status"]');
  });
  frame.remove();
  return `opened in ${month}; bundle ${bundle}`;
}

const tile = 'main button[title^="Contabilidad"]:enabled';
const second = 1000;

/** The first 2,000 are of today, the others were sold long before. */
function saleOf(index: number): Sale {
  const id = `sold-${index}`;
  // Sale 1,999 is about 33 minutes old, while sale 2,000 lies 5,120,000 seconds back, some 59
  // days, and so outside any current month.
  const isOfMonth = index < 2_000;
  return testSale({
    id,
    correlative: index + 1,
    createdAt: new Date(
      Date.now() - (isOfMonth ? index : 5_000_000 + index * 60) * second,
    ).toISOString(),
    isSimulation: false,
    sunatStatus: "ACEPTADO",
    totalAmount: 27,
    items: ["a", "b", "c"].map((item) => testSaleItem({ id: id + item, saleId: id })),
  });
}

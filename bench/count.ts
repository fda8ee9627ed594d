/*
 * Covers two waits around stock counts of 5,000 products. The first is a quantity typed into an
 * open count on the screen, where the entries are written to the shared local database and the
 * frame is reloaded to pick them up. The second calls the count service directly for the history
 * of 100 finished counts, with no frame involved.
 */
import { localDb } from "#core/db/localDatabase";
import { openCountPrefix } from "#core/db/openCount";
import type { PhysicalInventoryItem, PhysicalInventorySession } from "#core/db/records/stock";
import type { CountEntry } from "#stock/count/countRules";
import { CountService } from "#stock/count/countService";
import { testStoreId } from "../testing/records";
import type { Bench } from "./page";
import { shown } from "./shown";
import { timeAndBlockOf } from "./timing";

const size = 5_000;

/** What somebody waits for who counts a whole shop. */
export const benches: readonly Bench[] = [
  { name: "A quantity typed in a count of 5,000 products, all of them different", run: typeCount },
  { name: "The history of 100 full counts of 5,000 products", run: readHistory },
];

async function typeCount(): Promise<string> {
  const frame = document.createElement("iframe");
  frame.style.cssText = "width: 1366px; height: 768px";
  const settings = `rol=ADMIN&ventas=1&vista=PHYSICAL_INVENTORY&productos=${size}`;
  frame.src = `/testing/pages/enterWorkplace.html?${settings}`;
  document.body.append(frame);
  await shown(frame, "main h2"); // the history: nothing was counted yet
  await addCounts();
  frame.contentWindow?.location.reload();
  // No load event is needed here: the page before the reload showed the history, so this field can
  // only come from the new one.
  const field = await shown<HTMLInputElement>(frame, '[aria-label="Conteo"] tbody input');
  // Read after the reload, because the new page has its own HTMLInputElement.
  const { HTMLInputElement: Input } = frame.contentWindow as unknown as typeof globalThis;
  const figure = await timeAndBlockOf(async () => {
    Object.getOwnPropertyDescriptor(Input.prototype, "value")?.set?.call(field, "77");
    field.dispatchEvent(new Event("input", { bubbles: true }));
    // Waits for the frame's next animation frame, so the figure takes in the work done on the
    // event and what holds up that frame.
    await new Promise((resolve) => frame.contentWindow?.requestAnimationFrame(resolve));
  });
  frame.remove();
  return figure;
}

async function addCounts(): Promise<void> {
  const at = new Date().toISOString();
  const products = await localDb.products.where("tenantId").equals(testStoreId).toArray();
  await localDb.appMeta.bulkPut(
    products.map(({ id, currentStock }) => {
      // One more than the stock, say 13 for 12, makes every product a difference.
      const entry: CountEntry = { count: currentStock + 1, at, systemStock: currentStock };
      // The open count is kept as one entry per product, under the store's prefix and the
      // product's id.
      return {
        key: openCountPrefix(testStoreId) + id,
        value: JSON.stringify(entry),
        updatedAt: at,
      };
    }),
  );
}

async function readHistory(): Promise<string> {
  const items = Array.from(
    { length: size },
    (_, index): PhysicalInventoryItem => ({
      productId: `product-${index}`,
      productName: `Leche evaporada ${index}`,
      category: "Lácteos",
      unit: "UND",
      systemStock: 10,
      physicalCount: 10,
      difference: 0,
      costPrice: 3.2,
      discrepancyCost: 0,
    }),
  );
  for (let count = 0; count < 100; count++) {
    // Only the fields given here are stored, hence the cast. The items are one shared array in
    // memory, but IndexedDB clones it on each put, so every session holds its own 5,000. Fixed ids
    // let a second run overwrite the counts instead of adding to them.
    const session = { id: `count-${count}`, tenantId: testStoreId, storeId: testStoreId, items };
    await localDb.physicalInventorySessions.put(session as unknown as PhysicalInventorySession);
  }
  const counts = new CountService(localDb);
  return timeAndBlockOf(() => counts.getHistory(testStoreId));
}

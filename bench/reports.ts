/*
 * Times the reports screen of a store in five steps, from the month's figures to the analysis by
 * period. It first writes the sales of two stores straight into the database that the iframe
 * shares, then reloads the frame so that it starts with them. A step ends when the expected number
 * of receipts, or another text of the new view, appears.
 */
import { localDb } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { testSale, testStoreId } from "../testing/records";
import type { Bench } from "./page";
import { shown } from "./shown";
import { timeAndBlockOf } from "./timing";

/** A month of 2,000 sales, in a store's first month and in its third year. */
export const benches: readonly Bench[] = [2_000, 50_000].map((count) => ({
  name: `The reports of a store with ${count} sales, 2,000 of them in this month`,
  run: () => openReports(count),
}));

async function openReports(saleCount: number): Promise<string> {
  const frame = document.createElement("iframe");
  frame.style.cssText = "width: 1366px; height: 768px";
  frame.src = "/testing/pages/enterWorkplace.html?rol=ADMIN&ventas=0";
  document.body.append(frame);
  await shown(frame, tile);
  for (const storeId of [testStoreId, "branch"]) await fillStore(storeId, saleCount);
  frame.contentWindow?.location.reload();
  // Without this wait the tile of the old document could be taken for that of the reloaded one.
  await new Promise((resolve) => frame.addEventListener("load", resolve, { once: true }));
  await shown(frame, tile);
  await new Promise((resolve) => setTimeout(resolve, 5_000)); // the frame reads the sales first

  const press = async (selector: string, text = "") => (await shown(frame, selector, text)).click();
  const counted = (count: number) => shown(frame, "main span", `${count} comprobantes emitidos`);
  // The properties are evaluated in the order written, each awaiting its measurement, and each
  // step starts on the view that the last one left. Moving one changes what the others measure.
  const figures = {
    "this month": await timeAndBlockOf(async () => {
      await press(tile);
      await counted(2_000);
    }),
    "the branch's month": await timeAndBlockOf(async () => {
      await choose(frame, "branch");
      // Both stores have 2,000 sales in the month, so the count alone would already match the old
      // view; this button shows that the branch was opened.
      await shown(frame, "main button", "Volver a Mi Tienda");
      await counted(2_000);
    }),
    "all times": await timeAndBlockOf(async () => {
      await press("button", "Volver a Mi Tienda");
      await press("button", "Histórico");
      await counted(saleCount);
    }),
    "a sale more": await timeAndBlockOf(async () => {
      // Index -1 gives correlative 1, which the stored sales leave free by starting at 2, and a
      // date some 21 minutes ahead, newer than theirs.
      await localDb.sales.put(saleOf(testStoreId, -1));
      await counted(saleCount + 1);
    }),
    "the analysis": await timeAndBlockOf(async () => {
      await press("button", "Volver al inicio");
      await press('main button[title="Ventas por Período"]:enabled');
      await shown(frame, "main span", "transacciones registradas");
    }),
  };
  frame.remove();
  return Object.entries(figures)
    .map(([what, figure]) => `${what} ${figure}`)
    .join("; ");
}

const tile = 'main button[title="Reportes & Balances"]:enabled';

async function choose(frame: HTMLIFrameElement, storeId: TenantId): Promise<void> {
  const picker = (await shown(frame, "main select")) as HTMLSelectElement;
  picker.value = storeId;
  picker.dispatchEvent(new Event("change", { bubbles: true }));
}

async function fillStore(storeId: TenantId, count: number): Promise<void> {
  // Writes in batches of 10,000, so 50,000 sales take five and 2,000 fit in one shorter batch.
  for (let start = 0; start < count; start += 10_000) {
    const length = Math.min(10_000, count - start);
    const sales = Array.from({ length }, (_, index) => saleOf(storeId, start + index));
    await localDb.sales.bulkPut(sales);
  }
}

/**
 * The first 2,000 sales spread over the last 29 days. From index 2,000 on, two more days are taken
 * off, so that sale lies 31 days back and a gap separates the two groups.
 */
const monthMs = 29 * 24 * 3_600_000;

/** The newest first: 2,000 in each month. */
const saleOf = (tenantId: TenantId, index: number): Sale =>
  testSale({
    id: crypto.randomUUID(),
    tenantId,
    correlative: index + 2,
    createdAt: new Date(
      Date.now() - (index < 2_000 ? 0 : 2 * 24 * 3_600_000) - (index / 2_000) * monthMs,
    ).toISOString(),
  });

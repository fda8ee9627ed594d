import type { Bench } from "./page";
import { shown } from "./shown";
import { timeAndBlockOf } from "./timing";

/** A sale every eleven minutes, for a month and for a year. */
export const benches: readonly Bench[] = [4_000, 50_000].map((count) => ({
  name: `The goals of a store with ${count} sales, as many in this month`,
  run: () => openGoals(count),
}));

async function openGoals(saleCount: number): Promise<string> {
  const frame = document.createElement("iframe");
  frame.style.cssText = "width: 1366px; height: 768px";
  frame.src = `/testing/pages/enterWorkplace.html?rol=ADMIN&ventas=${saleCount}`;
  document.body.append(frame);
  const tile = await shown(frame, 'main button[title="Metas de Ventas"]:enabled');
  await new Promise((resolve) => setTimeout(resolve, 5_000)); // the frame reads the sales first
  const opening = await timeAndBlockOf(async () => {
    tile.click();
    await shown(frame, "main ol li"); // who sold how much
  });
  frame.remove();
  return opening;
}

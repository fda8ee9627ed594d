/*
 * Times how long the console takes to show its refreshed list of businesses, on a first visit and
 * after a reload. The wanted count goes into a cookie, from which the answering route makes its
 * rows, so it must be set before the frame loads.
 */
import type { Bench } from "./page";
import { setBusinesses } from "./platformBackend";
import { shown } from "./shown";
import { timeAndBlockOf } from "./timing";

/** What whoever runs the platform waits for when she opens her console. */
export const benches: readonly Bench[] = [20, 2_000].map((count) => ({
  name: `From the opened console to the refreshed list of ${count} businesses`,
  run: () => refreshList(count),
}));

async function refreshList(count: number): Promise<string> {
  setBusinesses(count);
  const frame = document.createElement("iframe");
  frame.style.cssText = "width: 1366px; height: 768px";
  frame.src = "/testing/pages/enterWorkplace.html?rol=SUPERADMIN&vista=SUPERADMIN";
  document.body.append(frame);
  // For 20 businesses it waits for a button with "(21)".
  const isRefreshed = () => shown(frame, "button", `(${count + 1})`); // the till's own business, too

  await shown(frame, "h1", "Plataforma Zelto");
  const first = await timeAndBlockOf(isRefreshed);
  frame.contentWindow?.location.reload();
  // Until the new document has loaded, the old one still shows the count and would end the second
  // measurement at once.
  await new Promise((resolve) => frame.addEventListener("load", resolve, { once: true }));
  const again = await timeAndBlockOf(isRefreshed);
  frame.remove();
  return `first ${first}; with nothing new ${again}`;
}

/*
 * Measures the packs module in two ways. The rules that propose packs run directly on 5,000
 * made-up products, without a screen, once with names from two demo catalogues and once with four
 * names. The screen is then timed in a frame, from the click on its tile to the first row, with 3
 * packs and with 300.
 */
import { autoPartsDemoRows } from "#admin/demo/autoPartsDemoCatalog";
import { generalStoreDemoRows } from "#admin/demo/generalStoreDemoCatalog";
import { findBundleCandidates } from "#combos/recommendations/bundleCandidateRules";
import { inTurns } from "#core/inTurns";
import type { Bench } from "./page";
import { shown } from "./shown";
import { timeAndBlockOf } from "./timing";

export const benches: readonly Bench[] = [
  { name: "Packs proposed out of 5,000 products of a general store", run: () => propose(mixed) },
  {
    name: "The same where few go together",
    run: () => propose(["Cerveza", "Galleta papas", "Vino dulce", "Pan de torta"]),
  },
  { name: "Screen of 3 packs and of 300, 5,000 products", run: openBoth },
];

const mixed = [...generalStoreDemoRows, ...autoPartsDemoRows].map(({ name }) => name);

function propose(names: readonly string[]): Promise<string> {
  // Built before the clock starts. The names repeat in turn and the index keeps them apart: with
  // four names, product 4 is "Cerveza 4". Every third product sells 0.4 a day, the others 4.
  const inputs = Array.from({ length: 5_000 }, (_, index) => ({
    id: `product-${index}`,
    name: `${names[index % names.length]} ${index}`,
    category: "",
    price: 5,
    costPrice: 3,
    currentStock: 1 + (index % 300),
    dailyVelocity: index % 3 ? 4 : 0.4,
    daysOfInventory: index % 90,
  }));
  return timeAndBlockOf(() => inTurns(findBundleCandidates(inputs, "GENERAL")));
}

async function openBoth(): Promise<string> {
  const figures: string[] = [];
  for (const packs of [3, 300]) {
    const frame = document.createElement("iframe");
    frame.style.cssText = "width: 1366px; height: 768px";
    frame.src = `/testing/pages/enterWorkplace.html?rol=ADMIN&productos=5000&combos=${packs}`;
    document.body.append(frame);
    const tile = await shown(frame, 'main button[title="Packs y Combos"]:enabled');
    await new Promise((resolve) => setTimeout(resolve, 3_000)); // the modules' code arrives
    const opening = await timeAndBlockOf(async () => {
      tile.click();
      await shown(frame, '[aria-label="Combos"] tbody tr');
    });
    figures.push(`${packs}: ${opening}`);
    // Removed before the next frame is added, so that the page with 3 packs does no work while the
    // one with 300 is timed.
    frame.remove();
  }
  return figures.join("; ");
}

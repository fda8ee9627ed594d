/*
 * Times opening the debtors, opening the customers and searching among them, with 2,000 customers
 * and few or many sales. The debtors are opened once beforehand without being timed, so the
 * figures show the work on the records and not the first fetch of code. The steps then run in
 * order in the same frame.
 */
import { typeInto } from "./catalog";
import type { Bench } from "./page";
import { shown } from "./shown";
import { timeAndBlockOf } from "./timing";

/** A third of the sales have a customer, a ninth are on credit. */
export const benches: readonly Bench[] = [1_000, 50_000].map((sales) => ({
  name: `Debtors and customers, 2,000 of them, with ${sales.toLocaleString("en")} sales`,
  run: () => openBoth(sales),
}));

async function openBoth(sales: number): Promise<string> {
  const frame = document.createElement("iframe");
  frame.style.cssText = "width: 1366px; height: 768px";
  frame.src = `/testing/pages/enterWorkplace.html?rol=ADMIN&clientes=2000&ventas=${sales}`;
  document.body.append(frame);
  // Finds a tile of the home by its title, so the frame has to be on the home when this is called.
  const press = async (title: string) =>
    (await shown(frame, `main button[title="${title}"]:enabled`)).click();
  // Once all sales are here the modules' code is fetched, too.
  await press("Fiados");
  await shown(frame, '[aria-label="Clientes que deben"] tbody tr');
  frame.contentWindow?.history.back();
  await shown(frame, 'main button[title="Fiados"]:enabled');
  await new Promise((resolve) => setTimeout(resolve, 3_000));

  const steps: Record<string, () => Promise<unknown>> = {
    debtors: async () => {
      await press("Fiados");
      await shown(frame, '[aria-label="Clientes que deben"] tbody tr');
    },
    customers: async () => {
      await press("Clientes");
      await shown(frame, '[aria-label="Clientes"] li');
    },
    "a letter": async () => {
      typeInto(await shown(frame, 'main input[type="search"]'), "1999");
      // Holds only once the list has shrunk to a single customer, so a list not yet filtered
      // cannot end the step.
      await shown(frame, '[aria-label="Clientes"] li:only-child');
    },
  };
  const figures: string[] = [];
  for (const [name, step] of Object.entries(steps)) {
    figures.push(`${name} ${await timeAndBlockOf(step)}`);
    // The customers' tile is on the home; the search that follows needs their list to stay open.
    if (name === "debtors") frame.contentWindow?.history.back(); // to the home
  }
  frame.remove();
  return figures.join("; ");
}

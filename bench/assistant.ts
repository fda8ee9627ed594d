/*
 * Measures the time between sending a question in the assistant's dialog and the moment its
 * request would leave the page. The frame's own fetch is replaced for that one request, so no
 * server takes part and only the device's work counts. Two questions are asked in one dialog, one
 * after the other, and reported apart.
 */
import type { Bench } from "./page";
import { shown } from "./shown";
import { timeAndBlockOf } from "./timing";

export const benches: readonly Bench[] = [2_000, 50_000].map((count) => ({
  name: `From a question for Pemi to its request, with ${count} sales`,
  run: () => askTwice(count),
}));

async function askTwice(saleCount: number): Promise<string> {
  const frame = document.createElement("iframe");
  frame.style.cssText = "width: 1366px; height: 768px";
  frame.src = `/testing/pages/enterWorkplace.html?rol=ADMIN&fiados&ventas=${saleCount}`;
  document.body.append(frame);
  const entry = await shown(frame, "aside button", "Pemi");
  // The frame reads the sales first, and fetches the code of its modules.
  await new Promise((resolve) => setTimeout(resolve, 15_000));
  entry.click();
  await shown(frame, "dialog h3", "Hola, soy Pemi");

  const figures: string[] = [];
  for (const question of ["first", "second"]) {
    // The field is looked up anew for each question, and only once it accepts text again.
    const field = await shown(frame, "dialog input:not([readonly])");
    figures.push(`${question} ${await timeAndBlockOf(() => requestFor(frame, field))}`);
    await shown(frame, "dialog input:not([readonly])");
  }
  frame.remove();
  return figures.join("; ");
}

/** Types a question, and resolves when it leaves for the server. */
function requestFor(frame: HTMLIFrameElement, field: HTMLElement): Promise<void> {
  const page = frame.contentWindow as Window & typeof globalThis;
  const { fetch } = page;
  return new Promise((resolve) => {
    // Other addresses pass through to the real fetch. The first chat request puts that one back,
    // ends the measurement and gets an empty JSON object as its answer.
    page.fetch = async (address, options) => {
      if (!String(address).endsWith("/api/ai/chat")) return fetch(address, options);
      page.fetch = fetch;
      resolve();
      return new Response("{}");
    };
    // The prototype's setter bypasses one that a framework has put on the element itself, so the
    // input event is seen as a real change.
    const { set } = Object.getOwnPropertyDescriptor(page.HTMLInputElement.prototype, "value") ?? {};
    set?.call(field, "¿Quién me debe?");
    field.dispatchEvent(new page.Event("input", { bubbles: true }));
    (field as HTMLInputElement).form?.requestSubmit();
  });
}

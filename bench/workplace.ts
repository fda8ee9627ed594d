import type { Bench } from "./page";
import { shown } from "./shown";
import { timeOf } from "./timing";

/** The application itself, in a frame: what a cashier waits for in the morning. */
export const benches: readonly Bench[] = [
  {
    name: "From opening the page to a usable home, with 3,000 products and 50,000 sales",
    async run() {
      const frame = document.createElement("iframe");
      frame.style.cssText = "width: 1366px; height: 768px";
      frame.src = "/testing/pages/enterWorkplace.html?rol=ADMIN&productos=3000&ventas=50000";
      document.body.append(frame);
      await homeOf(frame);
      const figure = await timeOf(async () => {
        frame.contentWindow?.location.reload();
        await new Promise((resolve) => frame.addEventListener("load", resolve, { once: true }));
        await homeOf(frame);
      });
      frame.remove();
      return figure;
    },
  },
];

/** Resolves when the counter can be opened from the home. */
const homeOf = (frame: HTMLIFrameElement) =>
  shown(frame, 'main button[title="Punto de Venta"]:enabled');

import type { Bench } from "./page";
import { shown } from "./shown";
import { timeAndBlockOf } from "./timing";

export const benches: readonly Bench[] = [
  {
    name: "A supplier's detail and the list of invoices, with 5,000 receipts",
    async run() {
      const frame = document.createElement("iframe");
      frame.style.cssText = "width: 1366px; height: 768px";
      frame.src = "/testing/pages/enterWorkplace.html?rol=ADMIN&compras=5000&vista=SUPPLIERS";
      document.body.append(frame);
      const supplier = await shown(frame, '[aria-label="Proveedores"] tbody button');
      const detail = await timeAndBlockOf(async () => {
        supplier.click();
        await shown(frame, '[aria-label="Historial de precios"] tbody tr');
      });
      (await shown(frame, 'dialog [aria-label="Cerrar"]')).click();
      (await shown(frame, "main header button")).click(); // to the home
      const tile = await shown(frame, 'main button[title^="Facturas"]:enabled');
      const invoices = await timeAndBlockOf(async () => {
        tile.click();
        await shown(frame, '[aria-label="Facturas de proveedores"] tbody tr');
      });
      frame.remove();
      return `detail ${detail}; invoices ${invoices}`;
    },
  },
];

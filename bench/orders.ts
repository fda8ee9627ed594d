/*
 * Times three steps of an order to a supplier: opening a stored one, choosing the supplier of a
 * new one and typing a quantity. It works the application in an iframe through its own buttons and
 * fields, and each step starts from the screen that the one before left, so their order matters.
 * The frame has the same origin, so a change made here through localDb reaches the database that
 * it reads.
 */
import { localDb } from "#core/db/localDatabase";
import { typeInto } from "./catalog";
import type { Bench } from "./page";
import { shown } from "./shown";
import { timeAndBlockOf } from "./timing";

/**
 * 140 × 365 is 51,100, rounded down here; the second bench asks for three times as many, 153,000.
 */
const salesOfYear = 51_000;

export const benches: readonly Bench[] = [
  { name: "An order of 3,000 products, with a year of sales", run: () => openOrder(salesOfYear) },
  { name: "The same with three years of sales", run: () => openOrder(3 * salesOfYear) },
];

/** 140 sales a day, 3,000 products of one supplier and 5,000 receipts. */
async function openOrder(sales: number): Promise<string> {
  const frame = document.createElement("iframe");
  frame.style.cssText = "width: 1366px; height: 768px";
  frame.src = `/testing/pages/enterWorkplace.html?rol=ADMIN&pedidos&productos=3000&compras=5000&ventas=${sales}`;
  document.body.append(frame);
  // It opens once the whole history was read, which would count here otherwise.
  (await shown(frame, 'main button[title="Ventas"]:enabled')).click();
  await shown(frame, "main tbody tr");
  frame.contentWindow?.history.back();
  const tile = await shown(frame, 'main button[title^="Pedidos"]:enabled');
  // Gives the whole catalog to one supplier before the orders open, so that choosing "norte" later
  // brings up its products.
  await localDb.products.toCollection().modify({ supplierId: "norte" });
  tile.click();
  const order = await shown(frame, '[aria-label="Pedidos"] tbody button');
  const opening = await timeAndBlockOf(async () => {
    order.click();
    await shown(frame, '[aria-label="Productos del proveedor"] tbody tr');
  });

  (await shown(frame, "main header button")).click(); // back to the list
  await shown(frame, '[aria-label="Pedidos"] tbody button');
  (await shown(frame, "main header > div:last-child > button")).click();
  const supplier = await shown<HTMLSelectElement>(frame, "select:has([value=norte])");
  const choosing = await timeAndBlockOf(async () => {
    // Setting the value from a script fires no event, so the change has to be dispatched by hand.
    supplier.value = "norte";
    supplier.dispatchEvent(new Event("change", { bubbles: true }));
    await shown(frame, '[aria-label="Productos del proveedor"] tbody tr');
  });
  const packs = await shown<HTMLInputElement>(frame, "tbody input");
  const typing = await timeAndBlockOf(async () => {
    typeInto(packs, "7");
    // A new quantity adds no element to wait for, so the frame's next animation callback ends the
    // measurement.
    await new Promise((resolve) => frame.contentWindow?.requestAnimationFrame(resolve));
  });
  frame.remove();
  return `opening ${opening}; a supplier ${choosing}; a quantity ${typing}`;
}

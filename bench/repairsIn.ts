/*
 * Measures a workshop's daily work beside few and beside many closed orders. Opening the board and
 * its closed orders is timed on the screen, in an iframe that gets the number of orders through
 * its address. Taking in a device is timed without a screen, by calling the repairs directly on a
 * test till's database.
 */
import { testCustomer, testTenant } from "../testing/records";
import {
  newServiceTestLine,
  newTestIntake,
  serviceScope,
  testServiceOrder,
} from "../testing/serviceRecords";
import { repairsAt } from "../testing/sync/repairs";
import { openTestTill } from "../testing/testTill";
import type { Bench } from "./page";
import { shown } from "./shown";
import { middleOf, millisecondsOf, timeAndBlockOf } from "./timing";

export const benches: readonly Bench[] = [300, 30_000].flatMap((closed) => {
  const beside = `beside ${closed.toLocaleString("en")} closed orders`;
  return [
    { name: `Opening the workshop's board ${beside}`, run: () => openBoard(closed) },
    { name: `A device that comes in with two lines ${beside}`, run: () => takeIn(closed) },
  ];
});

async function openBoard(closed: number): Promise<string> {
  const frame = document.createElement("iframe");
  frame.style.cssText = "width: 1366px; height: 768px";
  frame.src = `/testing/pages/enterWorkplace.html?rol=ADMIN&ventas=0&reparaciones=${closed}`;
  document.body.append(frame);
  const tile = await shown(frame, "main button:enabled", "Servicio técnico");
  const board = await timeAndBlockOf(async () => {
    tile.click();
    await shown(frame, "main section button", "OS01-");
  });
  // Found before the timer starts, so that the second figure covers only the time from the click
  // to the first delivered order.
  const tab = await shown(frame, "main button", "Cerradas");
  const past = await timeAndBlockOf(async () => {
    tab.click();
    await shown(frame, "main ul button", "Entregado");
  });
  frame.remove();
  return `${board}; "Cerradas" ${past}`;
}

async function takeIn(closed: number): Promise<string> {
  const { db } = openTestTill();
  const repairs = repairsAt({ db });
  await db.tenants.add(testTenant());
  await db.customers.add(testCustomer());
  // Numbers run from OS01-000001 upwards, padded to six digits; with 30,000 orders the last is
  // OS01-030000.
  await db.serviceOrders.bulkAdd(
    Array.from({ length: closed }, (_, index) =>
      testServiceOrder({
        id: `past-${index}`,
        number: `OS01-${String(index + 1).padStart(6, "0")}`,
        status: "ENTREGADO",
      }),
    ),
  );
  await new Promise((resolve) => setTimeout(resolve, 5_000)); // the browser still sorts what it was given
  const times: number[] = [];
  // Each round leaves its order behind, so the table grows by 50 during the run, and the round's
  // number keeps the ids apart.
  for (let round = 0; round < 50; round += 1) {
    const id = `new-${round}`;
    const lines = [1, 2].map((line) => newServiceTestLine({ id: `${id}-${line}` }));
    times.push(
      await millisecondsOf(async () => {
        // The lines refer to the order by its id, so it must be stored before they are added; the
        // time covers both calls.
        await repairs.createOrder(newTestIntake({ id }));
        await repairs.addLines(serviceScope, id, lines);
      }),
    );
  }
  await db.delete();
  return `${middleOf(times).toFixed(1)} ms`;
}

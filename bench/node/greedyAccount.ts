import { openTill, type PushedRow } from "../../backend/sync/pushingTill";
import { startTestBackend } from "../../testing/backend/testBackend";
import { millisecondsOf } from "../timing";

const at = new Date().toISOString();
const countOf = <Item>(count: number, make: (index: number) => Item): Item[] =>
  Array.from({ length: count }, (_, index) => make(index));

/** Prints how long the tills of other shops wait for an answer while one account does its worst. */
export async function printGreedyAccount(): Promise<void> {
  const backend = await startTestBackend();
  await backend.database.query("update private.settings set settling_time = default");
  const [store = ""] = await backend.addBusiness();
  const [otherStore = ""] = await backend.addBusiness();
  const greedy = await openTill(backend, store);
  const other = backend.connect(await backend.addDevice(otherStore));
  const ask = () => millisecondsOf(() => other.from("tenants").select("id"));
  const order = (id: string) => row("openOrders", id, { status: "OPEN", openedAt: at });
  const dish = (id: string, orderId: string, fields = {}) =>
    row("orderLines", id, { orderId, quantity: 2, kitchenStatus: "PENDING", ...fields });
  const change = (old: string) => ({ replacesLineId: old, replacedQuantity: 1 });
  const notes = "a".repeat(900_000);

  const worst: Record<string, PushedRow[]> = {
    "nothing else happens": [],
    "sixty dishes replace each other in a circle": [
      order("circle"),
      ...countOf(60, (index) => dish(`c${index}`, "circle", change(`c${(index + 59) % 60}`))),
    ],
    "900 dishes replace each other": [
      order("chain"),
      ...countOf(900, (index) => dish(`d${index}`, "chain", index ? change(`d${index - 1}`) : {})),
    ],
    "100 tickets name 500 dishes each": [
      order("tickets"),
      ...countOf(100, (index) =>
        row("kitchenTickets", `t${index}`, {
          ...{ orderId: "tickets", sentAt: at },
          lineIds: countOf(500, (line) => `d${line}`),
        }),
      ),
    ],
    "it sends 4 MB": countOf(4, (index) => row("customers", `long-${index}`, { notes })),
  };
  await ask();
  for (const [name, rows] of Object.entries(worst)) {
    const push = greedy.pushAll(rows);
    console.log(`Another shop waits while ${name}: ${(await ask()).toFixed(0)} ms`);
    await push;
  }
  for (let index = 0; index < 25; index++) {
    await backend.addRecord(store, "products", { id: `old-${index}`, notes });
  }
  const reader = backend.connect(await backend.addDevice(store));
  const read = () => reader.from("sync_records").select().eq("entity", "products").limit(1000);
  const reads = Promise.all(countOf(8, async () => (await read()).error));
  console.log(`Another shop waits while it reads eight long pages: ${(await ask()).toFixed(0)} ms`);
  await reads;
  await backend.stop();
}

const row = (entity: string, id: string, fields: object): PushedRow => ({
  entity,
  id,
  data: { id, ...fields },
});

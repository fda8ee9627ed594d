import { expect, test } from "vitest";
import { settleAfterSync } from "#app/lifecycle/settleAfterSync";
import { sumSoles } from "#core/db/money/soles";
import { SaleCorrectionService } from "#pos/sales/corrections/saleCorrectionService";
import { runningBackend } from "../../testing/backend/runningBackends";
import { deviceHeaders } from "../../testing/backend/testBackend";
import { testCustomer, testProduct, testShift, testUser } from "../../testing/records";
import { newServiceTestLine, newTestIntake } from "../../testing/serviceRecords";
import { chargeRepair, repairsAt } from "../../testing/sync/repairs";
import { openTill, type TestTill } from "../../testing/sync/testTill";
import { openTestTill } from "../../testing/testTill";
import { doubleChargeWarnings } from "./charge/doubleChargeRules";
import { linesToCharge } from "./lines/serviceLineRules";
import { ServicePartPaymentService } from "./outsideParts/servicePartPaymentService";
import { strayPartPayments } from "./outsideParts/strayPaymentRules";
import { ServicePhotoStore } from "./photos/servicePhotoStore";
import type { PhotoAddress } from "./photos/servicePhotoTransport";

const backend = await runningBackend();

/** Two tills that know a phone with a new screen, which costs, and a glass for nothing. */
async function openWorkshop() {
  const [storeId = ""] = await backend.addBusiness();
  const tills = [await openTill(backend, storeId), await openTill(backend, storeId)] as const;
  const scope = { tenantId: storeId, storeId };
  const [{ db }] = tills;
  await db.customers.add(testCustomer({ tenantId: storeId }));
  const shelf = { tenantId: storeId, currentStock: 5 };
  await db.products.bulkAdd([
    testProduct({ ...shelf, id: "screen", name: "Pantalla" }),
    testProduct({ ...shelf, id: "glass", name: "Mica" }),
  ]);
  const repairs = repairsAt(tills[0]);
  await repairs.createOrder(newTestIntake(scope));
  const part = { kind: "PART", description: "Pantalla" } as const;
  await repairs.addLines(scope, "repair-1", [
    newServiceTestLine({ ...part, id: "screen-1", productId: "screen", unitPriceCents: 12000 }),
    newServiceTestLine({ ...part, id: "glass-1", productId: "glass", unitPriceCents: 0 }),
  ]);
  await syncAll(tills);

  const charge = async (till: TestTill, saleId: string, keepInShop = false) => {
    const { lines } = await repairsAt(till).getOrder(scope, "repair-1");
    const paid = { lines: linesToCharge(lines), saleId, keepInShop };
    await chargeRepair(till, { orderId: "repair-1", ...paid });
  };
  /** What the order says at each till, and what is left on the shelf. */
  const stateOf = async (till: TestTill) => {
    const { order, lines } = await repairsAt(till).getOrder(scope, "repair-1");
    const events = await repairsAt(till).getEvents(scope, "repair-1");
    const stock = await till.db.products.bulkGet(["screen", "glass"]);
    return {
      status: order.status,
      warnings: doubleChargeWarnings(order, lines, events),
      stock: stock.map((product) => product?.currentStock),
    };
  };
  return { tills, scope, charge, stateOf };
}

async function syncAll(tills: readonly TestTill[]): Promise<void> {
  for (let round = 0; round < 3; round++) {
    for (const till of tills) {
      expect(await till.sync()).toMatchObject({ success: true });
      await settleAfterSync(till.db);
    }
  }
}

test("two tills that both charged an order say so until one sale is void", async () => {
  const { tills, charge, stateOf } = await openWorkshop();
  const [here, there] = tills;
  await charge(here, "sale-here");
  await charge(there, "sale-there");
  await syncAll(tills);
  for (const till of tills) {
    expect(await stateOf(till)).toEqual({
      status: "ENTREGADO",
      warnings: [expect.stringMatching(/^"Pantalla" se cobró dos veces \(.+ y .+\)\. Anula/)],
      stock: [3, 4], // the glass went once
    });
  }

  const { sales, deviceSeries } = openTestTill({ db: there.db });
  await new SaleCorrectionService(there.db, sales, deviceSeries).cancelSale({
    saleId: "sale-here",
    reason: "Se cobró dos veces",
    currentShift: null,
    currentUser: testUser({ role: "ADMIN", tenantId: there.storeId }),
  });
  await syncAll(tills);
  for (const till of tills) {
    expect(await stateOf(till)).toEqual({ status: "ENTREGADO", warnings: [], stock: [4, 4] });
    expect(await till.db.serviceOrderLines.get("screen-1")).toMatchObject({ saleId: "sale-there" });
  }
});

const saleToLookAt = expect.stringMatching(/^La orden se anuló en un equipo y se cobró en otro/);
test.each([
  ["went home", false, { status: "ENTREGADO", warnings: [], stock: [4, 4] }],
  ["stayed", true, { status: "CANCELADO", warnings: [saleToLookAt], stock: [4, 5] }],
])(
  "of an order that one till cancelled and the other charged counts where the device is: it %s",
  async (_where, keepInShop, state) => {
    const { tills, scope, charge, stateOf } = await openWorkshop();
    const [here, there] = tills;
    const now = new Date().toISOString();
    await repairsAt(here).cancel(scope, "repair-1", { actorId: "user-1", now, reason: "No viene" });
    await charge(there, "sale-there", keepInShop);
    await syncAll(tills);
    for (const till of tills) expect(await stateOf(till)).toEqual(state);
  },
);

test.each([0, 1])(
  "a line that one till voids stays gone when the other discounts it (first to send: %i)",
  async (first) => {
    const { tills, scope } = await openWorkshop();
    const [here, there] = tills;
    const at = new Date().toISOString();
    await repairsAt(here).voidLine(scope, "screen-1", { by: "boss", at, reason: "Muy cara" });
    const discounts = new Map([["screen-1", 2000]]);
    const actor = { actorId: "boss", deviceId: "till-2", now: new Date().toISOString() };
    await repairsAt(there).discountLines(scope, "repair-1", discounts, actor);
    await syncAll(first === 0 ? tills : [there, here]);
    for (const till of tills) {
      const { lines } = await repairsAt(till).getOrder(scope, "repair-1");
      expect(linesToCharge(lines)).toEqual([]);
    }
  },
);

const otherAct = { void: "VOIDED", pay: "DOUBLE" } as const;
test.each([
  ["void", true],
  ["void", false],
  ["pay", true],
] as const)(
  "cash for a part that another till did %s is asked for until somebody says where it is (back: %s)",
  async (act, recovered) => {
    const { tills, scope } = await openWorkshop();
    const [here, there] = tills;
    const at = () => new Date().toISOString();
    const drawers = tills.map(({ storeId }, index) =>
      testShift({ id: `${storeId}:${index}`, tenantId: storeId, initialCash: 100 }),
    );
    await here.db.cashShifts.bulkAdd(drawers);
    const flex = newServiceTestLine({ id: "flex", kind: "OUTSIDE_PART", unitCostCents: 3000 });
    await repairsAt(here).addLines(scope, "repair-1", [{ ...flex, partPaidWith: "PENDING" }]);
    await syncAll(tills);

    const drawerOf = (till: TestTill) => ({
      shift: drawers[tills.indexOf(till)] ?? null,
      cashierId: "boss",
      cashierName: "Ana",
      cashierRole: "ADMIN" as const,
    });
    const pay = (till: TestTill) =>
      new ServicePartPaymentService(till.db).payOutsidePart(
        scope,
        "flex",
        { paidWith: "CASH_DRAWER", cash: drawerOf(till) },
        { actorId: "boss", now: at() },
      );
    await pay(here);
    if (act === "pay") await pay(there);
    else await repairsAt(there).voidLine(scope, "flex", { by: "boss", at: at() });
    await syncAll(tills);

    const strayAt = async (till: TestTill) => {
      const { order, lines } = await repairsAt(till).getOrder(scope, "repair-1");
      const parts = new ServicePartPaymentService(till.db);
      return strayPartPayments(order, lines, await parts.listPartMovements(scope, "repair-1"));
    };
    for (const till of tills) {
      expect(await strayAt(till)).toMatchObject([{ kind: otherAct[act], amountCents: 3000 }]);
    }
    const [payment] = await strayAt(there);
    if (!payment) throw new Error("Nothing is missing.");
    const answer = { by: "boss", at: at(), recovered, cash: drawerOf(there) };
    const settle = () =>
      new ServicePartPaymentService(there.db).settleStrayPayment(scope, payment, answer);
    await settle();
    await expect(settle()).rejects.toThrow("Ese dinero ya quedó registrado");
    await syncAll(tills);
    for (const till of tills) {
      expect(await strayAt(till)).toEqual([]);
      const shifts = await till.db.cashShifts.bulkGet(drawers.map(({ id }) => id));
      const inDrawers = sumSoles(shifts.map((shift) => shift?.expectedCash ?? 0));
      expect(inDrawers).toBe(act === "void" && recovered ? 200 : 170);
    }
  },
);

test("a photo that is taken off without a connection leaves the server once the order has told of it", async () => {
  const { tills, scope } = await openWorkshop();
  const [till] = tills;
  const headers = {
    "x-tenant-id": till.storeId,
    ...deviceHeaders(await backend.addDevice(till.storeId)),
  };
  const ask = (method: string, { tenantId, orderId, id }: PhotoAddress, body: Blob | null = null) =>
    fetch(`${backend.url}/api/service/photos/${tenantId}/${orderId}/${id}`, {
      ...{ method, headers, body },
    });
  const photos = new ServicePhotoStore(till.db, {
    upload: async (address, photo) => (await ask("PUT", address, photo)).ok,
    download: async (address) => (await ask("GET", address)).blob(),
    remove: async (address) => (await ask("DELETE", address)).ok,
  });
  const actor = { actorId: "user-1", now: new Date().toISOString() };
  const blob = new Blob([new Uint8Array([0xff, 0xd8, 0xff, 0xe0])]);
  await photos.addPhoto(scope, "repair-1", { id: "front", blob }, actor);
  expect(await photos.syncPhotos(scope)).toMatchObject({ uploaded: 1 });

  await photos.removePhoto(scope, "repair-1", "front", actor);
  expect(await photos.syncPhotos(scope)).toMatchObject({ removed: 0, pending: 1 });
  await till.sync();
  expect(await photos.syncPhotos(scope)).toMatchObject({ removed: 1, pending: 0 });
  const address = { tenantId: till.storeId, orderId: "repair-1", id: "front" };
  expect((await ask("GET", address)).status).toBe(404);
});

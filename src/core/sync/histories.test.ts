/*
 * Plays whole stories on two or three tills of one store and compares what their databases hold at
 * the end. openShop gives each test a new store whose shift and product have already reached every
 * till. The tills then act apart, while network, beforeRequest and beforeTransaction decide what
 * gets lost, comes late or happens in between. syncAll brings them level again and lets each one
 * settle, so totals are mostly read after it. The order of the tills passed to it matters, since
 * it decides whose change reaches the backend first.
 */
import { expect, test } from "vitest";
import { settleAfterSync } from "#app/lifecycle/settleAfterSync";
import { runningBackend } from "../../../testing/backend/runningBackends";
import { testCustomer, testProduct, testShift } from "../../../testing/records";
import { cancelSale, sell } from "../../../testing/sync/shop";
import { openTill, type TestTill } from "../../../testing/sync/testTill";

import type { ApprovalRequest } from "../db/records/approvalRequest";

/**
 * Every shop uses these same ids on the shared backend; only the store id differs.
 */
const shiftId = "shift-1";
const productId = "product-1";

// What happened in shops, told step by step. A sync is a whole cycle; at the end everybody syncs until quiet.
const backend = await runningBackend();

/** Tills of one shop that share an open shift and 10 units of a product. */
async function openShop(tillCount = 2): Promise<[TestTill, TestTill, TestTill]> {
  const [storeId = ""] = await backend.addBusiness();
  const tills: TestTill[] = [];
  for (let count = 0; count < tillCount; count++) tills.push(await openTill(backend, storeId));
  const [first] = tills;
  // Only the first till gets the records. The others must receive them through the sync below, so
  // a story starts from a state that all of them share.
  await first?.db.products.add(testProduct({ id: productId, tenantId: storeId }));
  await first?.db.cashShifts.add(testShift({ id: shiftId, tenantId: storeId }));
  await syncAll(tills);
  // The third place is filled only when three tills are asked for.
  return tills as [TestTill, TestTill, TestTill];
}

// Shift, product and amount are all equal, so nothing but the sale's own id tells the two apart.
// Both must count: 10 + 10 = 20 in cash and 10 - 2 = 8 in stock.
test("two sales of the same amount in one shift are two sales", async () => {
  const [a, b] = await openShop();
  await sell(a, { shiftId, productId, amount: 10 });
  await sell(b, { shiftId, productId, amount: 10 });
  await syncAll([a, b]);

  for (const { db } of [a, b]) {
    expect(await db.cashShifts.get(shiftId)).toMatchObject({ salesCount: 2, cashSales: 20 });
    expect(await db.products.get(productId)).toMatchObject({ currentStock: 8 });
    expect(await db.sales.count()).toBe(2);
  }
});

test("a sale that somebody deletes on a till comes back there", async () => {
  const [a, b] = await openShop();
  const saleId = await sell(a, { shiftId, productId, amount: 10 });
  await syncAll([a, b]);
  // Taken after the sync, so that it is the version both tills have to end up with, items
  // included.
  const before = [await a.db.sales.get(saleId), await a.db.saleItems.toArray()];
  await a.db.sales.delete(saleId);
  await a.db.saleItems.clear();
  await syncAll([a, b]);

  for (const { db } of [a, b]) {
    expect([await db.sales.get(saleId), await db.saleItems.toArray()]).toEqual(before);
  }
  // What came back must not look like a change of this till, or it would be sent again.
  expect(await a.sync()).toMatchObject({ success: true, uploaded: 0 });
});

test("after a quiet month the old sales don't count again", async () => {
  const [a, b] = await openShop();
  await sell(a, { shiftId, productId, amount: 10 });
  await syncAll([a, b]);
  // The first sale is now 40 days old for the backend and for both tills. It must count exactly
  // once: 10 + 7 + 5 = 22 in cash, and 10 - 3 = 7 in stock.
  await letTimePass([a, b], "40 days");
  await sell(a, { shiftId, productId, amount: 7 });
  await sell(b, { shiftId, productId, amount: 5 });
  await syncAll([a, b]);

  for (const { db } of [a, b]) {
    expect(await db.cashShifts.get(shiftId)).toMatchObject({ salesCount: 3, cashSales: 22 });
    expect(await db.products.get(productId)).toMatchObject({ currentStock: 7 });
  }
});

test("a sale taken back after a lost answer is gone everywhere", async () => {
  const [a, b] = await openShop();
  const saleId = await sell(a, { shiftId, productId, amount: 10 });
  // The request arrives but its answer is lost: the till sees a failure while the backend already
  // has the sale.
  a.network = "deaf";
  expect(await a.sync()).toMatchObject({ success: false });
  await cancelSale(a, saleId);
  a.network = "on";
  await syncAll([a, b]);

  for (const { db } of [a, b]) {
    expect(await db.cashShifts.get(shiftId)).toMatchObject({ salesCount: 0, cashSales: 0 });
    expect(await db.products.get(productId)).toMatchObject({ currentStock: 10 });
    // The sale isn't removed. It stays as a cancelled record, while its cash and its unit are
    // given back.
    expect(await db.sales.get(saleId)).toMatchObject({ status: "CANCELLED" });
  }
});

test("a stock move taken back after a lost answer is gone everywhere", async () => {
  const [a, b] = await openShop();
  const before = await a.db.products.get(productId);
  await a.db.products.update(productId, { currentStock: 3 });
  a.network = "deaf";
  await a.sync();
  // The product is again just as it was when the till last had an answer, yet the backend has
  // heard of a stock of 3. A comparison with the last confirmed version alone would find nothing
  // to send, and the 3 would stay.
  if (before) await a.db.products.put(before);
  a.network = "on";
  await syncAll([a, b]);
  for (const { db } of [a, b]) expect(await db.products.get(productId)).toEqual(before);
});

test("of two decisions the first one counts, with everything that belongs to it", async () => {
  const [a, b] = await openShop();
  const { storeId } = a;
  const password = "una clave larga";
  await backend.addManager(storeId, password, { email: `a@${storeId}.pe` });
  await a.db.approvalRequests.add(testRequest({ id: "request-1", tenantId: storeId }));
  await syncAll([a, b]);
  for (const { client } of [a, b]) {
    await client.auth.signInWithPassword({ email: `a@${storeId}.pe`, password });
  }
  // Both decisions carry the same decidedAt, so the date can't settle which was first; the order
  // in which they reach the backend does.
  const decide = ({ db }: TestTill, decision: Partial<ApprovalRequest>) =>
    db.approvalRequests.update("request-1", { decidedAt: "2026-07-02", ...decision });

  await decide(a, { status: "APPROVED", decidedByName: "A" });
  await decide(b, { status: "REJECTED", decidedByName: "B", decisionNote: "no" });
  // Notes are spread in only when given, so the shift closed by the first till has no such field
  // at all.
  const closeShift = ({ db }: TestTill, actualCash: number, notes?: string) =>
    db.cashShifts.update(shiftId, { status: "CLOSED", actualCash, ...(notes && { notes }) });
  await closeShift(a, 90);
  await closeShift(b, 80, "faltan 20");
  // Till a syncs first and wins. The other till must drop its whole decision: keeping only its
  // note would leave an approval that carries the reason for a rejection.
  await syncAll([a, b]);

  for (const { db } of [a, b]) {
    const request = await db.approvalRequests.get("request-1");
    expect(request).toMatchObject({ status: "APPROVED", decidedByName: "A" });
    expect(request).not.toHaveProperty("decisionNote");
    const shift = await db.cashShifts.get(shiftId);
    expect(shift).toMatchObject({ status: "CLOSED", actualCash: 90 });
    expect(shift).not.toHaveProperty("notes");
  }
});

test("what was already applied stays so, although a rejection comes first", async () => {
  const [a, b] = await openShop();
  const { storeId } = a;
  const password = "una clave larga";
  await backend.addManager(storeId, password, { email: `b@${storeId}.pe` });
  await a.db.approvalRequests.add(testRequest({ id: "request-1", tenantId: storeId }));
  await syncAll([a, b]);
  for (const { client } of [a, b]) {
    await client.auth.signInWithPassword({ email: `b@${storeId}.pe`, password });
  }
  await b.db.approvalRequests.update("request-1", { status: "REJECTED", decisionNote: "no" });
  await a.db.approvalRequests.update("request-1", { status: "APPLIED", appliedAt: "2026-07-02" });
  // Till b goes first, so the rejection is at the backend before the applied request. Here the
  // later arrival wins, unlike between two plain decisions.
  await syncAll([b, a]);
  for (const { db } of [a, b]) {
    const request = await db.approvalRequests.get("request-1");
    expect(request).toMatchObject({ status: "APPLIED", appliedAt: "2026-07-02" });
    expect(request).not.toHaveProperty("decisionNote");
  }
});

test("a product deleted while its change is on the way stays deleted", async () => {
  const [a, b] = await openShop();
  await a.db.products.update(productId, { name: "Otro nombre" });
  // Deletes the product when its change has been read and is about to go out, so the push carries
  // a record that the till no longer has.
  a.beforeRequest = async (path) => {
    if (path.endsWith("push_sync_records")) await a.db.products.delete(productId);
  };
  await syncAll([a, b]);
  for (const { db } of [a, b]) {
    expect(await db.products.count()).toBe(0);
    // The delete marks must be gone as well, once they have done their work.
    expect(await db.syncDeletes.count()).toBe(0);
  }
});

test("a new product deleted at any moment of its first cycle stays deleted", async () => {
  const [a, b] = await openShop();
  let moments = 0;
  // Each round deletes at a later transaction of the cycle. The number of transactions is only
  // known after a cycle has run, so the limit is read anew each time: if a cycle has 5, the rounds
  // go from 1 to 5. Math.max lets the first round start while the count is still 0.
  for (let moment = 1; moment <= Math.max(1, moments); moment++) {
    const id = `new-${moment}`;
    await a.db.products.add(testProduct({ id, tenantId: a.storeId }));
    await a.db.customers.put(testCustomer({ tenantId: a.storeId, name: id })); // is looked at later
    moments = 0;
    a.beforeTransaction = async () => {
      moments += 1;
      // Equality, so the deletion happens once in a cycle, just before that transaction.
      if (moments === moment) await a.db.products.delete(id);
    };
    await a.sync();
    a.beforeTransaction = async () => {};
  }
  // Were the hook never called, one round would run without a deletion in the cycle and prove
  // little.
  expect(moments).toBeGreaterThan(3);
  await syncAll([a, b]);
  for (const { db } of [a, b]) {
    expect(await db.products.toCollection().primaryKeys()).toEqual([productId]);
    expect(await db.syncDeletes.count()).toBe(0);
  }
});

test("a sale voided at any moment of a cycle is void everywhere after the next one", async () => {
  const [a, b] = await openShop();
  let moments = 0;
  for (let moment = 1; moment <= Math.max(1, moments); moment++) {
    const saleId = await sell(a, { shiftId, productId });
    a.network = "deaf"; // the sale arrives, its answer doesn't
    await a.sync();
    a.network = "on";
    // Counts from here, so that the transactions of the sale and of the deaf cycle are left out.
    moments = 0;
    a.beforeTransaction = async () => {
      moments += 1;
      if (moments === moment) await cancelSale(a, saleId);
    };
    await a.sync();
    a.beforeTransaction = async () => {};
    // A sale voided too late for the cycle before is sent by this one, and the backend must not
    // refuse it.
    expect((await a.sync()).rowError).toBeUndefined();
    await b.sync();
    // A cycle can have fewer transactions than the one before. If it never got to this moment,
    // nobody cancelled the sale, and the empty pattern only asks that the other till has it.
    const isVoided = moments >= moment;
    expect(await b.db.sales.get(saleId)).toMatchObject(isVoided ? { status: "CANCELLED" } : {});
  }
  expect(moments).toBeGreaterThan(3);
});

test("a sale under a deletion counts when an edit brings the product back", async () => {
  const [a, b, c] = await openShop(3);
  await a.db.products.delete(productId);
  await sell(b, { shiftId, productId });
  await c.db.products.update(productId, { name: "Otro nombre" });
  // The deletion arrives first, then the sale of a product that is gone, then the edit that
  // revives it. The sale must not be lost in between: 10 - 1 = 9.
  await syncAll([a, b, c]);
  for (const { db } of [a, b, c]) {
    const product = await db.products.get(productId);
    expect(product).toMatchObject({ name: "Otro nombre", currentStock: 9 });
  }
});

test("a request overtaken by its own retry doesn't count", async () => {
  const [a, b] = await openShop();
  await sell(a, { shiftId, productId });
  // Holds the request back; deliverLate hands it over only after a later cycle has gone through.
  a.network = "slow";
  await a.sync();
  await sell(a, { shiftId, productId });
  a.network = "on";
  await a.sync();
  await a.deliverLate();
  await syncAll([a, b]);
  for (const { db } of [a, b]) {
    // Two sales leave 10 - 2 = 8. If the late request counted too, the first sale would be taken
    // off twice.
    expect(await db.products.get(productId)).toMatchObject({ currentStock: 8 });
    expect(await db.cashShifts.get(shiftId)).toMatchObject({ salesCount: 2, cashSales: 20 });
  }
});

test("an old version never comes back over a change made offline", async () => {
  const [a, b] = await openShop();
  await a.db.products.update(productId, { price: 5 });
  await a.sync();
  await a.db.products.update(productId, { price: 6 });
  // This till hasn't seen the price of 5 yet; its edit touches the name only.
  await b.db.products.update(productId, { name: "Otro nombre" });
  // Till b syncs first, so a is offered a row with the new name and the old price of 5. It must
  // take the name and keep its own unsent 6.
  await syncAll([b, a]);
  for (const { db } of [a, b]) {
    expect(await db.products.get(productId)).toMatchObject({ price: 6, name: "Otro nombre" });
  }
});

/**
 * Makes everything older instead of waiting. Both backend tables move by the same time, for all
 * shops on this backend.
 */
async function letTimePass(tills: readonly TestTill[], time: string): Promise<void> {
  const { database } = backend;
  await database.query(`update sync_records set updated_at = updated_at - interval '${time}'`);
  await database.query(
    `update private.record_changes set changed_at = changed_at - interval '${time}'`,
  );
  // Each till remembers the backend's time for every record. It has to move along, or the tills
  // would disagree with the backend about records that nobody changed.
  for (const { db, client, storeId } of tills) {
    const { data } = await client.from("sync_records").select().eq("tenant_id", storeId);
    for (const row of data ?? []) {
      const key = `${row.entity}:${storeId}:${row.id}`;
      await db.syncState.update(key, { cloudUpdatedAt: row.updated_at });
    }
  }
}

async function syncAll(tills: readonly TestTill[]): Promise<void> {
  // One round isn't enough: with [a, b], what b sends in the first round reaches a only in the
  // second. The third carries on what syncing or settling left to send.
  for (let round = 0; round < 3; round++) {
    // One after the other, never at once, so the order of the list is the order of arrival.
    for (const till of tills) {
      expect(await till.sync()).toMatchObject({ success: true });
      await settleAfterSync(till.db);
    }
  }
}

/**
 * The given fields come last and win, so a test can put the request in its own shop.
 */
const testRequest = (fields: Partial<ApprovalRequest>): ApprovalRequest => ({
  id: "request-1",
  tenantId: "tenant-1",
  action: "CANCEL_SALE",
  payload: {},
  summary: "Anular la venta B001-7",
  reason: "",
  requestedById: "user-1",
  requestedByName: "Rosa Quispe",
  status: "PENDING",
  deviceId: "device-1",
  requestedAt: "2026-07-01T13:00:00.000Z",
  ...fields,
});

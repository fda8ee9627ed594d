/*
 * Plays scripted backend answers to a DeviceRegistration and checks what stays on the device:
 * records, session, kiosk pin and identity. Tests start from a till with two businesses and pass
 * states to hear, which runs one check per state and returns the last snapshot. A wipe that is
 * held back has to survive until a later check, so many tests hear a state, mark the data as sent
 * and hear it again.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { noteKioskBusiness, readKioskBusiness } from "#app/host/kioskMode";
import type { LocalDatabase } from "#core/db/localDatabase";
import { envelopeOf } from "#core/db/recordEnvelope";
import type { TenantId } from "#core/db/records/ids";
import { forgetAllMoves } from "#core/db/stockMoves";
import { syncStateFromEnvelope } from "#core/db/syncState";
import { addBusinessKey } from "#core/device/businessKeys";
import { activeDeviceBusinessId, selectBusinessKey } from "#core/device/deviceIdentity";
import type { DeviceState } from "#core/device/deviceState";
import { memoryStorage } from "../../../testing/memoryStorage";
import { testProduct, testTenant, testUser } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { createLocalSession, currentSessionUserId } from "../session/localSession";
import { DeviceRegistration } from "./deviceRegistration";

beforeEach(() => {
  vi.stubGlobal("localStorage", memoryStorage());
  // Pending wipes, former businesses and device states live in browser storage, so a test that
  // inherited them would wipe or keep the wrong business.
  vi.stubGlobal("sessionStorage", memoryStorage());
  return selectBusinessKey(null).then(() => {});
});

const shop = "shop";
const otherShop = "other-shop";

const said = (fields: Partial<DeviceState> = {}): DeviceState => ({
  status: "APPROVED",
  tenantId: shop,
  deviceName: "Caja 1",
  checkedAt: "2026-07-01T13:00:00.000Z",
  deviceClass: "POS",
  ...fields,
});
/**
 * It names its store, which is what marks a deletion; unknownDevice names none and must not lead
 * to a wipe.
 */
const deleted = said({ status: "UNREGISTERED" });
const unknownDevice = said({ status: "UNREGISTERED", tenantId: null });

/** A till that holds two businesses, all of it stored by the backend too. */
async function openTill() {
  const db = openTestDatabase();
  for (const tenantId of [shop, otherShop]) {
    const records = [
      ["tenants", testTenant({ id: tenantId })],
      ["users", testUser({ id: `user-${tenantId}`, tenantId })],
      ["products", testProduct({ id: `product-${tenantId}`, tenantId })],
    ] as const;
    // The sync state is built from the same record, so nothing counts as pending until a test
    // changes something.
    await db.transaction("rw", [db.tenants, db.users, db.products, db.syncState], async () => {
      for (const [entity, record] of records) {
        await db.table(entity).add(record);
        const envelope = envelopeOf(entity, tenantId, { ...record });
        await db.syncState.put(syncStateFromEnvelope(envelope));
      }
    });
    await db.deviceSigningKeys.add({ tenantId } as never);
  }
  await createLocalSession(`user-${shop}`, db);

  const answers: (DeviceState | null)[] = [];
  // With the queue empty the backend gives no answer (null). That matters after a switch of
  // identity, when the registration asks a second time within the same check.
  const registration = new DeviceRegistration(db, async () => answers.shift() ?? null);
  const hear = async (...states: (DeviceState | null)[]) => {
    for (const state of states) {
      answers.push(state);
      // Awaited one by one: check() joins a check that is still running, so two states pushed at
      // once would not get a check each.
      await registration.check();
    }
    return registration.getSnapshot();
  };
  return { db, hear };
}

const shopsOf = async (db: LocalDatabase): Promise<TenantId[]> =>
  (await db.products.toArray()).map(({ tenantId }) => tenantId).sort();

/**
 * Changes the record but not its sync state, which leaves one pending record.
 */
const sellOffline = (db: LocalDatabase) =>
  db.products.update(`product-${shop}`, { currentStock: 9 });

test.each([
  ["revoked", said({ status: "REVOKED" })],
  ["deleted", deleted],
])("a till that was %s loses its business and nothing else", async (_case, state) => {
  const { db, hear } = await openTill();
  const { wipeOutcome } = await hear(said(), state);
  expect(wipeOutcome).toEqual({ wiped: true, pendingCount: 0 });
  expect(await shopsOf(db)).toEqual([otherShop]);
  expect(await db.deviceSigningKeys.toCollection().primaryKeys()).toEqual([otherShop]);
  expect(await currentSessionUserId(db)).toBeNull();
});

// The stored state is already UNREGISTERED, so this is no fresh deletion. The wipe is due because
// the noted "branch" matches the state's tenantId, although the data are filed under its
// businessId.
test("a branch's till whose wipe was noted under the branch still loses its business", async () => {
  const { db, hear } = await openTill();
  const gone = { ...deleted, tenantId: "branch", businessId: shop };
  localStorage.setItem("vendrix_device_state_v1", JSON.stringify(gone));
  localStorage.setItem("zelto_pending_device_wipe", "branch");
  await hear(gone);
  expect(await shopsOf(db)).toEqual([otherShop]);
  expect(localStorage.getItem("zelto_pending_device_wipe")).toBeNull();
});

test("what never reached the backend keeps everything until it did", async () => {
  const { db, hear } = await openTill();
  await sellOffline(db);
  const { wipeOutcome } = await hear(said(), deleted);
  expect(wipeOutcome).toEqual({ wiped: false, pendingCount: 1 });
  expect(await shopsOf(db)).toEqual([otherShop, shop]);

  await db.products.update(`product-${shop}`, { currentStock: 10 }); // as the backend has it
  await forgetAllMoves(db);
  // The device was UNREGISTERED before this answer too, so the wipe now rests on the note that the
  // first attempt left in storage.
  await hear(deleted);
  expect(await shopsOf(db)).toEqual([otherShop]);
});

test("a tax document keeps the data until another till could send it, however often it was refused", async () => {
  const { db, hear } = await openTill();
  const revoked = said({ status: "REVOKED" });
  const document = { id: "sale-1", tenantId: shop, status: "PENDING", signedXml: "<x/>" };
  for (const backupKey of ["", "SIGNING||", "PENDING||"]) {
    await db.sunatOutbox.put({ ...document, backupKey } as never);
    // REVOKED makes the wipe due at each check, so the same state can be heard in every round. The
    // put replaces the row, and the count stays at 1.
    expect((await hear(revoked)).wipeOutcome).toEqual({ wiped: false, pendingCount: 1 });
  }
  const refused = { ...document, backupKey: "PENDING|firmado|Sin conexión", lastError: "No" };
  await db.sunatOutbox.put(refused as never);
  expect((await hear(revoked)).wipeOutcome).toEqual({ wiped: true, pendingCount: 0 });
  expect(await db.sunatOutbox.count()).toBe(0);
});

const movedAway = said({ tenantId: otherShop, businessId: otherShop });

test("a till that was moved to another business keeps nothing of the former one, and nobody signed in", async () => {
  const { db, hear } = await openTill();
  await sellOffline(db);
  const home = said({ businessId: shop });
  expect((await hear(home, movedAway)).wipeOutcome).toEqual({ wiped: false, pendingCount: 1 });
  expect(await shopsOf(db)).toEqual([otherShop, shop]);
  expect(await currentSessionUserId(db)).toBeNull();
  // The stored state already names the other business, so no move is seen this time. The attempt
  // comes from the list of former businesses, which still holds shop.
  expect((await hear(movedAway)).wipeOutcome).toEqual({ wiped: false, pendingCount: 1 });

  // The session was closed by the move itself; the later checks see no move and must leave this
  // new one alone.
  await createLocalSession(`user-${otherShop}`, db);
  await db.products.update(`product-${shop}`, { currentStock: 10 }); // as the backend has it
  await forgetAllMoves(db);
  expect((await hear(movedAway)).wipeOutcome).toEqual({ wiped: true, pendingCount: 0 });
  expect(await shopsOf(db)).toEqual([otherShop]);
  expect(await currentSessionUserId(db)).toBe(`user-${otherShop}`);
  // Approved and with no former business left, the device is at home and the old outcome is
  // cleared.
  expect((await hear(movedAway)).wipeOutcome).toBeNull();
});

// A move needs both businessId and tenantId to change. The branch keeps the businessId, the new
// main store keeps the tenantId, and a return takes shop off the list of former businesses.
test.each([
  ["that comes back in time", [movedAway, said({ businessId: shop })]],
  ["that goes to a branch", [said({ businessId: shop, tenantId: "branch" })]],
  ["whose store gets another main store", [said({ businessId: otherShop })]],
])("a till %s keeps its data", async (_case, states) => {
  const { db, hear } = await openTill();
  await sellOffline(db);
  await hear(said({ businessId: shop }), ...states);
  await db.products.update(`product-${shop}`, { currentStock: 10 });
  await forgetAllMoves(db);
  await hear(...states.slice(-1));
  // Not an exact list: in the first case the return makes otherShop the business that was left, so
  // its data may go.
  expect(await shopsOf(db)).toContain(shop);
});

test.each([
  ["a backend that doesn't know the device any more", [unknownDevice, unknownDevice]],
  ["a pause", [said({ status: "SUSPENDED" })]],
  ["no answer", [null]],
])("%s empties nothing", async (_case, states) => {
  const { db, hear } = await openTill();
  await hear(said(), ...states);
  expect(await shopsOf(db)).toEqual([otherShop, shop]);
  expect(await currentSessionUserId(db)).toBe(`user-${shop}`);
});

// The pin follows tenantId alone, and just when the pinning business belongs to the store group of
// the former tenant. That is why "third" stays.
test.each([
  ["moved to another business obeys that one", shop, said({ tenantId: otherShop }), otherShop],
  ["deleted obeys any administrator", shop, deleted, null],
  ["blocked stays pinned", shop, said({ status: "REVOKED" }), shop],
  ["pinned by somebody else stays so", "third", said({ tenantId: otherShop }), "third"],
])("a pinned device that was %s", async (_case, pinnedBy, state, expected) => {
  const { hear } = await openTill();
  await hear(said());
  noteKioskBusiness(pinnedBy);
  await hear(state, state);
  expect(readKioskBusiness()).toBe(expected);
});

test("a device that was let in again keeps what it had", async () => {
  const { db, hear } = await openTill();
  await sellOffline(db);
  // The approval removes the note and takes shop off the former list, so the later unknownDevice
  // finds no wipe to finish.
  await hear(said(), deleted, said());
  await db.products.update(`product-${shop}`, { currentStock: 10 });
  await hear(said(), unknownDevice);
  expect(await shopsOf(db)).toEqual([otherShop, shop]);
});

const atOtherShop = said({ tenantId: otherShop, businessId: otherShop });

function approveForOtherShop() {
  addBusinessKey(otherShop);
  const key = `vendrix_device_business_state_v1:${otherShop}`;
  localStorage.setItem(key, JSON.stringify(atOtherShop));
}

test("another business for which the device holds an approved identity stays", async () => {
  const { db, hear } = await openTill();
  approveForOtherShop();
  // With no store named and no business identity active, the wipe is called with null instead of
  // an id.
  await hear(said({ status: "REVOKED", tenantId: null }));
  expect(await shopsOf(db)).toEqual([otherShop]);
});

test("a till that one business lets go works on for the other, and still gives back the first one's data", async () => {
  const { db, hear } = await openTill();
  approveForOtherShop();
  await sellOffline(db);
  const gone = said({ businessId: shop, status: "UNREGISTERED" });
  const { deviceState } = await hear(said({ businessId: shop }), gone); // the next question gets no answer
  expect(deviceState).toEqual(atOtherShop);
  expect(activeDeviceBusinessId()).toBe(otherShop);
  // The wipe note is kept per identity, but the list of former businesses is shared. So shop's
  // data are still found while the device answers as otherShop.
  expect((await hear(atOtherShop)).wipeOutcome).toEqual({ wiped: false, pendingCount: 1 });

  await db.products.update(`product-${shop}`, { currentStock: 10 }); // as the backend has it
  await forgetAllMoves(db);
  await hear(atOtherShop);
  expect(await shopsOf(db)).toEqual([otherShop]);

  await hear({ ...atOtherShop, status: "UNREGISTERED" });
  expect(activeDeviceBusinessId()).toBeNull(); // whoever lets it in now gets its first identity
  expect(await shopsOf(db)).toEqual([]);
});

test("a manager who works here from afar keeps the data until he leaves", async () => {
  const { db, hear } = await openTill();
  localStorage.setItem("vendrix_remote_admin_v1", shop);
  // The wipe is noted but not tried while the marker is set; the same answer carries it out once
  // the marker is gone.
  await hear(said(), deleted);
  expect(await shopsOf(db)).toEqual([otherShop, shop]);
  localStorage.removeItem("vendrix_remote_admin_v1");
  await hear(deleted);
  expect(await shopsOf(db)).toEqual([otherShop]);
});

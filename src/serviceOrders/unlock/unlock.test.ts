import { beforeEach, expect, test } from "vitest";
import type { LocalDatabase } from "#core/db/localDatabase";
import { testCustomer, testStoreId } from "../../../testing/records";
import { newTestIntake, serviceScope } from "../../../testing/serviceRecords";
import { repairsAt, testUnlockKey } from "../../../testing/sync/repairs";
import { openTestDatabase } from "../../../testing/testDatabase";
import type { ServiceOrderService } from "../serviceOrderService";
import type { UnlockKeyAnswer } from "./requestUnlockKey";
import { UnlockKeys, unlockKeyMissingText } from "./unlockKeys";
import { type UnlockSecret, validateUnlockSecret } from "./unlockSecretRules";

const pin: UnlockSecret = { kind: "PIN", value: " 4821 " };
const pattern: UnlockSecret = { kind: "PATTERN", value: "1596" };
const actor = { actorId: "user-1", now: "2026-07-02T16:00:00.000Z" };
const owner = { tenantId: testStoreId, orderId: "repair-1" };

let db: LocalDatabase;
let repairs: ServiceOrderService;
beforeEach(async () => {
  db = openTestDatabase();
  repairs = repairsAt({ db });
  await db.customers.add(testCustomer());
});

const keysThatGet = (...answers: (UnlockKeyAnswer | null)[]) =>
  new UnlockKeys(db, async () => answers.shift() ?? null);
const eventsOf = async (orderId = "repair-1") =>
  (await repairs.getEvents(serviceScope, orderId)).map(({ kind, payload }) => [kind, payload]);

test.each<[UnlockSecret, string | null]>([
  [pin, null],
  [{ kind: "PIN", value: "9".repeat(33) }, "La clave debe tener de 1 a 32 caracteres"],
  [{ kind: "PIN", value: " ".repeat(32) }, "La clave debe tener de 1 a 32 caracteres"],
  [pattern, null],
  [{ kind: "PATTERN", value: "123" }, "El patron debe unir de 4 a 9 puntos sin repetir"],
  [{ kind: "PATTERN", value: "1231" }, "El patron debe unir de 4 a 9 puntos sin repetir"],
  [{ kind: "PATTERN", value: "1230" }, "El patron debe unir de 4 a 9 puntos sin repetir"],
])("%o: %s", (secret, problem) => {
  expect(validateUnlockSecret(secret)).toBe(problem);
});

test("a code comes in sealed, is seen by name, changes, and goes with a manager's yes", async () => {
  const { order } = await repairs.createOrder({ ...newTestIntake(), unlock: pin });
  expect(JSON.stringify(await db.serviceOrders.toArray())).not.toContain("4821");
  expect(order.unlock?.keyId).toBe(testUnlockKey.keyId);
  expect(await repairs.revealUnlock(serviceScope, "repair-1", actor)).toEqual({
    kind: "PIN",
    value: "4821",
  });
  await repairs.setUnlock(serviceScope, "repair-1", pattern, actor);
  expect(await repairs.revealUnlock(serviceScope, "repair-1", actor)).toEqual(pattern);

  const remove = (authorizedBy?: string) =>
    repairs.setUnlock(serviceScope, "repair-1", null, { ...actor, authorizedBy });
  await expect(remove()).rejects.toThrow("Quitar el desbloqueo pide la contraseña del encargado");
  await remove("boss");
  expect(await repairs.revealUnlock(serviceScope, "repair-1", actor)).toBeNull();
  expect((await eventsOf()).filter(([kind]) => kind !== "CREATED")).toEqual(
    expect.arrayContaining([
      ["UNLOCK_VIEW", {}],
      ["EDIT", { fields: "unlock", cleared: false }],
      ["UNLOCK_VIEW", {}],
      ["EDIT", { fields: "unlock", cleared: true, authorizedBy: "boss" }],
    ]),
  );
});

test("a closed order has no code, and takes none", async () => {
  await repairs.createOrder({ ...newTestIntake(), unlock: pin });
  const { order } = await repairs.cancel(serviceScope, "repair-1", { ...actor, reason: "No vino" });
  expect(order.unlock).toBeUndefined();
  await expect(repairs.setUnlock(serviceScope, "repair-1", pin, actor)).rejects.toThrow(
    "Una orden cerrada no guarda desbloqueo",
  );
});

test("a code opens only for its own order and store", async () => {
  const keys = keysThatGet(testUnlockKey);
  const sealed = await keys.seal(pin, owner);
  await expect(keys.open(sealed, { ...owner, orderId: "other" })).rejects.toThrow(
    "No se pudo abrir el desbloqueo de esta orden",
  );
  await expect(keys.open({ ...sealed, v: 2 as 1 }, owner)).rejects.toThrow(
    "El desbloqueo se cifro con otra llave",
  );
});

test("a till asks for the key once, and then works offline", async () => {
  const online = keysThatGet(testUnlockKey, { keyId: "never", key: "" });
  await online.prepare(testStoreId);
  const sealed = await online.seal(pattern, owner);
  await online.seal(pattern, owner);
  const offline = keysThatGet();
  expect(await offline.open(sealed, owner)).toEqual(pattern);
  const [entry] = await db.appMeta.toArray();
  expect(entry?.cryptoKey?.extractable).toBe(false);
});

test("without a key an order is saved only without its code", async () => {
  const offline = keysThatGet();
  await expect(offline.seal(pin, owner)).rejects.toThrow(unlockKeyMissingText);
  await expect(keysThatGet({ keyId: "short", key: btoa("k") }).seal(pin, owner)).rejects.toThrow(
    "La llave del desbloqueo no tiene 32 bytes",
  );
  expect(await db.appMeta.count()).toBe(0);
});

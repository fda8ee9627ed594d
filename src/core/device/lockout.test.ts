import { expect, test, vi } from "vitest";
import { LocalDatabase } from "#core/db/localDatabase";
import { openTestDatabase } from "../../../testing/testDatabase";
import { checkLockout, clearLockout, lockoutKey, recordFailedAttempt } from "./lockout";

const key = lockoutKey("login", " Rosa@SanMartin.pe ");
const start = Date.parse("2026-07-01T13:00:00.000Z");
const minute = 60_000;
const wait = (minutes: number) =>
  `Demasiados intentos. Espere ${minutes} min antes de volver a intentar.`;
const left = (tries: number) => `Dato incorrecto. Quedan ${tries} intentos.`;

async function fail(times: number, db: LocalDatabase, now = start) {
  const answers: string[] = [];
  for (let time = 0; time < times; time++) answers.push(await recordFailedAttempt(key, now, db));
  return answers;
}

test("the fifth failure locks for 5 minutes, and trying on makes it no longer", async () => {
  const db = openTestDatabase();

  expect(await fail(6, db)).toEqual([left(4), left(3), left(2), left(1), wait(5), wait(5)]);
  expect(await recordFailedAttempt(key, start + 4 * minute, db)).toBe(wait(1));

  expect(await checkLockout(key, start + minute - 1000, db)).toBe(wait(5));
  expect(await checkLockout(key, start + 4.5 * minute, db)).toBe(wait(1));
  expect(await checkLockout(key, start + 5 * minute, db)).toBeNull();
  expect(await fail(1, db, start + 5 * minute)).toEqual([left(4)]);
});

test("a lock ends with a clock that was set back: without its battery a till may wake up years ago", async () => {
  const db = openTestDatabase();
  await fail(5, db);
  expect(await checkLockout(key, start - 60 * minute, db)).toBeNull();
  expect(await fail(1, db, start - 60 * minute)).toEqual([left(4)]);
});

test("a person's capitals and blanks share one count, another scope has its own", async () => {
  const db = openTestDatabase();
  await fail(4, db);

  expect(await recordFailedAttempt(lockoutKey("login", "rosa@sanmartin.pe"), start, db)).toBe(
    wait(5),
  );
  expect(await checkLockout(lockoutKey("store-switch", "rosa@sanmartin.pe"), start, db)).toBeNull();
});

test("a lock outlives the page, a success ends the count", async () => {
  const db = openTestDatabase();
  await fail(5, db);
  db.close();

  const reloaded = new LocalDatabase(db.name);
  expect(await checkLockout(key, start, reloaded)).toBe(wait(5));

  await clearLockout(key, reloaded);
  expect(await checkLockout(key, start, reloaded)).toBeNull();
  expect(await fail(1, reloaded)).toEqual([left(4)]);
  expect(await reloaded.appMeta.toCollection().primaryKeys()).toEqual([
    "lockout:login:rosa@sanmartin.pe",
  ]);
});

test("without a working database the count goes on until the page is closed", async () => {
  const db = openTestDatabase();
  await fail(2, db);
  const broken = () => Promise.reject(new Error("disk")) as never;
  vi.spyOn(db.appMeta, "get").mockImplementation(broken);
  vi.spyOn(db.appMeta, "put").mockImplementation(broken);

  expect(await fail(3, db)).toEqual([left(2), left(1), wait(5)]);
  expect(await checkLockout(key, start, db)).toBe(wait(5));
});

test.each(["{", "null", '{"failures":"4","lockedUntil":0}', '{"failures":4}'])(
  "the damaged entry %s counts as none",
  async (value) => {
    const db = openTestDatabase();
    await db.appMeta.put({ key: `lockout:${key}`, value, updatedAt: "" });
    expect(await fail(1, db)).toEqual([left(4)]);
  },
);

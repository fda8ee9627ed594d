/*
 * Runs SignInService against a test database and a fake backend whose answer can be switched in
 * the middle of a test. openTill builds both, with one client for the till's own sign-in and
 * another for checking passwords, so that a test can tell which of them was asked. Within a test
 * the order of calls matters: failed tries, locks and renewed hashes stay from one call to the
 * next and decide what the later ones answer.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { User } from "#core/db/records/user";
import type { BackendClient } from "#core/device/backendClient";
import { writeDeviceState } from "#core/device/deviceState";
import { createPasswordHash, legacyIterations } from "#core/device/passwordHash";
import { memoryStorage } from "../../../testing/memoryStorage";
import { testStoreId, testTenant, testUser } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { SignInService } from "./signInService";

// Fresh storages for each test, so that a device state written by one can't turn the next one's
// till into a waiter's phone.
beforeEach(() => {
  vi.stubGlobal("localStorage", memoryStorage());
  vi.stubGlobal("sessionStorage", memoryStorage());
});

type BackendAnswer = "right" | "wrong" | "offline" | "overloaded" | "failing";

/**
 * The status is what sets these apart: 400 is a wrong password and counts towards the lock, while
 * 0, 429 and 503 are trouble of the backend and must not count.
 */
const errors = {
  wrong: { message: "Correo o contraseña incorrectos.", status: 400 },
  offline: { message: "Failed to fetch", status: 0 },
  overloaded: { message: "Demasiados intentos.", status: 429 },
  failing: { message: "{}", status: 503 },
};

/**
 * A till of testStoreId that also knows a second business, "elsewhere". People get the ids user-0,
 * user-1 and so on by their place in the list, unless they bring their own id, which wins because
 * it is spread last.
 */
async function openTill(people: Partial<User>[], letsIn = (_isWaiter: boolean) => true) {
  const db = openTestDatabase();
  await db.tenants.bulkAdd([testTenant(), testTenant({ id: "elsewhere" })]);
  await db.users.bulkAdd(
    people.map((person, index) => testUser({ id: `user-${index}`, ...person })),
  );
  let answer: BackendAnswer = "right";
  const clientDouble = () => {
    // The answer is read when the call is made, not when the client is built, so backendSays
    // changes both clients at once.
    const signInWithPassword = vi.fn(async () => ({
      error: answer === "right" ? null : errors[answer],
    }));
    const auth = {
      signInWithPassword,
      // Must return a promise: after a successful check the service chains catch to it.
      signOut: async () => {},
      admin: { signOut: async () => {} },
    };
    const client = { auth, rpc: async () => ({}) } as unknown as BackendClient;
    return { client, signInWithPassword };
  };
  const main = clientDouble();
  const checking = clientDouble();
  // Brings nothing by default. A test that wants news to arrive replaces it for a single call,
  // which then changes the database between the two looks that a login takes.
  const lookForNews = vi.fn(async () => {});
  const signIn = new SignInService(db, main.client, () => checking.client, letsIn, lookForNews);
  return {
    lookForNews,
    db,
    signIn,
    login: (email: string, password: string) =>
      signIn.loginWithPassword(email, password, testStoreId),
    backendSays: (next: BackendAnswer) => {
      answer = next;
    },
    mainSignIns: main.signInWithPassword,
  };
}

const password = "pan con chicharrón";
const cashierEmail = "rosa@sanmartin.pe";
const manager = { email: "ana@sanmartin.pe", role: "ADMIN" } as const;

// The address is typed with spaces and capitals on purpose: it must still find the record. A
// second renewal would write another salt, so an unchanged salt after the second login proves that
// there was none.
test("a cashier signs in without network, and an old hash is renewed once", async () => {
  const { db, login, backendSays } = await openTill([
    await createPasswordHash(password, legacyIterations),
  ]);
  backendSays("offline");
  expect(await login(" ROSA@sanmartin.pe ", password)).toMatchObject({ ok: true });
  const renewed = (await db.users.get("user-0"))?.salt;
  expect(renewed).toMatch(/^600000\$/);
  expect(await login(cashierEmail, password)).toMatchObject({ ok: true });
  expect((await db.users.get("user-0"))?.salt).toBe(renewed);
});

// The first look fails, by a wrong password or an unknown address, then the news is fetched and
// the second look succeeds. Two such logins make two calls; the last login succeeds at the first
// look, so the count stays at two.
test("who was hired or got a new password a moment ago gets in at the first try", async () => {
  const { db, login, lookForNews } = await openTill([await createPasswordHash("la de antes")]);
  const hash = await createPasswordHash(password);
  lookForNews.mockImplementationOnce(async () => {
    await db.users.update("user-0", hash);
  });
  expect(await login(cashierEmail, password)).toMatchObject({ ok: true });
  lookForNews.mockImplementationOnce(async () => {
    await db.users.add(testUser({ id: "new", email: "nueva@sanmartin.pe", ...hash }));
  });
  expect(await login("nueva@sanmartin.pe", password)).toMatchObject({ ok: true });
  expect(lookForNews).toHaveBeenCalledTimes(2); // and not for whoever is known
  expect(await login(cashierEmail, password)).toMatchObject({ ok: true });
  expect(lookForNews).toHaveBeenCalledTimes(2);
});

// The manager's address has two records, ADMIN and WAITER: one manager's role among them is enough
// for false. An unknown address gives false too, since nobody was found to be staff.
test("only whoever has no account anywhere is sent to his administrator for a password", async () => {
  const { signIn } = await openTill([{}, manager, { ...manager, role: "WAITER" }]);
  expect(await signIn.isOnlyStaff(` ${cashierEmail.toUpperCase()}`)).toBe(true);
  expect(await signIn.isOnlyStaff(manager.email)).toBe(false);
  expect(await signIn.isOnlyStaff("nadie@sanmartin.pe")).toBe(false);
});

// The cashier's password is right, so the refusal can come from his role alone. The low number of
// iterations keeps hashing quick where the strength of the hash isn't what is tested.
test("on the waiters' page only waiters sign in, and others read where to, even with the right password", async () => {
  const hash = await createPasswordHash(password, 10_000);
  const waiter = { ...hash, email: "lucia@sanmartin.pe", role: "WAITER" } as const;
  const { login } = await openTill([hash, waiter], (isWaiter) => isWaiter);
  expect(await login(cashierEmail, password)).toMatchObject({
    ok: false,
    error: expect.stringContaining("desde la app de Zelto"),
  });
  expect(await login(waiter.email, password)).toMatchObject({ ok: true });
});

// A failed login looks the person up twice but counts once, so four wrong ones still show the
// plain sentence and the fifth the lock. After that the lock is answered before any password is
// judged.
test("the fifth wrong password locks for five minutes, for the right one too", async () => {
  const { login } = await openTill([await createPasswordHash(password, 10_000)]);
  for (let attempt = 1; attempt <= 4; attempt++) {
    expect(await login(cashierEmail, "no")).toMatchObject({
      error: "Contraseña incorrecta. Intente nuevamente.",
    });
  }
  const locked = "Demasiados intentos. Espere 5 min antes de volver a intentar.";
  expect(await login(cashierEmail, "no")).toMatchObject({ error: locked });
  expect(await login(cashierEmail, password)).toMatchObject({ error: locked });
});

// Tries of staff are counted by address and salt together, so a new password starts a new count.
// The first of the four guesses finds the lock, fetches the new hash and counts as one under the
// new salt; after four the right password still gets in. Five more lock this one as well.
test("whoever is locked out gets in with a new password at once, and nobody guesses that one either", async () => {
  const { db, login, lookForNews } = await openTill([
    await createPasswordHash("la olvidada", 10_000),
  ]);
  const guess = async (times: number) => {
    for (let attempt = 1; attempt <= times; attempt++) await login(cashierEmail, "no");
  };
  await guess(5);
  const hash = await createPasswordHash(password, 10_000);
  // The update answers a number, but the double has to resolve to nothing, hence the void.
  lookForNews.mockImplementationOnce(async () => void (await db.users.update("user-0", hash)));
  await guess(4);
  expect(await login(cashierEmail, password)).toMatchObject({ ok: true });

  await guess(5);
  expect(await login(cashierEmail, password)).toMatchObject({
    error: expect.stringMatching("^Demasiados intentos"),
  });
});

// The second column is the phone's waiterUserId, where null and undefined differ: null is a device
// of all waiters, undefined a phone whose owner isn't named. Only a cashier is turned away from
// the device of all waiters, so that row changes the role.
test.each<[string, string | null | undefined, Partial<User>, string]>([
  ["another waiter's", "lucia", {}, "Este teléfono es de Lucía. Si ahora lo usas tú, pide a un"],
  ["one that the backend doesn't name", undefined, {}, "Este teléfono es de otro mesero. Si"],
  ["his own, to which his record is on its way", "renzo", {}, "Tu cuenta todavía no llega"],
  ["one of all waiters", null, { role: "CASHIER" }, "Este es un equipo de mesero"],
])(
  "whose password a waiter's phone doesn't have isn't told that his is wrong: %s",
  async (_case, waiterUserId, fields, text) => {
    const { login, signIn, db } = await openTill([
      { id: "lucia", name: "Lucía", email: "lucia@sanmartin.pe", role: "WAITER" },
      { id: "renzo", email: "renzo@sanmartin.pe", role: "WAITER", ...fields },
    ]);
    const checkedAt = new Date().toISOString();
    // The key is left out when the row has undefined, so that the state really lacks it instead of
    // holding an empty value.
    writeDeviceState({
      ...{ status: "APPROVED", tenantId: testStoreId, deviceName: "Teléfono", checkedAt },
      ...{ deviceClass: "WAITER", ...(waiterUserId !== undefined && { waiterUserId }) },
    });
    // Six tries, one more than the lock allows: the sentence stays the same to the end because a
    // password that can't be judged here isn't counted.
    for (let attempt = 1; attempt <= 6; attempt++) {
      expect(await login("renzo@sanmartin.pe", password)).toEqual({
        ok: false,
        error: expect.stringContaining(text),
      });
    }
    // Whoever asked for access is signed in once nothing is on its way any more.
    const isOnItsWay = text.startsWith("Tu cuenta todavía no llega");
    const isHere = () => signIn.isStaffHere("renzo@sanmartin.pe", testStoreId);
    // Only a record still on its way counts as not here. For the others no password will come to
    // this phone, so waiting for it would never end. Once a hash is stored the person is here in
    // each of the cases.
    expect(await isHere()).toBe(!isOnItsWay);
    await db.users.update("renzo", await createPasswordHash(password, 10_000));
    expect(await isHere()).toBe(true);
  },
);

// Six failures in a row would have locked the account if they counted; the login that follows,
// with the right answer, shows that they didn't.
test.each<[BackendAnswer, string]>([
  ["offline", "Error de conexión. Los administradores necesitan internet para iniciar sesión."],
  ["failing", "Error de conexión. Los administradores necesitan internet para iniciar sesión."],
  ["overloaded", "Demasiados intentos. Espere unos minutos."],
])("a backend that is %s is no wrong password", async (trouble, error) => {
  const { login, backendSays } = await openTill([manager]);
  backendSays(trouble);
  for (let attempt = 1; attempt <= 6; attempt++) {
    expect(await login(manager.email, password)).toEqual({ ok: false, error });
  }
  backendSays("right");
  expect(await login(manager.email, password)).toMatchObject({ ok: true });
});

// Both records have the same address, and the device's business decides between them, not the age.
test("somebody who works for two businesses signs in to the device's, although his other record is older", async () => {
  const { login } = await openTill([
    { ...manager, id: "older", tenantId: "elsewhere", createdAt: "2020-01-01T00:00:00.000Z" },
    { ...manager, id: "own" },
  ]);
  expect(await login(manager.email, password)).toMatchObject({ ok: true, value: { id: "own" } });
});

// The backend takes the password here, and the refusal comes afterwards, from the store. Signing
// in on the main client has already happened by then, so the service signs out again.
test("somebody of another business alone is sent on", async () => {
  const { login } = await openTill([{ ...manager, tenantId: "elsewhere" }]);
  expect(await login(manager.email, password)).toMatchObject({
    ok: false,
    error: "Este equipo está autorizado para otro negocio.",
    isOtherBusiness: true,
  });
});

test("checking a manager's password leaves the till's own sign-in alone, and counts like one", async () => {
  const { db, signIn, backendSays, mainSignIns } = await openTill([manager]);
  // Read anew before each check, because the service compares with the record it is given, while a
  // renewed hash is written to the database.
  const stored = async () => (await db.users.get("user-0")) ?? testUser();

  backendSays("offline");
  await expect(signIn.verifyAdminPassword(password, await stored())).rejects.toThrow(
    "sin internet no puede comprobarla",
  );
  backendSays("right");
  expect(await signIn.verifyAdminPassword(password, await stored())).toBe(true);
  // The check before stored the hash, so the password is known here and a backend out of reach no
  // longer makes it fail.
  backendSays("offline"); // from now on this device knows it
  expect(await signIn.verifyAdminPassword(password, await stored())).toBe(true);

  backendSays("wrong");
  for (let attempt = 1; attempt <= 4; attempt++) {
    expect(await signIn.verifyAdminPassword("no", await stored())).toBe(false);
  }
  // The fifth wrong one throws instead of answering false, and then the right one throws too,
  // since the lock is looked at first.
  await expect(signIn.verifyAdminPassword("no", await stored())).rejects.toThrow("Espere 5 min");
  await expect(signIn.verifyAdminPassword(password, await stored())).rejects.toThrow(
    "Espere 5 min",
  );
  expect(mainSignIns).not.toHaveBeenCalled();
});

// The backend would say "right", so the refusal rests on the role alone, and it comes before the
// backend is asked.
test("whoever runs the platform signs in on no till, also once it knows her", async () => {
  const owner = { email: "duena@zelto.pe", role: "SUPERADMIN", tenantId: "elsewhere" } as const;
  const { login, mainSignIns } = await openTill([owner]);
  expect(await login(owner.email, password)).toMatchObject({ ok: false, isOtherBusiness: true });
  expect(mainSignIns).not.toHaveBeenCalled();
});

// A backend in trouble leaves the known password valid. Once it says "wrong", the stored hash is
// replaced by that of random digits, so afterwards, offline, the device knows the password no more
// and can only say that it can't check it.
test("a manager's old password approves nothing any more once the backend could say so", async () => {
  const { db, signIn, backendSays } = await openTill([
    { ...manager, ...(await createPasswordHash(password)) },
  ]);
  const isTaken = async () =>
    signIn.verifyAdminPassword(password, (await db.users.get("user-0")) ?? testUser());
  backendSays("failing");
  expect(await isTaken()).toBe(true);
  backendSays("wrong");
  expect(await isTaken()).toBe(false);
  backendSays("offline");
  await expect(isTaken()).rejects.toThrow("sin internet no puede comprobarla");
});

// The local hash matches the password, yet the backend's "wrong" wins, as the local comparison is
// skipped. The last call has no expect: it passes by not throwing, with a password that this till
// has never seen.
test("before something final the backend is asked, though this till knows an old password", async () => {
  const old = await createPasswordHash(password);
  const { signIn, backendSays } = await openTill([{ ...manager, ...old }]);
  const user = testUser({ ...manager, ...old });
  backendSays("wrong");
  await expect(signIn.requireHostedPassword(password, user)).rejects.toThrow(
    "Contraseña incorrecta. No se hizo ningun cambio.",
  );
  backendSays("right");
  await signIn.requireHostedPassword("la nueva", user);
});

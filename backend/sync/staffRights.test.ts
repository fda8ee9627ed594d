/*
 * Pushes changes of staff records from tills with different accounts signed in, and checks which
 * are refused and what is stored afterwards. Many tests go through `change`, which reads the
 * stored person, lays the new fields over it and returns the error text, with null for no error.
 * Besides the records, some tests look at `tenant_members`, whose role follows from the staff
 * records that share an e-mail address across the business's stores. Each test starts with a new
 * main store and a branch.
 */
import { beforeEach, expect, test } from "vitest";
import { describeBackend } from "../../testing/backend/describeBackend";
import { type Manager, openTill, type TestTill } from "./pushingTill";

interface Person {
  readonly role: string;
  readonly allowedModules?: readonly string[];
}

const cashier: Person = { role: "CASHIER", allowedModules: ["POS"] };
const admin: Person = { role: "ADMIN" };
/** Whose account is signed in on the till. */
const actors = {
  nobody: undefined,
  ADMIN: { role: "ADMIN" },
  AREA_MANAGER: { role: "AREA_MANAGER", allowedModules: ["POS", "SALES"] },
  SUPERVISOR: { role: "SUPERVISOR", allowedModules: ["POS", "SALES"] },
} satisfies Record<string, Manager | undefined>;

describeBackend("Changes of the staff", (backend) => {
  let store: string;
  let branch: string;

  beforeEach(async () => {
    [store = "", branch = ""] = await backend().addBusiness({ branches: 1 });
  });

  /** Pushes a change of a person, or the deletion (null). Answers the refusal, if it is one. */
  async function change(till: TestTill, id: string, fields: object | null, home = store) {
    // For somebody who isn't stored yet there is no row, `person` is undefined and the data
    // consist of `fields` alone; that is how a person is added. Otherwise the whole record is
    // sent, so a refusal has to come from comparing it with the stored one.
    const [person] = await till.run<{ data: object }>(
      "(select data from sync_records where id = $1)",
      id,
    );
    // `home` can be another store than the till's own, which is how a test reaches the staff of
    // the branch.
    const { reason, error } = await till.push({
      tenant_id: home,
      entity: "users",
      id,
      ...(fields ? { data: { ...person?.data, ...fields } } : { deleted: true }),
    });
    // An error text and the reason ROW_ERROR belong together. A push held back for another reason,
    // such as REVIVE, fails here instead of passing for an accepted one.
    expect(reason).toBe(error ? "ROW_ERROR" : null);
    return error;
  }

  // Each row has the actor, the person as stored, the new fields (null deletes) and a part of the
  // expected refusal. An administrator may appoint and dismiss his equals, while the other
  // managers stay below their own rank: a supervisor can't delete a supervisor. Modules are
  // measured against the actor's own: with POS and SALES he may give SALES, but POS and REPORTS
  // ends in USER_MODULES.
  test.for<[keyof typeof actors, Person, object | null, string | null]>([
    ["ADMIN", cashier, { role: "ADMIN", allowedModules: ["REPORTS"] }, null],
    ["ADMIN", admin, null, null],
    ["ADMIN", cashier, { role: "SUPERADMIN" }, "USER_RANK"],
    ["AREA_MANAGER", { role: "SUPERVISOR" }, { name: "Eva" }, null],
    ["AREA_MANAGER", cashier, { role: "AREA_MANAGER" }, "USER_RANK"],
    ["SUPERVISOR", cashier, { name: "Eva", allowedModules: ["SALES"] }, null],
    ["SUPERVISOR", cashier, null, null],
    ["SUPERVISOR", admin, { email: "eva@ladrona.pe" }, "USER_RANK"],
    ["SUPERVISOR", admin, { activeSession: {}, name: "Eva" }, null], // what the till could send without her, too
    ["SUPERVISOR", { role: "SUPERVISOR" }, null, "USER_RANK"],
    ["SUPERVISOR", cashier, { allowedModules: ["POS", "REPORTS"] }, "USER_MODULES"],
    ["nobody", cashier, { activeSession: {}, passwordHash: "x", waiterPinHash: "y" }, null],
    ["nobody", cashier, { allowedModules: ["POS", "REPORTS"] }, "administrador"],
    ["nobody", admin, { email: "ladron@zelto.test" }, "administrador"],
    ["nobody", admin, null, "administrador"],
  ])("%s changes %o: %o", async ([actor, person, fields, refusal]) => {
    // For `nobody` the manager is undefined, and the till is left with what a sign-in writes:
    // session and hashes pass, while modules, address and deletion need an administrator.
    const till = await openTill(backend(), store, { manager: actors[actor] });
    const id = await backend().addStaff(store, { email: "eva@zelto.test", ...person });
    const error = await change(till, id, fields);
    if (refusal) expect(error).toContain(refusal);
    else expect(error).toBeNull();
  });

  test.for([
    ["ADMIN", "ADMIN", null],
    ["SUPERVISOR", "CASHIER", null],
    ["SUPERVISOR", "ADMIN", "USER_RANK"],
    ["nobody", "CASHIER", "administrador"],
  ] as const)("%s adds a person as %s", async ([actor, role, refusal]) => {
    const till = await openTill(backend(), store, { manager: actors[actor] });
    // No record has this id yet, so the rank is judged by the role in the new data alone.
    const error = await change(till, "nueva", { id: "nueva", email: "eva@zelto.test", role });
    if (refusal) expect(error).toContain(refusal);
    else expect(error).toBeNull();
  });

  test("nobody changes his own rights, but the rest of his record", async () => {
    // Gives the store an administrator besides the one in the loop, so the refusals below don't
    // depend on his being the only one.
    await openTill(backend(), store, { manager: actors.ADMIN });
    for (const manager of [actors.ADMIN, actors.SUPERVISOR]) {
      const till = await openTill(backend(), store, { manager });
      expect(await change(till, till.staffId, { role: "AREA_MANAGER" })).toContain("USER_SELF");
      expect(await change(till, till.staffId, { allowedModules: ["X"] })).toContain("USER_SELF");
      expect(await change(till, till.staffId, null)).toContain("USER_SELF");
      // The same person may change his name, so what is refused above is the change of rights and
      // not the write to his own record.
      expect(await change(till, till.staffId, { name: "Eva" })).toBeNull();
    }
  });

  test("an area manager looks after his own stores", async () => {
    const till = await openTill(backend(), store, { manager: actors.AREA_MANAGER });
    const id = await backend().addStaff(branch, { email: "eva@zelto.test", ...cashier });
    const goal = { entity: "salesGoals", id: "meta", data: { id: "meta", storeId: branch } };
    // Until the boss adds the branch to his `storeIds`, its staff and its goal are closed to the
    // area manager, and he can't add it himself. Afterwards the very same goal is accepted.
    expect(await change(till, id, { allowedModules: [] }, branch)).toContain("USER_STORE");
    expect(await change(till, till.staffId, { storeIds: [branch] })).toContain("USER_STORES");
    expect((await till.push(goal)).error).toContain("GOAL_STORE");

    const boss = await openTill(backend(), store, { manager: actors.ADMIN });
    expect(await change(boss, till.staffId, { storeIds: [branch] })).toBeNull();
    expect(await change(till, id, { name: "Eva" }, branch)).toBeNull();
    expect((await till.push(goal)).error).toBeNull();
  });

  test("nobody deletes another store's goal, or moves it to his own", async () => {
    const boss = await openTill(backend(), store, { manager: actors.ADMIN });
    const goal = { entity: "salesGoals", id: "abril", data: { id: "abril", storeId: branch } };
    // The version is handed on to the pushes below, so that they start from the stored goal and
    // aren't turned down as outdated.
    const { error, updated_at: base_updated_at } = await boss.push(goal);
    expect(error).toBeNull();
    const till = await openTill(backend(), store, { manager: actors.SUPERVISOR });
    const moved = { ...goal, base_updated_at, data: { id: "abril", storeId: store } };
    // The new data name the supervisor's own store, so a look at them alone would let the goal
    // through. The `storeId` of the stored goal has to count as well, and a deletion brings no
    // other.
    expect((await till.push(moved)).error).toContain("GOAL_STORE");
    const id = "abril";
    const removed = await till.push({ entity: "salesGoals", id, deleted: true, base_updated_at });
    expect(removed.error).toContain("GOAL_STORE");
  });

  test("a dismissed cashier signs in where nobody has heard of it, and stays dismissed", async () => {
    const boss = await openTill(backend(), store, { manager: actors.ADMIN });
    const till = await openTill(backend(), store);
    const id = await backend().addStaff(store, { email: "eva@zelto.test", ...cashier });
    const [known] = await till.run<{ data: object; updated_at: string }>(
      "(select data, updated_at from sync_records where id = $1)",
      id,
    );
    // Each call is based on the version from before the first sign-in, like a till that has heard
    // of nothing since.
    const push = (fields: object) =>
      till.push({
        ...{ entity: "users", id, base_updated_at: known?.updated_at },
        data: { ...known?.data, ...fields },
      });
    // A sign-in keeps nobody from being dismissed, either.
    await push({ activeSession: { id: "s0" } });
    // The sign-in has made this base an old version, yet the deletion must go through.
    expect(
      await boss.push({ entity: "users", id, deleted: true, base_updated_at: known?.updated_at }),
    ).toMatchObject({ rejected: false, deleted_at: expect.any(String) });

    const signIn = { activeSession: { id: "s1" }, passwordHash: "nueva", updatedAt: "hoy" };
    // After the dismissal a sign-in is turned down with REVIVE and brings no data back. A name
    // isn't among the fields of a sign-in, so that push fails for want of an administrator
    // instead.
    expect(await push(signIn)).toMatchObject({ rejected: true, reason: "REVIVE", data: null });
    expect((await push({ name: "Eva" })).error).toContain("administrador");
  });

  test("whoever dismissed himself where nobody else could have done it gets his record back", async () => {
    const till = await openTill(backend(), store, { manager: actors.ADMIN });
    // The copy has the till's own address, so deleting it means dismissing himself under another
    // record id. The push brings no error, but it is marked as rejected and returns the record.
    const copy = await backend().addStaff(branch, { email: till.email, role: "ADMIN" });
    const answer = await till.push({ tenant_id: branch, entity: "users", id: copy, deleted: true });
    expect(answer).toMatchObject({ error: null, rejected: true, data: { id: copy } });
  });

  test("his own address stays as his account has it", async () => {
    const till = await openTill(backend(), store, { manager: actors.ADMIN });
    // The new address is ignored without refusing the push, so the name is still taken. Both
    // checks below search by the old address and would find nothing if it had changed.
    expect(await change(till, till.staffId, { email: "otra@zelto.test", name: "Eva" })).toBeNull();
    expect(await records(till.email)).toMatchObject([{ role: "ADMIN", name: "Eva" }]);
    expect(await membership(till.email)).toEqual([{ role: "ADMIN" }]);
  });

  test("a manager keeps the highest role that his staff records give him, and ends with the last", async () => {
    const boss = await openTill(backend(), store, { manager: actors.ADMIN });
    const { staffId, email } = await openTill(backend(), store, { manager: actors.AREA_MANAGER });
    const copy = await backend().addStaff(branch, { email, role: "SUPERVISOR" });

    // Two records share the address: an area manager's in the main store and a supervisor's in the
    // branch. With the first demoted to cashier, supervisor is the highest manager's role left.
    // With the second deleted, only the cashier's record remains, which gives no membership.
    await change(boss, staffId, { role: "CASHIER" });
    expect(await membership(email)).toEqual([{ role: "SUPERVISOR" }]);
    await change(boss, copy, null, branch);
    expect(await membership(email)).toEqual([]);
  });

  test("an administrator is dismissed and demoted in every store at once", async () => {
    const boss = await openTill(backend(), store, { manager: actors.ADMIN });
    const { staffId, email } = await openTill(backend(), store, { manager: actors.ADMIN });
    await backend().addStaff(branch, { email, role: "ADMIN" });

    const demoted = { role: "SUPERVISOR", allowedModules: ["POS"] };
    // The push names the record of the main store only; the branch's has to follow, since the
    // demotion of an administrator applies to the whole business.
    expect(await change(boss, staffId, demoted)).toBeNull();
    expect(await records(email)).toMatchObject([demoted, demoted]);
    expect(await membership(email)).toEqual([{ role: "SUPERVISOR" }]);

    // A promotion isn't spread like that: the branch keeps SUPERVISOR. The deletion then takes
    // both records, as the person is an administrator again.
    await change(boss, staffId, { role: "ADMIN" });
    expect(await records(email)).toMatchObject([{ role: "ADMIN" }, { role: "SUPERVISOR" }]);
    await change(boss, staffId, null);
    expect(await records(email)).toEqual([]);
    expect(await membership(email)).toEqual([]);
  });

  const membership = (email: string) =>
    backend().database.query("select role from tenant_members where email = $1", [email]);

  /** What the business's stores have of the person, the main one first. */
  async function records(email: string) {
    // Deleted records are left out, so a person dismissed everywhere gives an empty list. The
    // fixed order lets the tests compare by position.
    const rows = await backend().database.query<{ data: object }>(
      `select data from sync_records where entity = 'users' and deleted_at is null and data ->> 'email' = $1
      order by tenant_id`,
      [email],
    );
    return rows.map(({ data }) => data);
  }

  test("secrets are never stored", async () => {
    const till = await openTill(backend(), store, { manager: actors.ADMIN });
    // These four are dropped for both roles tried here. The fields of `hash` depend on the role: a
    // cashier keeps them, a supervisor doesn't.
    const secrets = { password: "x", pin: "x", pinHash: "x", pinSalt: "x" };
    const hash = { passwordHash: "x", salt: "x" };
    const push = async (role: string) => {
      const data = { id: role, role, name: "Eva", email: "eva@zelto.test", ...secrets, ...hash };
      return (await till.push({ entity: "users", id: role, data })).data;
    };
    // The comparisons with this are exact, so a secret left in the stored data fails them; `kept`
    // holds what may remain.
    const stored = (role: string, kept = {}) => {
      const data = { id: role, role, name: "Eva", email: "eva@zelto.test", ...kept };
      return till.wholeOf({ entity: "users", id: role, data });
    };
    expect(await push("SUPERVISOR")).toEqual(stored("SUPERVISOR"));
    expect(await push("CASHIER")).toEqual(stored("CASHIER", hash));
    // One till makes the cashier a supervisor, the other has just renewed his hash.
    await change(till, "CASHIER", { role: "SUPERVISOR", ...hash });
    const person = { id: "CASHIER", name: "Eva", email: "eva@zelto.test" };
    const data = { ...person, role: "CASHIER", passwordHash: "nueva" };
    const otherTill = await openTill(backend(), store);
    // This push still says CASHIER and brings a new hash. The stored role of supervisor stands,
    // and the hash goes, too: whether one is kept depends on the role the record ends up with, not
    // on the one sent.
    expect((await otherTill.push({ entity: "users", id: "CASHIER", data })).data).toEqual({
      ...stored("CASHIER"),
      role: "SUPERVISOR",
    });
  });
});

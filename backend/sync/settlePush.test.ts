/*
 * Replaces the database function that runs after a push with one that marks the stored records,
 * then checks what the callers get back. Both tests share one backend, so the replacement holds
 * for both, and each adds businesses of its own.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestBackend, type TestBackend } from "../../testing/backend/testBackend";
import { openTill, testDish } from "./pushingTill";

// What a feature puts in order after the rows of a push, here by a function of the test's own.

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
  // The function gets the answers as an array and writes each record a second time, with
  // `isSettled` merged into its data.
  await backend.database.run(`
    create or replace function private.settle_push(p_stored private.push_answer[]) returns boolean
    language plpgsql as $$
    declare
      answer private.push_answer;
    begin
      foreach answer in array p_stored loop
        perform private.put_record(answer.tenant_id, answer.entity, answer.id,
          answer.data || '{"isSettled": true}');
      end loop;
      return true;
    end $$`);
});
afterAll(() => backend.stop());

const line = (id: string, tenant_id: string) => ({
  ...{ tenant_id, id, entity: "orderLines" },
  data: { id, tenantId: tenant_id, ...testDish },
});

test("the answers carry the records as they stand afterwards", async () => {
  const [store = ""] = await backend.addBusiness();
  const till = await openTill(backend, store);
  const answer = await till.push(line("l", store));
  expect(answer.data).toMatchObject({ isSettled: true });
  // That second write comes after the row's own, so the version in the answer has to be the later
  // one. With the earlier one, a till's next change would be based on an outdated version.
  const [stored] = await till.run<{ updated_at: string }>(
    "(select updated_at from sync_records where id = $1)",
    "l",
  );
  expect(answer.updated_at).toBe(stored?.updated_at);
});

test("whoever names another store's records learns nothing of them, and changes none", async () => {
  const [store = "", branch = ""] = await backend.addBusiness({ branches: 1 });
  const [otherStore = ""] = await backend.addBusiness();
  const secret = { id: "secreta", tenantId: branch, note: "secreto" };
  await backend.addRecord(branch, "orderLines", secret);
  const callers = [
    await openTill(backend, store, { deviceClass: "WAITER" }),
    await openTill(backend, otherStore),
  ];
  // The waiter's device belongs to the same business as the branch, the other till to a different
  // one. Each sends a row of its own in the same push, which is stored and settled although its
  // neighbour is refused.
  for (const caller of callers) {
    const [own, foreign] = await caller.pushAll([
      line("propia", caller === callers[0] ? store : otherStore),
      line("secreta", branch),
    ]);
    expect(own).toMatchObject({ data: { isSettled: true }, rejected: false });
    expect(foreign).toMatchObject({ data: null, updated_at: null, rejected: true });
  }
  // The data must equal `secret` as a whole, so this also shows that the settling passed the
  // refused row by: otherwise `isSettled` would be in it.
  const stored = await backend.database.query("select data from sync_records where id = 'secreta'");
  expect(stored).toEqual([{ data: secret }]);
});

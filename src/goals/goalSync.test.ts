import { expect, test } from "vitest";
import { runningBackend } from "../../testing/backend/runningBackends";
import { testUser } from "../../testing/records";
import { openTill, type TestTill } from "../../testing/sync/testTill";
import { SalesGoalService } from "./salesGoalService";

const backend = await runningBackend();
const march = { year: 2026, month: 3 };
const boss = testUser({ id: "boss", role: "ADMIN" });

test("of a goal that two devices set without a connection both keep the last word, whoever sends first", async () => {
  const [storeId = ""] = await backend.addBusiness();
  const first = await openTill(backend, storeId);
  const second = await openTill(backend, storeId);
  const tills = [first, second];

  // Each round the second device speaks last: once about a new goal, then about one that both know.
  for (const [round, order] of [tills, [second, first], [first, second]].entries()) {
    await set(first, 1000 + round);
    await set(second, 2000 + round);
    await syncAll(order);
    expect(await Promise.all(tills.map(targetOf))).toEqual([2000 + round, 2000 + round]);
  }
});

const storeOf = ({ storeId }: TestTill) => ({ currentStoreId: storeId, storeId });

async function set(till: TestTill, targetAmount: number): Promise<void> {
  const entry = { targetAmount, supervisorId: "boss" };
  await new SalesGoalService(till.db).saveGoal(storeOf(till), march, entry, boss);
  await new Promise((resolve) => setTimeout(resolve, 5)); // the next one is later by the clock
}

const targetOf = async (till: TestTill) =>
  (await new SalesGoalService(till.db).getStoreGoal(storeOf(till), march))?.targetAmount;

async function syncAll(tills: readonly TestTill[]): Promise<void> {
  for (let round = 0; round < 3; round++) {
    for (const till of tills) expect(await till.sync()).toMatchObject({ success: true });
  }
}

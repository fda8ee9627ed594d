import { expect, test } from "vitest";
import { testProduct } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { afterCommit } from "./afterCommit";

test("waits for the outermost transaction", async () => {
  const db = openTestDatabase();
  const seen: string[] = [];

  await db.transaction("rw", db.products, db.sales, async () => {
    await db.transaction("rw", db.products, async () => {
      await db.products.add(testProduct());
      afterCommit(() => seen.push("stored"));
    });
    seen.push("still open");
    await db.products.count();
  });

  expect(seen).toEqual(["still open", "stored"]);
});

test("does nothing when the transaction fails, and runs at once without one", async () => {
  const db = openTestDatabase();
  const seen: string[] = [];
  const failing = db.transaction("rw", db.products, async () => {
    await db.products.add(testProduct());
    afterCommit(() => seen.push("never"));
    throw new Error("no");
  });
  await expect(failing).rejects.toThrow("no");
  afterCommit(() => seen.push("at once"));
  expect(seen).toEqual(["at once"]);
});

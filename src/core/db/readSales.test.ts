import { expect, test } from "vitest";
import { testSale, testStoreId } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { readSales } from "./readSales";

test("every sale comes once, the newest first, today's before the history", async () => {
  const db = openTestDatabase();
  const times = [
    "2026-07-01T13:00:00.000Z",
    "2026-07-01T12:00:00.000Z",
    "2026-06-17T13:00:00.000Z", // exactly a fortnight before
    "2026-06-17T12:59:59.999Z",
    "2024-01-01T00:00:00.000Z",
    "antes",
  ];
  const stored = times.map((createdAt, index) => testSale({ id: `sale-${index}`, createdAt }));
  await db.sales.bulkAdd([...stored, testSale({ id: "elsewhere", tenantId: "tenant-2" })]);

  const pieces: string[][] = [];
  for await (const piece of readSales(db, testStoreId)) pieces.push(piece.map(({ id }) => id));
  // Text that is no time sorts behind every time.
  expect(pieces).toEqual([["sale-5", "sale-0", "sale-1", "sale-2", "sale-3", "sale-4"]]);

  await db.sales.delete("sale-5");
  pieces.length = 0;
  for await (const piece of readSales(db, testStoreId)) pieces.push(piece.map(({ id }) => id));
  expect(pieces).toEqual([["sale-0", "sale-1", "sale-2"], ["sale-3"], ["sale-4"]]);
});

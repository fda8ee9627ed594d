/*
 * Checks which sale is named after a start: the newest of the shift, if it is recent, older than
 * the start and not voided. Each row gives the sales, the start, the current time and the expected
 * id.
 */
import { expect, test } from "vitest";
import type { Sale } from "#core/db/records/sale";
import { testSale } from "../../../../testing/records";
import { saleBeforeStart } from "./lastSaleRules";

const at = (time: string) => `2026-07-01T${time}:00.000Z`;
const sale = (fields: Partial<Sale> = {}) =>
  testSale({ id: "newest", shiftId: "shift", createdAt: at("15:00"), ...fields });
/**
 * One minute older than the default sale. Two rows show that it doesn't step in when the newest is
 * refused.
 */
const earlier = sale({ id: "earlier", createdAt: at("14:59") });

// The sale is from 15:00. At 15:09 it is still named, but at 15:10 exactly 600,000 ms have passed
// and the limit itself is excluded.
test.each<[string, Sale[], string, string, string | undefined]>([
  ["the newest", [sale(), earlier], "15:01", "15:09", "newest"],
  ["none after ten minutes", [sale()], "15:01", "15:10", undefined],
  ["none that was made since the start", [sale(), earlier], "14:59", "15:01", undefined],
  ["none of another shift", [sale({ shiftId: "other" })], "15:01", "15:02", undefined],
  ["none that was voided", [sale({ status: "CANCELLED" }), earlier], "15:01", "15:02", undefined],
])("after a start the counter names %s", (_case, sales, startedAt, now, expected) => {
  const times = [startedAt, now].map((time) => Date.parse(at(time))) as [number, number];
  expect(saleBeforeStart(sales, "shift", ...times)?.id).toBe(expected);
});

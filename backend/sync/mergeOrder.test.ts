/*
 * Pushes two changes of one record from two tills, in one order and then in the other, and expects
 * the same end both times. Both changes name the version that the shop started with as their base,
 * so the later one reaches a server that has moved on and must be merged. A case ends with the
 * fields that have to stand, or with null where the data must be gone.
 */
import { expect, test } from "vitest";
import { describeBackend } from "../../testing/backend/describeBackend";
import { openTills, type PushedRow } from "./pushingTill";

const bread = { id: "pan", name: "Pan", price: 0.5, currentStock: 10 };
const shift = { id: "turno", status: "OPEN", cashSales: 0, expectedCash: 50, actualCash: null };
const request = { id: "solicitud", action: "CASH_WITHDRAWAL", status: "PENDING", payload: {} };

/**
 * The move is also its op_id, so -3 and -0.333 count as two sales: 10 - 3 - 0.333 = 6.667, though
 * both rows still say 10.
 */
const pushBread = (fields: object, move?: number): PushedRow => ({
  entity: "products",
  id: "pan",
  data: { ...bread, ...fields },
  ...(move && { stock_deltas: { currentStock: move, op_id: `${move}` } }),
});
const deleteBread: PushedRow = { entity: "products", id: "pan", deleted: true };
const pushShift = (fields: object): PushedRow => ({
  entity: "cashShifts",
  id: "turno",
  data: { ...shift, ...fields },
});
const pushRequest = (fields: object): PushedRow => ({
  entity: "approvalRequests",
  id: "solicitud",
  data: { ...request, ...fields },
});

describeBackend("Whichever of two pushes comes first, the record ends the same", (backend) => {
  test.for<[string, PushedRow, PushedRow, object | null]>([
    [
      "edits of two fields",
      pushBread({ price: 1 }),
      pushBread({ name: "Pan francés" }),
      { price: 1, name: "Pan francés" },
    ],
    ["two sales", pushBread({}, -3), pushBread({}, -0.333), { currentStock: 6.667 }],
    [
      "a sale and an edit",
      pushBread({}, -3),
      pushBread({ price: 1 }),
      { currentStock: 7, price: 1 },
    ],
    ["an edit and a deletion", pushBread({ price: 1 }), deleteBread, { price: 1 }],
    ["a sale and a deletion", pushBread({}, -3), deleteBread, null],
    [
      "a sale and the close of its shift",
      pushShift({ cashSales: 10, expectedCash: 60 }),
      pushShift({ cashSales: 5, expectedCash: 55, status: "CLOSED", actualCash: 54 }),
      { status: "CLOSED", actualCash: 54 },
    ],
    [
      "a rejection and an approval that was already used",
      pushRequest({ status: "REJECTED", decisionNote: "no" }),
      pushRequest({ status: "APPLIED", appliedAt: "hoy" }),
      { ...request, status: "APPLIED", appliedAt: "hoy" },
    ],
  ])("%s", async ([, one, other, end]) => {
    for (const rows of [
      [one, other],
      [other, one],
    ]) {
      // A new shop for either order, or the second round would start from the end of the first.
      const tills = await openTills(backend(), { manager: { role: "ADMIN" } });
      const start = [pushBread({}), pushShift({}), pushRequest({})];
      const versions = await tills[0].pushAll(start);
      // The answers come in the order of `start`, so the place of the record there finds its
      // version.
      const base_updated_at = versions[start.findIndex(({ id }) => id === one.id)]?.updated_at;
      for (const [index, row] of rows.entries()) {
        // Awaited one by one, since the order of arrival is what is tested.
        await tills[index]?.push({ ...row, base_updated_at });
      }
      // `run` puts this text after "from", hence the parentheses.
      const [stored] = await tills[0].run<{ data: object | null }>(
        "(select data from sync_records where id = $1)",
        one.id,
      );
      if (end) expect(stored?.data).toMatchObject(end);
      else expect(stored?.data).toBeNull();
    }
  });
});

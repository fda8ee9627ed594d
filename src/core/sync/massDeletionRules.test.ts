import { expect, test } from "vitest";
import { type AskedDeletion, massDeletionSummary, weighDeletions } from "./massDeletionRules";

type Answer = AskedDeletion["answer"];

const deletions = (count: number, answer?: Answer, fields: Partial<AskedDeletion> = {}) =>
  Array.from({ length: count }, (_, index) => ({
    ...{ storeId: "centro", entity: "products", recordId: `${answer}-${index}`, answer },
    ...fields,
  }));

test.each<[string, AskedDeletion[], number, [waiting: number, toAsk: number, refused: number]]>([
  ["24 of 25 records", deletions(24), 25, [0, 0, 0]],
  ["25 of 80", deletions(25), 80, [0, 25, 0]],
  ["25 of 100", deletions(25), 100, [0, 0, 0]],
  ["allowed ones", [...deletions(40, "APPROVED"), ...deletions(40, "APPLIED")], 80, [0, 0, 0]],
  ["few after a yes", [...deletions(40, "APPROVED"), ...deletions(24)], 80, [0, 0, 0]],
  ["one after the question", [...deletions(25, "PENDING"), ...deletions(1)], 80, [26, 0, 0]],
  [
    "a dismissal after the question",
    [...deletions(25, "PENDING"), ...deletions(1, undefined, { entity: "users" })],
    80,
    [25, 0, 0],
  ],
  [
    "after a no in one of two stores",
    [
      ...deletions(25, "REJECTED"),
      ...deletions(2),
      ...deletions(3, undefined, { storeId: "norte" }),
    ],
    80,
    [0, 0, 27],
  ],
  ["a question that was taken back", deletions(25, "FAILED"), 80, [0, 25, 0]],
])("weighs %s", (_case, given, synced, expected) => {
  const { waiting, toAsk, refused } = weighDeletions(given, synced);
  expect([waiting.length, toAsk.length, refused.length]).toEqual(expected);
});

test("says how many there are of each kind", () => {
  const ids = (count: number) => Array.from({ length: count }, String);
  const records = {
    customers: ids(1),
    products: ids(30),
    purchaseOrders: ids(1),
    stations: ids(1),
  };
  expect(massDeletionSummary(records)).toBe("Eliminar 30 productos, 1 cliente y 2 registros más");
  expect(massDeletionSummary({ stations: ids(1) })).toBe("Eliminar 1 registro");
});

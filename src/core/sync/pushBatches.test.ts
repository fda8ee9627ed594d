import { expect, test } from "vitest";
import { splitPushBatches } from "./pushBatches";

const change = (name: string, index = 0) => {
  const data = { id: String(index), name };
  const envelope = { tenant_id: "tenant-1", entity: "customers", id: data.id, data } as const;
  const noState = { entry: undefined, moves: [] };
  return { kind: "changed", key: data.id, hash: "", envelope, ...noState } as const;
};
const sizes = (names: readonly string[]) =>
  [...splitPushBatches(names.map(change))].map((batch) => batch.length);

test.each([
  ["200 small rows", Array(200).fill("a"), [200]],
  ["201 small rows", Array(201).fill("a"), [200, 1]],
  ["a row that is too long for any batch", ["a", "b".repeat(500_001), "c"], [1, 1, 1]],
  ["rows that fill a batch by their length", Array(3).fill("d".repeat(200_000)), [2, 1]],
  ["nothing", [], []],
])("%s", (_case, names, expected) => {
  expect(sizes(names)).toEqual(expected);
});

test("half an emoji or a zero character never leaves the device", () => {
  const [[row] = []] = splitPushBatches([change("Pan \ud83c de\0 yema 🍞 \\u0000")]);
  expect(row?.row.data?.name).toBe("Pan \ufffd de yema 🍞 \\u0000");
});

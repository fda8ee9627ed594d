import { expect, test } from "vitest";
import { testProduct, testTransferItem } from "../../../../testing/records";
import type { ReceptionPlanEntry } from "../transferMatchRules";
import {
  formatTransferMoney,
  itemsInOtherUnit,
  type ReceptionDecision,
  readReceived,
  transferPackagesText,
  transferReceiveBlocker,
} from "./transferReceptionRules";

const unknown: ReceptionPlanEntry = { kind: "NEW", origin: testProduct() };
const unseen: ReceptionPlanEntry = { kind: "NEW", origin: null };
const known: ReceptionPlanEntry = {
  ...{ kind: "EXISTING", destination: testProduct(), originPrice: null },
  ...{ priceDiffers: false, otherUnit: null },
};
const inBags: ReceptionPlanEntry = { ...known, otherUnit: "BOLSA" };

test.each<[string, ReceptionPlanEntry, number, ReceptionDecision, string, RegExp | undefined]>([
  ["a known product", known, 0, {}, "", undefined],
  ["more than was sent, unexplained", known, 100, {}, " ", /Revíselo o explíquelo/],
  ["more than was sent, explained", known, 100, {}, "Mandaron de más", undefined],
  ["a new one, not answered", unknown, 10, {}, "", /Regístrelo o anote 0 recibidos/],
  ["a new one, refused", unknown, 10, { register: false }, "Roto", /Regístrelo o anote 0/],
  ["a new one, registered", unknown, 10, { register: true }, "", undefined],
  ["one whose sheet isn't here", unseen, 10, { register: true }, "", /no está en este equipo/],
  ["none of it, unexplained", unknown, 0, {}, " ", /Explique en las observaciones/],
  ["none of it, explained", unknown, 0, {}, "Vino roto", undefined],
  ["none of it, registered", unknown, 0, { register: true }, "", undefined],
  ["what is counted in bags here", inBags, 10, {}, "", /aquí se cuenta en BOLSA/],
  ["none of what is counted in bags here", inBags, 0, {}, "", undefined],
])("receiving %s", (_case, entry, quantity, decision, notes, blocker) => {
  const item = testTransferItem();
  const { productId } = item;
  const plan = new Map([[productId, entry]]);
  const text = transferReceiveBlocker([item], plan, {
    received: { [productId]: quantity },
    decisions: { [productId]: decision },
    notes,
  });
  if (blocker) expect(text).toMatch(blocker);
  else expect(text).toBeUndefined();
});

test("what is counted in bags here comes in once somebody says how many it is", () => {
  const items = [testTransferItem({ productId: "bread" }), testTransferItem({ productId: "cake" })];
  const plan = new Map([
    ["bread", inBags],
    ["cake", known],
  ]);
  const { received: shelved } = readReceived(itemsInOtherUnit(items, plan), { bread: "2,5" });
  expect(shelved).toEqual({ bread: 2.5 });
  const blockerOf = (quantities: typeof shelved) =>
    transferReceiveBlocker(items, plan, { received: {}, shelved: quantities, notes: "" });
  expect(blockerOf(shelved)).toBeUndefined();
  expect(blockerOf({ bread: 7_750_001_000_000 })).toMatch(/La cantidad es muy alta/);
});

test("a thousand screws with a comma are asked for again; cheese has decimals", () => {
  const items = [testTransferItem(), testTransferItem({ productId: "cheese", unit: "KG" })];
  const [{ productId: screws } = { productId: "" }] = items;
  const read = (text: string) => readReceived(items, { [screws]: text, cheese: "1,250" });
  expect(read("1000")).toEqual({ received: { [screws]: 1000, cheese: 1.25 }, error: undefined });
  expect(read("1,000")).toEqual({
    received: { [screws]: 0, cheese: 1.25 },
    error: "Escribe los miles sin coma: 1000.",
  });
});

test("quantities in packages", () => {
  const item = testTransferItem({ packagingName: "Caja", unitsPerPackage: 12 });
  expect(transferPackagesText(item, 25)).toBe("2 Caja x12 + 1 suelta (25 unidades)");
  expect(transferPackagesText(item, 11)).toBeUndefined();
  expect(transferPackagesText(testTransferItem(), 25)).toBeUndefined();
});

test.each([
  [2.5, "S/ 2.50"],
  [0.004, "S/ 0.004"],
  [0.1234, "S/ 0.1234"],
  [10, "S/ 10.00"],
])("%d is %s", (amount, text) => {
  expect(formatTransferMoney(amount)).toBe(text);
});

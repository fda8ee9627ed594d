/*
 * Pushes products and raw materials to a backend through a till and checks which amounts are
 * stored. A new business and till are set up before each test, so the id "pan" can start afresh.
 * The last test takes its expected verdict from `itemLimitError`, so it compares the server's
 * limits with the shared rules instead of stating them again.
 */
import { beforeEach, expect, test } from "vitest";
import { itemLimitError } from "#catalog/itemLimitRules";
import { describeBackend } from "../../testing/backend/describeBackend";
import { openTill, type PushedRow, type TestTill } from "./pushingTill";

const barcode = 7_750_001_000_013;

describeBackend("A barcode in the place of a price", (backend) => {
  let store: string;
  let till: TestTill;

  beforeEach(async () => {
    [store = ""] = await backend().addBusiness();
    till = await openTill(backend(), store);
  });

  const row = (id: string, fields: object, others: Partial<PushedRow> = {}): PushedRow => ({
    ...{ entity: "products", id, data: { id, name: "Pan", ...fields } },
    ...others,
  });

  test("stays out, and the stock that was sold meanwhile comes in", async () => {
    await till.push(row("pan", { price: 0.3, costPrice: 0.1, currentStock: 40 }));
    const wrong = { price: barcode, costPrice: barcode, currentStock: 37, category: "Panes" };
    // 40 in stock less the 3 sold makes 37, the same figure the record itself carries, so both
    // ways of telling the stock agree.
    const sold = { stock_deltas: { currentStock: -3, op_id: "sale" } };
    expect(await till.push(row("pan", wrong, sold))).toMatchObject({
      data: { price: 0.3, costPrice: 0.1, currentStock: 37, category: "Panes" },
      error: null,
    });
    // Nothing is stored under "new", so there is no earlier price to keep, and the whole record is
    // refused.
    expect(await till.push(row("new", { price: barcode }))).toMatchObject({
      data: null,
      error: expect.stringContaining('"Pan" es demasiado alto'),
    });
  });

  test("is put right where it is stored already", async () => {
    // `addRecord` stores the price without a push, which would have refused it for a new product.
    await backend().addRecord(store, "products", { id: "pan", name: "Pan", price: barcode });
    const renamed = await till.push(row("pan", { name: "Pan francés", price: barcode }));
    expect(renamed).toMatchObject({ data: { name: "Pan francés", price: barcode }, error: null });
    expect(await till.push(row("pan", { price: 0.3 }))).toMatchObject({ data: { price: 0.3 } });
  });

  const size = { id: "s", name: "Chica", unitsPerPackage: 1, price: 1 };
  const promo = { price: 1, isActive: true, validFrom: null, validTo: null };
  test.for<object>([
    ...[9_999_999.99, 10_000_000].flatMap((price) => [
      { price },
      { priceUSD: price },
      { costPrice: price },
      { openingCost: price },
      { unitOfMeasure: "KG", costPerUnit: price },
      { promo: { ...promo, price } },
      { unit: "GR", packagings: [{ ...size, price }] },
    ]),
    ...[9_999.99, 10_000].flatMap((price) => [
      { unit: "GR", price },
      { unitOfMeasure: "ML", costPerUnit: price },
      { unit: "GR", promo: { ...promo, price } },
    ]),
    ...[999_999, 1_000_000].flatMap((quantity) => [
      { openingStock: quantity },
      { unitOfMeasure: "KG", minStockAlert: quantity, packageSize: quantity },
      { packagings: [{ ...size, unitsPerPackage: quantity }] },
    ]),
    ...[999_999_999, 1_000_000_000].map((openingStock) => ({ unit: "GR", openingStock })),
  ])("has the same limits on devices and here: %j", async (fields) => {
    const entity = "unitOfMeasure" in fields ? "rawMaterials" : "products";
    const { error } = await till.push(row("x", fields, { entity }));
    // Only whether there is an error is compared, not its text.
    expect(error !== null).toBe(itemLimitError(fields) !== undefined);
  });
});

/*
 * Checks how many base units a scanned invoice line brings in, given the catalog item it was
 * matched to. Builders make a line and an item from a few fields, and the tables run them through
 * presentationForLine, comparing the entry unit and the units per pack, with "?" for an unsure
 * answer. The later tests cover missing prices, and then how an earlier choice passes through
 * learnedPresentation and chosenPresentation. The fixtures are shared constants that no test
 * changes.
 */
import { expect, test } from "vitest";
import { toCents } from "#core/db/money/cents";
import type { Product, RawMaterial } from "#core/db/records/product";
import { testProduct } from "../../../../testing/records";
import type { CheckedInvoiceLine } from "../checks/scannedInvoiceRules";
import { type CatalogItem, productItem, rawMaterialItem } from "./catalogItemRules";
import {
  chosenPresentation,
  learnedPresentation,
  type Presentation,
  presentationForLine,
} from "./presentationRules";

/**
 * With a quantity of 1, the amount is also the price of one printed unit. The empty unit reads as
 * a PIECE, so a case that sets only a description depends on its words, the item and the price.
 */
const line = (fields: Partial<CheckedInvoiceLine>): CheckedInvoiceLine => ({
  ...{ index: 0, description: "", normalizedDescription: "", packQuantity: "", code: "" },
  ...{ unit: "", quantity: "1", amountCents: 100, review: false },
  ...fields,
});

/**
 * The cost of 1 hardly matters: a product counted in pieces or packets is never weighed against
 * its usual cost.
 */
const product = (name: string, fields: Partial<Product> = {}) =>
  productItem(testProduct({ name, costPrice: 1, ...fields }));

const material = (name: string, unitOfMeasure: RawMaterial["unitOfMeasure"], costPerUnit: number) =>
  rawMaterialItem({
    ...{ id: "material", tenantId: "tenant-1", name, category: "Harinas", unitOfMeasure },
    ...{ currentStock: 0, minStockAlert: 0, costPerUnit, createdAt: "", updatedAt: "" },
  });

/** "12" base units, or "?" where somebody has to say it. */
const unitsOf = ({ unitsPerPack, isUnsure }: Presentation): string =>
  isUnsure ? "?" : String(unitsPerPack);

/**
 * Being the only packaging, it also answers for a printed PK or SACO that its name doesn't match,
 * but not for BG or BO, which count as single pieces.
 */
const box = { id: "box", name: "Caja x24", unitsPerPackage: 24, price: 60 };
const bottles = product("Gaseosa", { packagings: [box] });
/**
 * Only the name mentions the 50 kilos of a sack. At S/ 130 one kilo would cost 50 times the usual
 * 2.60, while 130 / 50 = 2.60 fits exactly, so the sack wins.
 */
const kilos = material("Harina saco 50kg", "KG", 2.6);
/**
 * Kept in grams, it may also come by the kilo: 45 / 1000 = 0.045 gives 1000. At S/ 130 even the
 * kilo is 2.9 times the usual cost, beyond the limit of 1.5, so the answer is "?".
 */
const grams = material("Canela", "GR", 0.045);
/**
 * Its base unit is the packet, so PK and PQTE give 1 here where the bottles give 24.
 */
const packets = product("Galletas Soda", { unit: "PQTE", packagings: [box] });

// What suppliers print, and how many units, kilos, grams or packets one of it is. A kilo of flour costs S/ 2.60 here, a
// gram of cinnamon S/ 0.045: without a measure only the price tells kilos from sacks.
test.each<
  [printed: string, price: number, ofBottles: string, kilos: string, grams: string, packets: string]
>([
  ["NIU", 2.6, "1", "1", "?", "1"],
  ["NIU", 130, "1", "50", "?", "1"],
  ["UND", 45, "1", "?", "1000", "1"],
  ["", 2.2, "1", "1", "?", "1"],
  ["ZZ", 130, "1", "50", "?", "1"],
  ["KGM", 2.6, "?", "1", "1000", "?"],
  ["KGR", 2.6, "?", "1", "1000", "?"],
  ["Kgs.", 2.6, "?", "1", "1000", "?"],
  ["GRM", 0.01, "?", "0.001", "1", "?"],
  ["LTR", 5, "?", "?", "?", "?"],
  ["MLT", 5, "?", "?", "?", "?"],
  ["BX", 130, "24", "50", "?", "24"],
  ["CJ", 130, "24", "50", "?", "24"],
  ["CAJA", 130, "24", "50", "?", "24"],
  ["PK", 130, "24", "50", "?", "1"],
  ["PQTE", 130, "24", "50", "?", "1"],
  ["SACO", 130, "24", "50", "?", "24"],
  ["BG", 130, "1", "50", "?", "1"],
  ["BO", 5, "1", "50", "?", "1"],
  ["DOC", 12, "12", "?", "?", "12"],
  ["DZN", 12, "12", "?", "?", "12"],
  ["CEN", 100, "100", "?", "?", "100"],
  ["MIL", 1000, "1000", "?", "?", "1000"],
])("one %s at S/ %d is %s bottles, %s kg of flour, %s g of cinnamon or %s packets", (...row) => {
  const [unit, price, ...expected] = row;
  const printed = line({ unit, amountCents: toCents(price) });
  // The order of the items has to follow the columns of the table, since the results are compared
  // by position.
  const found = [bottles, kilos, grams, packets].map((item) =>
    unitsOf(presentationForLine(item, printed)),
  );
  expect(found).toEqual(expected);
});

/**
 * The "1 kg" in the name is what lets a line in KGM count pieces; without it kilos would leave the
 * number of bags unsure.
 */
const rice = product("Arroz extra 1 kg", {
  packagings: [{ ...box, name: "Caja", unitsPerPackage: 12, barcode: "B12" }],
});
const loose = product("Gaseosa 500 ml");
/**
 * The 50 belongs to each piece, so it is skipped as a pack content wherever the line repeats it,
 * and a following "CJ 24" is taken instead.
 */
const napkins = product("Servilletas x 50");
/**
 * A pack of 12 has to be entered as BOX here, because PQTE is already the base unit and can't hold
 * itself.
 */
const crackers = product("Galletas Soda paquete 6 unidades", { unit: "PQTE" });
/**
 * No pack is named, so a printed size is entered as "Empaque". For 500 ml at S/ 4.00, 4 / 0.5 = 8
 * matches the usual cost of a litre.
 */
const oil = material("Aceite", "LT", 8);
const eggs = material("Huevos caja 180", "UNIDAD", 0.5);

test.each<[string, CatalogItem, Partial<CheckedInvoiceLine>, string, string]>([
  ["its own box", bottles, { description: "GASEOSA 500ML CJ24" }, "PKG:box", "24"],
  ["a box of any size", bottles, { description: "GASEOSA CAJA X 12" }, "BOX", "12"],
  ["a pack", bottles, { description: "GASEOSA PAQ X 6" }, "PQTE", "6"],
  ["what was read apart", bottles, { packQuantity: "6" }, "BOX", "6"],
  ["what its unit says", loose, { unit: "CJ X 15" }, "BOX", "15"],
  ["no pack but a size", bottles, { description: "GASEOSA X 500 ML" }, "UND", "1"],
  ["a box that isn't known", loose, { unit: "BX" }, "UND", "?"],
  ["a printed box", rice, { description: "ARROZ EXTRA 1 KG", unit: "CAJA" }, "PKG:box", "12"],
  ["a box by its code", rice, { code: " B12 ", unit: "NIU" }, "PKG:box", "12"],
  ["kilos in bags of one", rice, { unit: "KGM" }, "UND", "1"],
  ["what its name counts", napkins, { description: "SERVILLETAS X 50" }, "UND", "1"],
  ["boxes of that", napkins, { description: "SERVILLETAS X 50 CJ 24" }, "BOX", "24"],
  ["packets", crackers, { description: "GALLETAS SODA PAQUETE 6 UNIDADES" }, "PQTE", "1"],
  ["sacks that are sold whole", product("Cemento saco"), { unit: "SACO" }, "UND", "1"],
  ["boxes of packets", crackers, { description: "SODA PAQ X 12" }, "BOX", "12"],
  ["kilos", kilos, { description: "HARINA SACO 50 KG", unit: "KG" }, "KG", "1"],
  ["smaller sacks", kilos, { description: "HARINA SACO 25 KG", amountCents: 6500 }, "Saco", "25"],
  ["bottles of oil", oil, { description: "ACEITE 5 L", unit: "BOT" }, "Empaque", "5"],
  ["half litres", oil, { description: "ACEITE 500 ML", amountCents: 400 }, "Empaque", "0.5"],
  ["eggs", eggs, { unit: "UND", amountCents: 50 }, "UNIDAD", "1"],
  ["boxes of eggs", eggs, { unit: "CJ", amountCents: 9000 }, "Caja", "180"],
])("a line counts %s", (_case, item, printed, entryUnit, units) => {
  const presentation = presentationForLine(item, line(printed));
  // The entry unit is compared even where the count is "?", because an unsure answer still
  // proposes a unit to start from.
  expect([presentation.entryUnit, unitsOf(presentation)]).toEqual([entryUnit, units]);
});

test("before a price is known, somebody says whether sacks came or kilos", () => {
  // A usual cost of zero makes every ratio infinite, so no option counts as near.
  const fresh = material("Harina saco 50kg", "KG", 0);
  // An amount that wasn't read counts as zero paid, which fits no option either.
  const unread = line({ unit: "NIU", amountCents: null });
  expect(unitsOf(presentationForLine(fresh, line({ unit: "NIU" })))).toBe("?");
  expect(unitsOf(presentationForLine(kilos, unread))).toBe("?");
  // Eggs without a pack leave a single option, which needs no price to be accepted.
  expect(unitsOf(presentationForLine(material("Huevos", "UNIDAD", 0), line({})))).toBe("1");
});

test("what somebody chose counts for the next invoice, but not against a printed measure", () => {
  // The sack of 25 differs from the 50 in the item's name, so a result of 25 can only come from
  // the choice.
  const learned = { itemType: "RAW_MATERIAL", itemId: "material", entryUnit: "Saco" } as const;
  const unitsFor = (unit: string, isPackChosen: boolean) =>
    unitsOf(
      learnedPresentation(kilos, line({ unit, amountCents: 260 }), {
        ...{ ...learned, unitsPerPack: 25, isPackChosen },
      }),
    );
  // S/ 2.60 is the usual price of one kilo, yet the chosen sack wins for NIU. KGM is a measure and
  // overrules the choice.
  expect([unitsFor("NIU", true), unitsFor("KGM", true)]).toEqual(["25", "1"]);
  expect(unitsFor("NIU", false)).toBe("1"); // worked out anew
});

test("a chosen box whose packaging was deleted stays a box", () => {
  // The item has no packaging with this id, so the entry unit has to be rebuilt from the
  // remembered count alone.
  const chosen = (unitsPerPack: number) =>
    chosenPresentation(loose, { entryUnit: "PKG:old", unitsPerPack });
  expect(chosen(24)).toMatchObject({ entryUnit: "BOX", unitsPerPack: 24 });
  expect(chosen(1)).toMatchObject({ entryUnit: "UND", unitsPerPack: 1 });
  expect(unitsOf(chosen(0))).toBe("?"); // nobody has said yet how many are in one
  // Pieces have to be whole, so half a unit is as good as no answer; only measured items accept
  // fractions.
  expect(unitsOf(chosen(1.5))).toBe("?");
});

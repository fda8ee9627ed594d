/*
 * Checks the supplier rules that need no database: comparing names, deriving ids, matching,
 * searching, validating input and seeding from receipts. Most cases are tables whose rows hold an
 * input and the exact result expected. The fixtures go through the same newSupplier that the
 * seeding uses, so the normalized names that matching relies on are derived and not typed by hand.
 * Some expected values are fixed texts on purpose, since devices must agree on them.
 */
import { expect, test } from "vitest";
import type { Supplier } from "#core/db/records/supplier";
import {
  newSupplier,
  type SupplierErrors,
  type SupplierInput,
  validateSupplierInput,
} from "./supplierInputRules";
import {
  findMatchingSupplier,
  normalizeSupplierName,
  searchSuppliers,
  supplierIdFor,
  supplierMatchKey,
} from "./supplierMatchRules";
import { seedSuppliersFromReceipts } from "./supplierSeedRules";

const ruc = "10000000006";
const otherRuc = "20100047218";

/**
 * active isn't part of the input, so it is laid over the finished record. With neither id nor
 * active given, the supplier is active and its id is "s".
 */
const supplier = (fields: SupplierInput & { id?: string; active?: boolean }): Supplier => {
  const { id = "s", active = true, ...input } = fields;
  return { ...newSupplier(id, "tenant-1", input, "2026-07-01T13:00:00.000Z"), active };
};

// Company forms are stripped from the end, repeatedly, and only after a space: "Foo SA SAC" loses
// both, while "SAC" alone and "Casa" stay whole.
test.each([
  ["Distribuidora López S.A.C.", "distribuidora lopez"],
  ["Comercial S. R. L.", "comercial"],
  ["Foo SA SAC", "foo"],
  ["Ñandú E.I.R.L.", "nandu"],
  ["SAC", "sac"],
  ["Casa", "casa"],
  [" .,- ", ""],
])("the name %o is compared as %o", (name, key) => {
  expect(normalizeSupplierName(name)).toBe(key);
});

test("every device gives a supplier the same id", () => {
  const idOf = (name: string, ruc?: string) =>
    supplierIdFor("tenant-1", supplierMatchKey(name, ruc));
  // The ids are written out because stored records carry them: a change to normalizing, to the key
  // or to the hash fails here. The second one hashes only the RUC, so neither the other name nor
  // the space in the number counts.
  expect(idOf("Distribuidora López S.A.C.")).toBe("sup-112dfa807a74b5d9");
  expect(idOf("Otro nombre", "10 000000006")).toBe("sup-2ca412fe2388f6f4");
});

// Each row gives the stored supplier, the name and RUC looked for, and whether they meet. The name
// decides only while at least one side lacks a valid RUC, so two different RUCs keep equal names
// apart.
test.each<[string, SupplierInput, string, string | undefined, boolean]>([
  ["name without company form", { legalName: "Andina SAC" }, "ANDÍNA", undefined, true],
  ["trade name", { legalName: "Inversiones X", tradeName: "Andina" }, "Andina SA", undefined, true],
  ["a RUC where the directory has none", { legalName: "Andina" }, "Andina", ruc, true],
  ["no RUC where the directory has one", { legalName: "Andina", ruc }, "Andina", undefined, true],
  ["a mistyped RUC counts as none", { legalName: "Andina", ruc }, "Andina", "123", true],
  ["the same RUC under another name", { legalName: "Andina", ruc }, "Los Andes", ruc, true],
  ["another RUC under the same name", { legalName: "Andina", ruc }, "Andina", otherRuc, false],
  ["no name", { legalName: "Andina", ruc }, " - ", undefined, false],
])("who is meant: %s", (_case, stored, name, givenRuc, isFound) => {
  const found = findMatchingSupplier([supplier(stored)], name, givenRuc);
  expect(found !== undefined).toBe(isFound);
});

test("a search finds names and the digits of a RUC, the active ones first", () => {
  const suppliers = [
    supplier({ id: "closed", legalName: "Abarrotes Ana", active: false }),
    supplier({ id: "z", legalName: "Zarate SAC", ruc }),
    supplier({ id: "n", legalName: "Inversiones SRL", tradeName: "Ñusta" }),
  ];
  const found = (text: string) => searchSuppliers(suppliers, text).map(({ id }) => id);
  // Punctuation normalizes to an empty key, which every name contains, so all are listed.
  // "Abarrotes Ana" would sort first by name but is inactive and comes last.
  expect(found(" . ")).toEqual(["n", "z", "closed"]);
  expect(found("nusta")).toEqual(["n"]);
  expect(found("000006")).toEqual(["z"]);
  // Two digits are too few to be looked up in a RUC, although this one ends in 06.
  expect(found("06")).toEqual([]);
});

// The second row breaks several fields at once, since every field has to report its own problem
// and not just the first.
test.each<[SupplierInput, SupplierErrors]>([
  [{ legalName: "Ana", ruc: "10-000000006", whatsapp: "+51 987 654 321", email: " a@b.pe " }, {}],
  [
    { legalName: " . ", ruc: "123", whatsapp: "51 4567890", email: "a@b", visitDays: [0] },
    {
      legalName: "Escribe la razón social.",
      ruc: "El RUC no es válido. Revisa sus 11 dígitos.",
      whatsapp: "El celular tiene 9 dígitos y empieza con 9.",
      email: "El correo no es válido.",
      visitDays: "Día de visita no válido.",
    },
  ],
  [
    { legalName: "Ana", leadTimeDays: 1.5, creditDays: -1, minimumOrderCents: Number.NaN },
    {
      leadTimeDays: "Usa un número entero de días.",
      creditDays: "Usa un número entero de días.",
      minimumOrderCents: "El pedido mínimo no es válido.",
    },
  ],
])("what is wrong with %o", (input, errors) => {
  expect(validateSupplierInput(input)).toEqual(errors);
});

test("receipts fill an empty directory, each supplier once and with its RUC", () => {
  const receipt = (id: string, createdAt: string, supplierName: string, supplierRuc?: string) => ({
    ...{ id, tenantId: "tenant-1", createdAt, supplierName },
    ...(supplierRuc && { supplierRuc }),
  });
  const receipts = [
    receipt("3", "2026-03", "ACME SAC", ruc),
    receipt("1", "2026-01", "Acme"),
    receipt("2", "2026-02", "Mercado"),
    receipt("4", "2026-04", " - "),
    receipt("5", "2026-05", "Mercado", "123"),
  ];
  const seeded = seedSuppliersFromReceipts("tenant-1", receipts, []);
  // Receipt 3 is handled first for its valid RUC and also settles the bare name, so the older
  // receipt 1 adds nothing and the date is that of March. The RUC "123" counts as none, which
  // makes receipt 5 the same Mercado as receipt 2. Receipt 4 has no usable name.
  expect(seeded.map(({ legalName, ruc, createdAt }) => [legalName, ruc, createdAt])).toEqual([
    ["ACME SAC", ruc, "2026-03"],
    ["Mercado", undefined, "2026-02"],
  ]);

  const [acme, market] = seeded;
  // Narrows the types: an element taken from an array may be undefined.
  if (!acme || !market) throw new Error("Nothing was seeded");
  // On the next device both were renamed long ago. One receipt names its supplier, the other one is told by the id.
  const renamed = [
    supplier({ id: "sup-random", legalName: "Los Andes" }),
    { ...market, legalName: "Mercado Central", normalizedName: "mercado central" },
  ];
  const linked = receipts.map((one) =>
    one.id === "3" || one.id === "1" ? { ...one, supplierId: "sup-random" } : one,
  );
  expect(seedSuppliersFromReceipts("tenant-1", linked, renamed)).toEqual([]);
});

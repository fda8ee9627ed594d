/*
 * Checks the rules behind the console as plain functions: finding and labelling businesses,
 * converting IGV periods, and validating and building a new tenant. The three tenants serve the
 * directory test, while `filled` is a form that passes and that later tests vary field by field.
 * Times and row keys are passed in, so the results don't depend on the clock.
 */
import { expect, test } from "vitest";
import { testTenant } from "../../../testing/records";
import {
  businessDetail,
  businessesOf,
  directoryGroupOf,
  searchBusinesses,
  sortBusinesses,
} from "./directoryRules";
import { igvPeriodFromRow, igvRowsOf } from "./igvEditorRules";
import {
  buildNewTenant,
  isTestAccountEmail,
  type NewTenantForm,
  newTenantForm,
  newTenantProblem,
  testAccessError,
  toggledKey,
  withBusinessType,
} from "./newTenantRules";

const bakery = testTenant({ id: "a", createdAt: "2026-01-01T00:00:00.000Z" });
/**
 * parentTenantId makes this a store of business "a" and not a business of its own.
 */
const branch = testTenant({ id: "b", parentTenantId: "a", storeName: "Sucursal Surco" });
const trial = testTenant({
  id: "c",
  businessName: "FIERROS SAC",
  tradeName: "Ferretería Ñaña",
  isSandbox: true,
});

test("a business is found by its names without accents, and by its branches", () => {
  const businesses = businessesOf([trial, bakery, branch]);
  expect(businesses).toHaveLength(2);
  const find = (search: string) => searchBusinesses(businesses, search).map(({ root }) => root.id);
  expect(find("panaderia")).toEqual(["a"]);
  expect(find("surco")).toEqual(["a"]);
  expect(find("nana")).toEqual(["c"]);
  // A search of nothing but blanks filters nothing.
  expect(find("  ")).toHaveLength(2);
  expect(sortBusinesses(businesses, "RECENT").map(({ root }) => root.id)).toEqual(["c", "a"]);
  // The count takes in the root: "a" and its branch make 2 tiendas, the trial alone 1 tienda in
  // the singular.
  expect(businesses.map(businessDetail)).toEqual([
    "De prueba · RUC 20601234567 · 1 tienda",
    "RUC 20601234567 · 2 tiendas",
  ]);
  // Both ids are in the set, yet the trial comes out as DEMO: being a trial outweighs being listed
  // here.
  const others = new Set(["a", "c"]);
  expect([bakery, trial].map((tenant) => directoryGroupOf(tenant, others))).toEqual([
    "OTHER",
    "DEMO",
  ]);
});

test("a typed period of IGV becomes what is stored, and back", () => {
  // The rate has a leading blank and a decimal comma and becomes "10.5"; the empty end becomes
  // null, and the blank note is left out.
  const row = { key: "1", validFrom: "2026-01-01", validUntil: "", rate: " 10,5", note: " " };
  const period = { validFrom: "2026-01-01", validUntil: null, rate: "10.5" };
  expect(igvPeriodFromRow(row)).toEqual(period);
  // The way back restores the meaning, not the typing: the rate keeps its point and the note is
  // empty. The key isn't stored, so it comes from the function passed in.
  expect(igvRowsOf([period], () => "1")).toEqual([{ ...row, rate: "10.5", note: "" }]);
});

/**
 * The names and the address carry blanks and the trade name is nothing else; the form passes all
 * the same.
 */
const filled: NewTenantForm = {
  ...newTenantForm,
  businessName: " Bodega Lima sac ",
  tradeName: " ",
  taxId: "20100070970",
  adminName: "Ana",
  adminEmail: " Ana@Bodega.pe ",
};

// The second RUC differs from the valid one only in its last digit, the check digit. The third row
// has the same RUC and passes, because a trial's isn't validated that far. The last row fails
// since the address is at bodega.pe, not x.test.
test.each<[Partial<NewTenantForm>, string | undefined]>([
  [{ taxId: "2010007097" }, "El RUC debe tener exactamente 11 dígitos numéricos."],
  [{ taxId: "20100070971" }, "El RUC no es válido. Revíselo o registre el negocio como de prueba."],
  [{ taxId: "20100070971", isSandbox: true }, undefined],
  [{ adminName: " " }, "Por favor completa los campos obligatorios."],
  [{ isSandbox: true, testAccess: true }, "El correo de una cuenta de prueba termina en @x.test"],
])("with %o: %s", (fields, problem) => {
  const found = newTenantProblem({ ...filled, ...fields }, "x.test");
  // The expected text may be just a part of the message.
  if (problem) expect(found).toContain(problem);
  else expect(found).toBeUndefined();
});

test("an account without e-mail has an address of its own domain and a password that can be typed", () => {
  // Surrounding blanks and capitals don't matter, but a dot at the start of the address does.
  expect(isTestAccountEmail(" Ferreteria@X.test ", "x.test")).toBe(true);
  expect(isTestAccountEmail(".a@x.test", "x.test")).toBe(false);
  const check = (password: string, repetition?: string) =>
    testAccessError("a@x.test", password, "x.test", repetition);
  expect(check("contraseñ")).toBeUndefined();
  expect(check("corta")).toContain("8 caracteres");
  // Only 37 characters, but ñ takes two bytes in UTF-8: 74 bytes exceed the 72 allowed.
  expect(check("ñ".repeat(37))).toContain("hasta 72");
  expect(check(" una clave")).toContain("espacios");
  expect(check("una clave", "otra clave")).toContain("no coinciden");
});

test("a new business gets its names and the modules of its trade", () => {
  // The modules are emptied first, so those found below were put there by withBusinessType.
  const form = withBusinessType({ ...filled, activeModules: [] }, "RESTAURANTE");
  const { tenant, admin } = buildNewTenant(form, "2026-07-01T12:00:00.000Z");
  // The id ends in the given time as milliseconds. The business name is trimmed and put in
  // capitals; the blank trade name falls back to the same text trimmed, with its casing kept, and
  // the store gets that too.
  expect(tenant).toMatchObject({
    id: "tenant-1782907200000",
    businessName: "BODEGA LIMA SAC",
    tradeName: "Bodega Lima sac",
    storeName: "Bodega Lima sac",
  });
  expect(tenant.activeModules?.at(-1)).toBe("SALON");
  expect(admin).toMatchObject({ email: "ana@bodega.pe", role: "ADMIN", tenantId: tenant.id });
  expect(toggledKey(["A", "B"], "A")).toEqual(["B"]);
});

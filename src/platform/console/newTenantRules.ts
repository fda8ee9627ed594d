/*
 * Holds the form for registering a business, finds the first problem in it and turns it into a
 * tenant and its administrator. The form is never changed in place: a change of trade gives a new
 * form with that trade's default modules. buildNewTenant checks nothing itself, so
 * newTenantProblem should have returned undefined for the same form before it is called. The rules
 * for test accounts also stand on their own, for accounts added outside this form.
 */
import { businessTypes } from "#admin/stores/businessTypeRules";
import type { IsoTime } from "#core/db/records/ids";
import type { BusinessType, Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import { isEmail, normalizeEmail } from "#core/emailRules";
import { isValidRuc } from "#einvoice/customerDocumentRules";
import {
  defaultModulesFor,
  type GivenModuleId,
  modulesForBusinessType,
} from "../moduleCatalogRules";

/** What somebody fills in about a new business. */
export interface NewTenantForm {
  readonly isSandbox: boolean;
  readonly businessName: string;
  readonly tradeName: string;
  readonly storeName: string;
  readonly taxId: string;
  readonly address: string;
  readonly city: string;
  readonly phone: string;
  readonly businessType: BusinessType;
  readonly activeModules: readonly string[];
  readonly paperWidth: "80mm" | "58mm";
  readonly adminName: string;
  readonly adminEmail: string;
  readonly seedCatalog: boolean;
  /** Of a trial: the administrator enters with a password that is typed here. */
  readonly testAccess: boolean;
  readonly testPassword: string;
  readonly testConfirm: string;
}

/**
 * The modules have to belong to the trade given here, so both use the same code. Changing one
 * without the other would open the form with the wrong modules ticked.
 */
export const newTenantForm: NewTenantForm = {
  isSandbox: false,
  businessName: "",
  tradeName: "",
  storeName: "",
  taxId: "",
  address: "",
  city: "Lima - Perú",
  phone: "",
  businessType: "PANADERIA",
  activeModules: defaultModulesFor("PANADERIA"),
  paperWidth: "80mm",
  adminName: "",
  adminEmail: "",
  seedCatalog: false,
  testAccess: false,
  testPassword: "",
  testConfirm: "",
};

/** Another trade brings its own modules. */
export const withBusinessType = (
  form: NewTenantForm,
  businessType: BusinessType,
): NewTenantForm => ({ ...form, businessType, activeModules: defaultModulesFor(businessType) });

/**
 * Removes the key if it is there and otherwise appends it, always in a new array: toggling "b" in
 * ["a", "b"] gives ["a"], and toggling it again gives ["a", "b"].
 */
export const toggledKey = (keys: readonly string[], key: string): string[] =>
  keys.includes(key) ? keys.filter((other) => other !== key) : [...keys, key];

/**
 * The Record type makes a module without a name a compile error. The order of the entries is the
 * order in which they are handed to modulesForBusinessType.
 */
const moduleNames: Readonly<Record<GivenModuleId, string>> = {
  POS: "Punto de venta",
  SALES: "Ventas y facturación",
  SALES_GOALS: "Metas de ventas",
  COMBOS: "Packs y combos",
  SHIFT_AUDIT: "Caja y arqueos",
  PRODUCTS: "Catálogo y precios",
  INVENTORY: "Inventario",
  RECEPTION: "Recepción de mercadería",
  TRANSFERS: "Traslados entre tiendas",
  PHYSICAL_INVENTORY: "Inventario físico",
  AUDIT_HUB: "Auditoría",
  SALES_ANALYTICS: "Ventas por período",
  PRODUCTION: "Recetas y producción",
  CRM: "Clientes",
  FIADOS: "Fiados (ventas al crédito)",
  SALON: "Salón de mesas",
  SERVICE_ORDERS: "Servicio técnico",
  WASTE: "Mermas",
  REPORTS: "Reportes financieros",
  USERS: "Personal y cajeros",
  ACCOUNTING: "Contabilidad y SIRE",
};

export const newTenantModules = (type: BusinessType) =>
  modulesForBusinessType(
    Object.entries(moduleNames).map(([key, label]) => ({ key, label })),
    type,
  );

/**
 * Partial on purpose: samplesLabel has a general text for a trade that is not listed.
 */
const samplesLabels: Readonly<Partial<Record<BusinessType, string>>> = {
  FERRETERIA: "Precargar catálogo ferretero de ejemplo",
  PANADERIA: "Precargar catálogo de panadería de ejemplo",
  MECANICA: "Precargar catálogo automotriz de ejemplo",
  GENERAL: "Precargar catálogo de seguridad y comercio general",
};
export const samplesLabel = (type: BusinessType): string =>
  samplesLabels[type] ?? "Precargar catálogo base de ejemplo";

export const newTenantTrades = businessTypes.map(({ code, label }) => ({ value: code, label }));

const ruc = /^\d{11}$/;

/** The first thing that is wrong with the form, or nothing. `testDomain`: of accounts that enter without e-mail. */
export function newTenantProblem(
  form: NewTenantForm,
  testDomain: string | null,
): string | undefined {
  const { isSandbox, taxId, testAccess, adminEmail, testPassword, testConfirm } = form;
  // Checks stop at the first problem, so the order decides which message is seen. The length of
  // the RUC comes first and holds for trials as well.
  if (!ruc.test(taxId.trim())) return "El RUC debe tener exactamente 11 dígitos numéricos.";
  // A trial may use any 11 digits; only a real business has to pass isValidRuc.
  if (!isSandbox && !isValidRuc(taxId.trim())) {
    return "El RUC no es válido. Revíselo o registre el negocio como de prueba.";
  }
  // The store name is not required because buildNewTenant falls back to the trade name. Address,
  // city and phone may stay empty.
  const required = [
    form.businessName.trim(),
    form.tradeName,
    adminEmail.trim(),
    form.adminName.trim(),
  ];
  if (required.includes("")) {
    return "Por favor completa los campos obligatorios.";
  }
  if (!isEmail(adminEmail)) return "Revisa el correo del administrador.";
  // Without a `testDomain` the test account rules are skipped, even when `testAccess` is on.
  return isSandbox && testAccess && testDomain
    ? testAccessError(adminEmail, testPassword, testDomain, testConfirm)
    : undefined;
}

export function isTestAccountEmail(address: string, domain: string): boolean {
  const clean = normalizeEmail(address);
  // `at > 0` below refuses both an address without "@", where the index is -1, and one with
  // nothing before it, where it is 0.
  const at = clean.lastIndexOf("@");
  // The pattern wants a letter or digit at both ends: "caja-1" passes and "caja-" does not. A
  // single character is enough, since the rest of the pattern is optional.
  const name = clean.slice(0, at);
  return (
    at > 0 &&
    clean.slice(at + 1) === domain &&
    name.length <= 64 &&
    /^[a-z0-9]([a-z0-9._-]*[a-z0-9])?$/.test(name)
  );
}

/** What is wrong with an account that enters without e-mail. */
export function testAccessError(
  address: string,
  password: string,
  domain: string,
  repetition?: string,
): string | undefined {
  if (!isTestAccountEmail(address, domain)) {
    return `El correo de una cuenta de prueba termina en @${domain}, por ejemplo ferreteria@${domain}.`;
  }
  if (password.length < 8) return "La clave necesita 8 caracteres o más.";
  // The upper limit counts UTF-8 bytes, while the lower one counts `length`. With "ñ" at two
  // bytes, 36 of them make 72 and pass, and 37 make 74 and are refused.
  if (utf8Length(password) > 72) return "La clave puede tener hasta 72 caracteres.";
  if (password !== password.trim()) return "La clave no puede empezar ni terminar con espacios.";
  // The repetition is compared only when the caller passes one; an empty string counts as passed.
  return repetition !== undefined && repetition !== password
    ? "Las dos claves no coinciden."
    : undefined;
}

/**
 * Spreading a string walks it by code point, so a surrogate pair arrives as one letter and counts
 * four bytes. "año" gives 1 + 2 + 1 = 4.
 */
const utf8Length = (text: string): number =>
  [...text].reduce((sum, letter) => {
    const code = letter.codePointAt(0) ?? 0;
    return sum + (code < 0x80 ? 1 : code < 0x800 ? 2 : code < 0x10000 ? 3 : 4);
  }, 0);

/** The main store of the business and its administrator. He chooses his password himself. */
export function buildNewTenant(form: NewTenantForm, now: IsoTime): { tenant: Tenant; admin: User } {
  const businessName = form.businessName.trim();
  // The names fall back in a chain: no trade name takes the business name, and no store name takes
  // the resulting trade name. Only `businessName` is stored in upper case.
  const tradeName = form.tradeName.trim() || businessName;
  // `now` must be a time that Date.parse understands, or the id ends in NaN. One second after the
  // epoch gives "tenant-1000". The same `now` gives the same ids again, and the administrator is
  // tied to the store through this one.
  const id = `tenant-${Date.parse(now)}`;
  return {
    tenant: {
      id,
      businessName: businessName.toUpperCase(),
      tradeName,
      storeName: form.storeName.trim() || tradeName,
      taxId: form.taxId.trim(),
      address: form.address.trim(),
      city: form.city.trim(),
      phone: form.phone.trim(),
      ticketSlogan:
        form.businessType === "FERRETERIA"
          ? "Materiales de construcción y herramientas de calidad"
          : "El sabor de la tradición artesanal",
      ticketFooter: "¡Gracias por su compra!",
      paperWidth: form.paperWidth,
      businessType: form.businessType,
      enableDualCurrency: false,
      exchangeRateBuy: 3.75,
      exchangeRateSell: 3.78,
      activeModules: form.activeModules,
      isSandbox: form.isSandbox,
      createdAt: now,
      updatedAt: now,
    },
    admin: {
      id: `user-${Date.parse(now)}`,
      tenantId: id,
      name: form.adminName.trim(),
      email: normalizeEmail(form.adminEmail),
      role: "ADMIN",
      createdAt: now,
    },
  };
}

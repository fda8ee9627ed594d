import type { Tenant } from "#core/db/records/tenant";
import { isLiveBilling } from "#einvoice/billingModeRules";
import { isValidRuc } from "#einvoice/customerDocumentRules";

/** What the backend, or a service of its own, decides about a store. */
type GuardedField =
  | "id"
  | "parentTenantId"
  | "isBranch"
  | "isSandbox"
  | "createdAt"
  | "updatedAt"
  | "activeModules"
  | "igvSchedule"
  | "sunatEnvironment"
  | "sunatBillingMode"
  | "sunatCertificateExpiresAt";

type Settings = Omit<Tenant, GuardedField>;

/** The settings that somebody changed. One that is there but undefined was emptied, and is removed. */
export type TenantChanges = {
  readonly [Name in keyof Settings]?: undefined extends Settings[Name]
    ? Settings[Name] | undefined
    : Settings[Name];
};

/** The form as it is typed. */
export type SettingsForm = {
  readonly [Name in SettingsField]: NonNullable<Tenant[Name]>;
};

const appearanceFields = [
  "appName",
  "storeName",
  "logoUrl",
  "brandColor",
  "currencySymbol",
] as const;
const companyFields = [
  "businessName",
  "tradeName",
  "taxId",
  "address",
  "city",
  "phone",
  "ticketSlogan",
  "ticketFooter",
  "paperWidth",
] as const;

/** What one button saves. */
export const settingsGroups = { appearance: appearanceFields, company: companyFields } as const;
export type SettingsGroup = keyof typeof settingsGroups;
export type SettingsField = (typeof settingsGroups)[SettingsGroup][number];

export const defaultCurrencySymbol = "S/";

export const settingsFormOf = (store: Tenant): SettingsForm => ({
  appName: store.appName ?? "",
  storeName: store.storeName ?? "",
  logoUrl: store.logoUrl ?? "",
  brandColor: store.brandColor ?? "amber",
  currencySymbol: store.currencySymbol ?? defaultCurrencySymbol,
  businessName: store.businessName ?? "",
  tradeName: store.tradeName ?? "",
  taxId: store.taxId ?? "",
  address: store.address ?? "",
  city: store.city ?? "",
  phone: store.phone ?? "",
  ticketSlogan: store.ticketSlogan ?? "",
  ticketFooter: store.ticketFooter ?? "",
  paperWidth: store.paperWidth ?? "80mm",
});

/**
 * What the user changed of a group, as it is stored. Only that is saved: another device may have changed the rest
 * meanwhile.
 */
export function changedSettings(
  form: SettingsForm,
  store: Tenant,
  group: SettingsGroup,
): TenantChanges {
  const before = storedSettings(settingsFormOf(store), store);
  const after = storedSettings(form, store);
  const changed = settingsGroups[group].filter((field) => after[field] !== before[field]);
  return Object.fromEntries(changed.map((field) => [field, after[field]]));
}

export const hasChangedSettings = (form: SettingsForm, store: Tenant): boolean =>
  (["appearance", "company"] as const).some(
    (group) => Object.keys(changedSettings(form, store, group)).length > 0,
  );

/** The names stand in for each other, and are never emptied. */
function storedSettings(form: SettingsForm, store: Tenant) {
  const legalName = form.businessName.trim();
  const tradeName = form.tradeName.trim();
  return {
    appName: form.appName.trim() || undefined,
    storeName: form.storeName.trim(),
    logoUrl: form.logoUrl || undefined,
    brandColor: form.brandColor,
    currencySymbol: form.currencySymbol.trim() || defaultCurrencySymbol,
    businessName: (legalName || tradeName || store.businessName).toUpperCase(),
    tradeName: tradeName || legalName || store.tradeName,
    taxId: form.taxId.trim(),
    address: form.address.trim(),
    city: form.city.trim(),
    phone: form.phone.trim(),
    ticketSlogan: form.ticketSlogan.trim(),
    ticketFooter: form.ticketFooter.trim(),
    paperWidth: form.paperWidth,
  };
}

/** A legal name that only repeats the trade name, where nobody can see or change it, goes along with it. */
export const withTradeName = (
  form: SettingsForm,
  tradeName: string,
  store: Tenant,
): Partial<SettingsForm> =>
  !isLiveBilling(store) && form.businessName.toUpperCase() === form.tradeName.toUpperCase()
    ? { tradeName, businessName: tradeName }
    : { tradeName };

/** Why the store can't have this RUC. A store that only tries things out may invent one. */
export function taxIdProblem(taxId: string, store: Tenant): string | null {
  const ruc = taxId.trim();
  if (ruc === "") {
    return store.taxId ? "El RUC ya esta registrado y no se puede quitar." : null;
  }
  if (!/^\d{11}$/.test(ruc)) return "El RUC debe tener exactamente 11 digitos numericos.";
  if (store.isSandbox || isValidRuc(ruc)) return null;
  return "El RUC no es valido. Revise sus 11 digitos.";
}

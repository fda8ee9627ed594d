import type { IsoTime, TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";

/** What the form about a further store of the business holds. */
export interface BranchForm {
  readonly storeName: string;
  readonly address: string;
  readonly city: string;
  readonly phone: string;
  readonly catalogOption: "COPY_ZERO_STOCK" | "CLEAN";
}

export const branchFormOf = ({ city, phone }: Tenant): BranchForm => ({
  storeName: "",
  address: "",
  city: city || "Lima",
  phone: phone ?? "",
  catalogOption: "COPY_ZERO_STOCK",
});

/** What keeps the store from being opened, or null. */
export function branchFormProblem({ storeName, address }: BranchForm): string | null {
  if (!storeName.trim()) return "El nombre de la nueva tienda o sucursal es obligatorio.";
  if (!address.trim()) return "La direccion de la nueva sucursal es obligatoria.";
  return null;
}

/** What a branch takes over from the store where it was opened. The rest it settles for itself. */
const sharedSettings = [
  "businessType",
  "brandColor",
  "logoUrl",
  "currencySymbol",
  "enableDualCurrency",
  "sendsToKitchen",
  "kitchenDelivery",
  "exchangeRateBuy",
  "exchangeRateSell",
  "activeModules",
  "ticketSlogan",
  "ticketFooter",
] as const satisfies readonly (keyof Tenant)[];

/** The branch as the form describes it. Its main store is that of the business, wherever the form was opened. */
export function newBranch(form: BranchForm, parent: Tenant, id: TenantId, now: IsoTime): Tenant {
  const phone = form.phone.trim() || parent.phone;
  const shared = sharedSettings.filter((setting) => parent[setting] !== undefined);
  return {
    ...Object.fromEntries(shared.map((setting) => [setting, parent[setting]])),
    id,
    parentTenantId: parent.parentTenantId || parent.id,
    isBranch: true,
    businessName: parent.businessName,
    tradeName: parent.tradeName || parent.businessName,
    storeName: form.storeName.trim(),
    ...(parent.taxId !== undefined && { taxId: parent.taxId }),
    address: form.address.trim(),
    city: form.city.trim() || "Lima",
    ...(phone !== undefined && { phone }),
    paperWidth: parent.paperWidth ?? "80mm",
    createdAt: now,
    updatedAt: now,
  };
}

/** Whoever opens a branch administers it. The password is his account's, so a device that doesn't know it is no obstacle. */
export const branchAdministrator = (user: User, storeId: TenantId, now: IsoTime): User => ({
  id: `user-${Date.parse(now)}-branch`,
  tenantId: storeId,
  name: user.name,
  email: user.email,
  ...(user.passwordHash && user.salt && { passwordHash: user.passwordHash, salt: user.salt }),
  role: "ADMIN",
  ...(user.allowedModules && { allowedModules: user.allowedModules }),
  createdAt: now,
});

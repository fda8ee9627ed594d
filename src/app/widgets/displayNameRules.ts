import type { Tenant } from "#core/db/records/tenant";

type NamedTenant = Partial<Pick<Tenant, "appName" | "tradeName" | "businessName" | "storeName">>;
type NamedStore = NamedTenant & Pick<Tenant, "parentTenantId">;

export function businessDisplayName(tenant: NamedTenant | null | undefined, fallback = ""): string {
  return firstFilled(tenant?.appName, tenant?.tradeName, tenant?.businessName) ?? fallback;
}

export function storeDisplayName(tenant: NamedTenant | null | undefined, fallback = ""): string {
  return firstFilled(tenant?.storeName) ?? businessDisplayName(tenant, fallback);
}

/** In a list of stores: a branch goes by its own name, and so does every store that shares its trade name. */
export function listedStoreName(
  store: NamedStore,
  stores: readonly NamedTenant[],
  fallback = "",
): string {
  const isShared = stores.filter(({ tradeName }) => tradeName === store.tradeName).length > 1;
  const isNamedBranch = store.parentTenantId && firstFilled(store.storeName);
  if (isShared || isNamedBranch) return storeDisplayName(store, fallback);
  return firstFilled(store.tradeName, store.businessName) ?? fallback;
}

/** Where somebody works: a branch goes by its own name, the main store by that of the business. */
export const workplaceDisplayName = (
  store: NamedStore | null | undefined,
  fallback: string,
): string =>
  store?.parentTenantId ? storeDisplayName(store, fallback) : businessDisplayName(store, fallback);

/** The first letters of the first two words: "Rosa Quispe" gives "RQ". */
export function initialsOf(name: string): string {
  const words = name.split(/\s+/).map((word) => word.replace(/^\P{L}+/u, ""));
  const initials = words.filter(Boolean).map((word) => [...word][0]);
  return initials.slice(0, 2).join("").toLocaleUpperCase("es-PE") || "US";
}

function firstFilled(...names: readonly (string | null | undefined)[]): string | undefined {
  return names.map((name) => name?.trim()).find(Boolean);
}

import type { Tenant } from "#core/db/records/tenant";

type NamedTenant = Partial<Pick<Tenant, "appName" | "tradeName" | "businessName" | "storeName">>;

export function businessDisplayName(tenant: NamedTenant | null | undefined, fallback = ""): string {
  return firstFilled(tenant?.appName, tenant?.tradeName, tenant?.businessName) ?? fallback;
}

export function storeDisplayName(tenant: NamedTenant | null | undefined, fallback = ""): string {
  return firstFilled(tenant?.storeName) ?? businessDisplayName(tenant, fallback);
}

/** "Rosa Quispe" gives "RQ", a single name its first letter. */
export function initialsOf(name: string): string {
  const words = name.trim().split(/\s+/);
  const last = words.length > 1 ? words.at(-1) : "";
  return [words[0], last]
    .map((word) => [...(word ?? "")][0] ?? "")
    .join("")
    .toLocaleUpperCase("es-PE");
}

function firstFilled(...names: readonly (string | null | undefined)[]): string | undefined {
  return names.map((name) => name?.trim()).find(Boolean);
}

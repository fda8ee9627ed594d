/*
 * Builds businesses out of a flat list of tenants and prepares them for a directory. businessesOf
 * has to run first, since searching, sorting, counting tills and the detail line take the
 * root-with-branches pairs it makes. Grouping looks at a single tenant and at a set of ids that
 * the caller supplies. Lists are returned as new arrays, so the caller's own stay untouched.
 */
import { isApprovedCaja } from "#access/deviceState/chargingRules";
import type { Terminal } from "#access/terminals/cajaRules";
import { compareTexts } from "#catalog/nameRules";
import { inTimeOrder } from "#core/calendar";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import { groupBy } from "#core/groupByRules";
import { searchText } from "#core/searchText";

/** A business with its branches. */
export interface Business {
  readonly root: Tenant;
  readonly branches: readonly Tenant[];
}

export type DirectoryGroup = "REGISTERED" | "DEMO" | "OTHER";
export type DirectorySort = "NAME" | "RECENT";

export const directoryGroups: readonly {
  readonly id: DirectoryGroup;
  readonly label: string;
  readonly sort: DirectorySort;
}[] = [
  { id: "REGISTERED", label: "Registrados", sort: "RECENT" },
  { id: "DEMO", label: "Demo", sort: "NAME" },
  { id: "OTHER", label: "Otros", sort: "NAME" },
];

export const directorySorts = [
  { value: "NAME", label: "Nombre" },
  { value: "RECENT", label: "Registro mas nuevo" },
] as const;

export function businessesOf(tenants: readonly Tenant[]): Business[] {
  // Branches are gathered by parent id, and a tenant without a parent then looks up its own. A
  // branch whose parent is absent from `tenants`, or is itself a branch, therefore appears in no
  // business.
  const branches = groupBy(
    tenants.filter(({ parentTenantId }) => parentTenantId),
    ({ parentTenantId }) => parentTenantId,
  );
  return tenants
    .filter(({ parentTenantId }) => !parentTenantId)
    .map((root) => ({ root, branches: branches.get(root.id) ?? [] }));
}

export function directoryGroupOf(
  { id, isSandbox }: Tenant,
  otherIds: ReadonlySet<TenantId>,
): DirectoryGroup {
  // Being a sandbox wins: a trial whose id is also in `otherIds` still counts as DEMO.
  if (isSandbox) return "DEMO";
  return otherIds.has(id) ? "OTHER" : "REGISTERED";
}

/** By its names and number, and by the names of its stores. */
export function searchBusinesses(businesses: readonly Business[], search: string): Business[] {
  const wanted = searchText(search);
  // A search with nothing left to look for finds every business, as a copy.
  if (!wanted) return [...businesses];
  return businesses.filter(({ root, branches }) =>
    [
      root.businessName,
      root.taxId,
      ...[root, ...branches].flatMap(({ tradeName, storeName }) => [tradeName, storeName]),
    ].some((text) => searchText(text).includes(wanted)),
  );
}

/**
 * The copy is needed because `sort` reorders in place. For RECENT the arguments are swapped, which
 * reverses the time order.
 */
export const sortBusinesses = (businesses: readonly Business[], sort: DirectorySort): Business[] =>
  [...businesses].sort((a, b) =>
    sort === "NAME"
      ? compareTexts(tenantName(a.root), tenantName(b.root))
      : inTimeOrder(b.root.createdAt ?? "", a.root.createdAt ?? ""),
  );

/**
 * `||` lets an empty name fall through to the next one, which `??` would not.
 */
export const tenantName = ({ tradeName, businessName, taxId }: Tenant): string =>
  tradeName || businessName || taxId || "";

export const devicesOfBusiness = <Device extends Pick<Terminal, "tenantId">>(
  { root, branches }: Business,
  devices: readonly Device[],
): Device[] => {
  // The null in the type only lets `includes` accept a device without a tenant.
  const ids: readonly (TenantId | null)[] = [root.id, ...branches.map(({ id }) => id)];
  return devices.filter(({ tenantId }) => ids.includes(tenantId));
};

export const countTills = (business: Business, devices: readonly Terminal[]): number =>
  devicesOfBusiness(business, devices).filter(
    ({ status, deviceClass, isUnfetched }) => !isUnfetched && isApprovedCaja(status, deviceClass),
  ).length;

/** "De prueba · RUC 20601234567 · 3 tiendas" */
export function businessDetail({ root, branches }: Business): string {
  // The root is a store too: two branches give "3 tiendas", none gives "1 tienda".
  const stores = branches.length + 1;
  return [
    root.isSandbox && "De prueba",
    `RUC ${root.taxId || "-"}`,
    `${stores} ${stores === 1 ? "tienda" : "tiendas"}`,
  ]
    .filter(Boolean)
    .join(" · ");
}

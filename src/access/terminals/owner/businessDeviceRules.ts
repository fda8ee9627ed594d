/*
 * Pure rules for grouping stores into businesses, narrowing the device list and naming stores.
 * `filterDevices` first takes the devices of the chosen business through `devicesOf`, then applies
 * search and status. The naming helpers feed both the search and the labels on screen, so a store
 * can be found by the name it is shown with.
 */
import { businessTypes } from "#admin/stores/businessTypeRules";
import { storeCardName } from "#admin/stores/storeScopeRules";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import { searchText } from "#core/searchText";
import type { Terminal } from "../cajaRules";

export type DeviceStatusFilter = "ALL" | Terminal["status"];

/** A main store or a branch; "UNASSIGNED" for devices of no business, null for all. */
export type BusinessFilter = TenantId | "UNASSIGNED" | null;

export interface DeviceFilters {
  readonly business: BusinessFilter;
  readonly search: string;
  readonly status: DeviceStatusFilter;
}

export interface Business {
  readonly root: Tenant;
  readonly branches: readonly Tenant[];
}

/** A branch whose main store isn't known stands for itself. */
export function businessesOf(tenants: readonly Tenant[]): Business[] {
  // Sorts a copy, since `sort` changes its array and the input is read-only. Roots and branches
  // are both filtered from this one, so both come out in order of name.
  const sorted = [...tenants].sort((a, b) => nameOf(a).localeCompare(nameOf(b), "es"));
  const isKnown = (id: TenantId | undefined) => tenants.some((tenant) => tenant.id === id);
  // Nesting is one level deep: a store with a known parent is no root, and branches are matched
  // against roots alone.
  return sorted
    .filter(({ parentTenantId }) => !parentTenantId || !isKnown(parentTenantId))
    .map((root) => ({
      root,
      branches: sorted.filter(({ parentTenantId }) => parentTenantId === root.id),
    }));
}

const nameOf = ({ tradeName, businessName }: Tenant): string => tradeName || businessName;

/** Those of a main store are those of its branches too. */
export function devicesOf(
  business: BusinessFilter,
  devices: readonly Terminal[],
  tenants: readonly Tenant[],
): readonly Terminal[] {
  if (business === null) return devices;
  if (business === "UNASSIGNED") return devices.filter(({ tenantId }) => !tenantId);
  // For a main store this gives its own id and those of its branches; for a branch, its id alone.
  // An id that no store has gives an empty list, and so no devices.
  const stores = tenants
    .filter(({ id, parentTenantId }) => id === business || parentTenantId === business)
    .map(({ id }) => id);
  return devices.filter(({ tenantId }) => stores.includes(tenantId ?? ""));
}

export function filterDevices(
  devices: readonly Terminal[],
  tenants: readonly Tenant[],
  { business, search, status }: DeviceFilters,
): Terminal[] {
  // Prepared once, with the same function as the texts below; comparing a raw search with prepared
  // texts would miss matches.
  const wanted = searchText(search);
  return devicesOf(business, devices, tenants).filter((device) => {
    const tenant = tenants.find(({ id }) => id === device.tenantId);
    // Each text is searched on its own, so a search can't match across the fingerprint and the
    // name. "Sin asignar" depends on whether a tenant was found, and makes devices without a store
    // searchable by those words.
    const texts = [
      device.fingerprint,
      device.deviceName,
      device.hardwareSummary,
      tenant ? `${fullStoreName(tenant)} ${tenant.businessName}` : "Sin asignar",
    ];
    const isFound = texts.some((text) => searchText(text).includes(wanted));
    return isFound && (status === "ALL" || device.status === status);
  });
}

/**
 * Several statuses are added together: a device has one status, so it counts once at most.
 */
export const countStatus = (
  devices: readonly Terminal[],
  ...statuses: readonly Terminal["status"][]
): number => devices.filter(({ status }) => statuses.includes(status)).length;

export const businessTypeLabel = ({ businessType }: Pick<Tenant, "businessType">): string =>
  businessTypes.find(({ code }) => code === businessType)?.label ?? "Comercio";

/** A main store and its branches share the name of their business. */
export function fullStoreName(store: Tenant): string {
  const name = nameOf(store);
  const own = storeCardName(store);
  return own === name ? name : `${name} · ${own}`;
}

export const tenantOptions = (tenants: readonly Tenant[]) =>
  tenants.map((tenant) => ({
    value: tenant.id,
    label: `${fullStoreName(tenant)} (${businessTypeLabel(tenant)})`,
  }));

import { chainRootId } from "#admin/stores/storeScopeRules";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import { listBusinessKeys } from "#core/device/businessKeys";
import {
  type DeviceState,
  readBusinessDeviceState,
  readDeviceState,
} from "#core/device/deviceState";
import { canAdministerStore, sameStoreGroup } from "./storeAccessRules";

type Store = Pick<Tenant, "id" | "parentTenantId">;
type Person = Pick<User, "role" | "tenantId">;

/** The store for which this device is approved in the person's business, with the identity that it has there. */
export function approvedDeviceTenantFor(
  user: Pick<Person, "tenantId">,
  stores: readonly Store[],
): TenantId | null {
  const businessId = chainRootId(user.tenantId, stores);
  return listBusinessKeys().includes(businessId)
    ? approvedStore(readBusinessDeviceState(businessId))
    : null;
}

/** The store for which whoever signs in works here: on an approved device the device's, whatever his own is. */
export function deviceStoreFor(user: Person, stores: readonly Store[]): TenantId | null {
  if (user.role === "SUPERADMIN") return null;
  const storeId = approvedDeviceTenantFor(user, stores) ?? approvedStore(readDeviceState());
  return storeId && sameStoreGroup(user.tenantId, storeId, stores) ? storeId : null;
}

/** May he work for the store on this device? */
export const mayWorkHereFor = (
  user: Person,
  storeId: TenantId,
  stores: readonly Store[],
): boolean => canAdministerStore(user, storeId, stores) || deviceStoreFor(user, stores) === storeId;

const approvedStore = (state: DeviceState | null): TenantId | null =>
  state?.status === "APPROVED" ? state.tenantId : null;

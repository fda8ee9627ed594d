import { countOf, membersOf } from "#access/terminals/cajaRules";
import type { IsoTime, TenantId } from "#core/db/records/ids";

/** How the platform stands, in numbers. */
export interface PlatformMetrics {
  readonly generatedAt: IsoTime | null;
  readonly stores: readonly StoreSync[];
  readonly devices: {
    readonly approved: number;
    readonly pending: number;
    readonly offline24h: number;
  };
  readonly modules: readonly { readonly module: string; readonly tenants: number }[];
}

export interface StoreSync {
  readonly tenantId: TenantId;
  readonly tradeName: string;
  readonly parentTenantId: TenantId | null;
  readonly lastSyncAt: IsoTime | null;
}

const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);
const textOf = (value: unknown): string => (typeof value === "string" ? value : "");

export function parsePlatformMetrics(answer: unknown): PlatformMetrics {
  const { generatedAt, stores, devices, modules } = membersOf(answer);
  const { approved, pending, offline24h } = membersOf(devices);
  return {
    generatedAt: textOf(generatedAt) || null,
    stores: listOf(stores).map((entry) => {
      const { tenantId, tradeName, parentTenantId, lastSyncAt } = membersOf(entry);
      return {
        tenantId: textOf(tenantId),
        tradeName: textOf(tradeName),
        parentTenantId: textOf(parentTenantId) || null,
        lastSyncAt: textOf(lastSyncAt) || null,
      };
    }),
    devices: {
      approved: countOf(approved),
      pending: countOf(pending),
      offline24h: countOf(offline24h),
    },
    modules: listOf(modules).map((entry) => {
      const { module, tenants } = membersOf(entry);
      return { module: textOf(module), tenants: countOf(tenants) };
    }),
  };
}

export type StoreSyncStatus = "OK" | "LATE" | "NEVER";
const lateMs = 86_400_000;

export function storeSyncStatus(lastSyncAt: IsoTime | null, now: number): StoreSyncStatus {
  const age = now - Date.parse(lastSyncAt ?? "");
  if (Number.isNaN(age)) return "NEVER";
  return age > lateMs ? "LATE" : "OK";
}

export const countLateStores = (stores: readonly StoreSync[], now: number): number =>
  stores.filter(({ lastSyncAt }) => storeSyncStatus(lastSyncAt, now) !== "OK").length;

import type { LocalDatabase } from "./localDatabase";
import { type RecordEnvelope, stockOf } from "./recordEnvelope";
import type { TenantId } from "./records/ids";
import type { SyncStateEntry } from "./records/syncBookkeeping";
import type { AnyRecord } from "./secretFields";
import { stableHash } from "./stableHash";
import { stockEntities } from "./syncedEntities";

export const syncStateKey = (entity: string, storeId: TenantId, recordId: string): string =>
  `${entity}:${storeId}:${recordId}`;

export const envelopeKey = (row: Pick<RecordEnvelope, "tenant_id" | "id"> & { entity: string }) =>
  syncStateKey(row.entity, row.tenant_id, row.id);

/** The entry that says: the backend holds exactly this. */
export function syncStateFromEnvelope(envelope: RecordEnvelope): SyncStateEntry {
  const { entity, tenant_id, id, data } = envelope;
  const baseStock = stockEntities.includes(entity) ? stockOf(data) : undefined;
  return {
    key: syncStateKey(entity, tenant_id, id),
    tenantId: tenant_id,
    entity,
    recordId: id,
    hash: stableHash(data),
    ...(baseStock !== undefined && { baseStock }),
  };
}

export const withCloudUpdatedAt = (
  entry: SyncStateEntry,
  updatedAt: string | null | undefined,
): SyncStateEntry => (updatedAt ? { ...entry, cloudUpdatedAt: updatedAt } : entry);

/** Does the backend hold the record as it is here? Not while a change of it is on its way. */
export const isInSync = (entry: SyncStateEntry | undefined, data: AnyRecord): boolean =>
  entry !== undefined && entry.stockOpId === undefined && entry.hash === stableHash(data);

export async function loadSyncStates(
  db: LocalDatabase,
  storeIds: readonly TenantId[],
): Promise<Map<string, SyncStateEntry>> {
  if (storeIds.length === 0) return new Map();
  const entries = await db.syncState.where("tenantId").anyOf(storeIds).toArray();
  return new Map(entries.map((entry) => [entry.key, entry]));
}

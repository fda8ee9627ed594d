import type { LocalDatabase } from "./localDatabase";
import type { TenantId } from "./records/ids";
import { type AnyRecord, stripSecrets } from "./secretFields";
import { childEntities, syncedEntities, type TrackedEntity } from "./syncedEntities";

/** One record on its way between devices. The names of its members are the backend's. */
export interface RecordEnvelope {
  /** The store that the record belongs to. */
  readonly tenant_id: TenantId;
  readonly entity: TrackedEntity;
  readonly id: string;
  readonly data: AnyRecord;
}

/** Every record of these stores that travels, in the order in which records are sent. */
export async function collectEnvelopes(
  db: LocalDatabase,
  storeIds: readonly TenantId[],
): Promise<RecordEnvelope[]> {
  const envelopes: RecordEnvelope[] = [];
  const storeByRecord = new Map<string, TenantId>();

  for (const entity of syncedEntities) {
    for (const record of await readAll(db, entity)) {
      const storeId = record.tenantId as TenantId;
      if (!storeIds.includes(storeId)) continue;
      storeByRecord.set(`${entity}:${record.id}`, storeId);
      envelopes.push(envelopeOf(entity, storeId, record));
    }
  }
  for (const { entity, parentEntity, parentKey } of childEntities) {
    for (const record of await readAll(db, entity)) {
      const storeId = storeByRecord.get(`${parentEntity}:${record[parentKey]}`);
      if (storeId) envelopes.push(envelopeOf(entity, storeId, record));
    }
  }
  const stores = await db.tenants.where("id").anyOf(storeIds).toArray();
  return [...envelopes, ...stores.map((store) => envelopeOf("tenants", store.id, { ...store }))];
}

const readAll = (db: LocalDatabase, entity: TrackedEntity): Promise<AnyRecord[]> =>
  db.table(entity).toArray();

export const envelopeOf = (
  entity: TrackedEntity,
  storeId: TenantId,
  record: AnyRecord,
): RecordEnvelope => ({
  tenant_id: storeId,
  entity,
  id: record.id,
  data: stripSecrets(entity, record),
});

/** Is this content the record that its envelope names? What isn't is never written here. */
export function matchesEnvelope(
  data: Readonly<Record<string, unknown>> | null,
  storeId: TenantId,
  id: string,
): boolean {
  if (!data) return true;
  return data.id === id && (data.tenantId === undefined || data.tenantId === storeId);
}

export function stockOf(record: Readonly<Record<string, unknown>> | undefined): number | undefined {
  const stock = record?.currentStock;
  return typeof stock === "number" && Number.isFinite(stock) ? stock : undefined;
}

import type { Collection, Table } from "dexie";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { AnyRecord } from "#core/db/secretFields";
import { childEntities, type TrackedEntity } from "#core/db/syncedEntities";

/** Lines of a sale or of a recipe have no store of their own: they belong to the store of their parent. */
export const parentOf = (entity: TrackedEntity) =>
  childEntities.find((child) => child.entity === entity);

/** The tables that `storesOf` reads besides the records themselves. */
export const parentTables = (entity: TrackedEntity): readonly TrackedEntity[] => {
  const parent = parentOf(entity);
  return parent ? [parent.parentEntity] : [];
};

/** The store of each record; undefined where it has none that is known. */
export async function storesOf(
  db: LocalDatabase,
  entity: TrackedEntity,
  records: readonly (AnyRecord | undefined)[],
): Promise<(TenantId | undefined)[]> {
  const parent = parentOf(entity);
  if (!parent) return records.map((record) => record && ownStore(entity, record));

  const parentIds = records.map((record) => String(record?.[parent.parentKey] ?? ""));
  const parents: (AnyRecord | undefined)[] = await db.table(parent.parentEntity).bulkGet(parentIds);
  return parents.map((found) => found && ownStore(parent.parentEntity, found));
}

export function ownStore(entity: TrackedEntity, record: AnyRecord): TenantId | undefined {
  if (entity === "tenants") return record.id;
  return typeof record.tenantId === "string" ? record.tenantId : undefined;
}

/** The records of these stores. Not every table has an index over them. */
export function recordsOfStores(
  db: LocalDatabase,
  table: string,
  storeIds: readonly TenantId[],
): Collection<AnyRecord, string> {
  const records: Table<AnyRecord, string> = db.table(table);
  if ("tenantId" in records.schema.idxByName) return records.where("tenantId").anyOf(storeIds);
  return records.filter((record) => storeIds.includes(record.tenantId as TenantId));
}

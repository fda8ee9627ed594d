import type { DBCoreMutateRequest, DBCoreTable, Dexie } from "dexie";
import { noteChanges } from "./noteChanges";
import type { DeleteMark } from "./records/syncBookkeeping";
import { isTrackedEntity, type TrackedEntity } from "./syncedEntities";

export const deleteMarkKey = (entity: string, recordId: string): string => `${entity}:${recordId}`;

/** Every deletion of a record that travels leaves a mark. */
export function trackDeletes(db: Dexie): void {
  noteChanges(db, {
    name: "deleteMarks",
    keptIn: "syncDeletes",
    isNoted: isTrackedEntity,
    notesOf: (entity, table, request) =>
      isDeletion(request) ? marksOf(entity, table, request) : null,
  });
}

type Deletion = Extract<DBCoreMutateRequest, { type: "delete" | "deleteRange" }>;

const isDeletion = (request: DBCoreMutateRequest): request is Deletion =>
  request.type === "delete" || request.type === "deleteRange";

async function marksOf(
  entity: TrackedEntity,
  table: DBCoreTable,
  request: Deletion,
): Promise<DeleteMark[]> {
  const deletedAt = new Date().toISOString();
  const rows = await rowsToDelete(table, request);
  return rows.map((row) => {
    const recordId = String(row.id);
    const tenantId = typeof row.tenantId === "string" ? row.tenantId : null;
    return { key: deleteMarkKey(entity, recordId), entity, recordId, tenantId, deletedAt };
  });
}

type Row = Record<string, unknown>;

async function rowsToDelete(table: DBCoreTable, request: Deletion): Promise<Row[]> {
  const { trans } = request;
  if (request.type === "delete") {
    const rows: (Row | undefined)[] = await table.getMany({ trans, keys: request.keys });
    return rows.filter((row) => row !== undefined);
  }
  const query = { index: table.schema.primaryKey, range: request.range };
  return (await table.query({ trans, values: true, query })).result;
}

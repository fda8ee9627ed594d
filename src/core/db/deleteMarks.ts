import type { DBCore, DBCoreMutateRequest, DBCoreTable, DBCoreTransaction, Dexie } from "dexie";
import type { DeleteMark } from "./records/syncBookkeeping";
import { isTrackedEntity, type TrackedEntity } from "./syncedEntities";

export const deleteMarkKey = (entity: string, recordId: string): string => `${entity}:${recordId}`;

/**
 * Every deletion of a record that travels leaves a mark, in the deleting transaction itself: a power cut can't
 * keep one without the other. What sync deletes leaves none; its transactions are known by `syncState`.
 */
export function trackDeletes(db: Dexie): void {
  // Below Dexie's own layers: those lose track of their transaction when one above them waits.
  db.use({ stack: "dbcore", name: "deleteMarks", level: -10, create: withDeleteMarks });
}

function withDeleteMarks(core: DBCore): DBCore {
  const bySync = new WeakSet<DBCoreTransaction>();
  return {
    ...core,
    transaction(tables, mode, options) {
      const isSync = tables.includes("syncState");
      const leavesMarks = mode === "readwrite" && !isSync && tables.some(isTrackedEntity);
      const scope =
        leavesMarks && !tables.includes("syncDeletes") ? [...tables, "syncDeletes"] : tables;
      const transaction = core.transaction(scope, mode, options);
      if (isSync) bySync.add(transaction);
      return transaction;
    },
    table(name) {
      const table = core.table(name);
      if (!isTrackedEntity(name)) return table;
      return {
        ...table,
        async mutate(request) {
          if (!isDeletion(request) || bySync.has(request.trans)) return table.mutate(request);
          const marks = await marksOf(name, table, request);
          const answer = await table.mutate(request);
          await core
            .table("syncDeletes")
            .mutate({ type: "put", trans: request.trans, values: marks });
          return answer;
        },
      };
    },
  };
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

import type { DBCoreMutateRequest, DBCoreTable, DBCoreTransaction, Dexie } from "dexie";
import type { TrackedEntity } from "./syncedEntities";

interface ChangeNotes {
  readonly name: string;
  /** The table that keeps the notes. */
  readonly keptIn: string;
  readonly isNoted: (table: string) => table is TrackedEntity;
  /** Reads what is to be noted of a change before it happens. Null for a change of which nothing ever is. */
  readonly notesOf: (
    entity: TrackedEntity,
    table: DBCoreTable,
    request: DBCoreMutateRequest,
  ) => Promise<readonly object[]> | null;
}

/**
 * Notes changes in the changing transaction itself: a power cut can't keep one without the other. What sync writes is
 * never noted; its transactions are known by `syncState`.
 */
export function noteChanges(db: Dexie, { name, keptIn, isNoted, notesOf }: ChangeNotes): void {
  const bySync = new WeakSet<DBCoreTransaction>();
  db.use({
    stack: "dbcore",
    name,
    level: -10, // below Dexie's own layers: those lose track of their transaction when one above them waits
    create: (core) => ({
      ...core,
      transaction(tables, mode, options) {
        const isSync = tables.includes("syncState");
        const leavesNotes = mode === "readwrite" && !isSync && tables.some(isNoted);
        const scope = leavesNotes && !tables.includes(keptIn) ? [...tables, keptIn] : tables;
        const transaction = core.transaction(scope, mode, options);
        if (isSync) bySync.add(transaction);
        return transaction;
      },
      table(tableName) {
        const table = core.table(tableName);
        if (!isNoted(tableName)) return table;
        return {
          ...table,
          async mutate(request) {
            const { trans } = request;
            const reading = bySync.has(trans) ? null : notesOf(tableName, table, request);
            if (!reading) return table.mutate(request);
            const values = await reading;
            const answer = await table.mutate(request);
            if (values.length > 0) {
              await core.table(keptIn).mutate({ type: "put", trans, values });
            }
            return answer;
          },
        };
      },
    }),
  });
}

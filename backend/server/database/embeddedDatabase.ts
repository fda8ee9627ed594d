import { fdatasyncSync } from "node:fs";
import { PGlite, type Transaction } from "@electric-sql/pglite";
import type { Connection, Database, Row, SqlValue } from "./database";

/** The database inside this process. Its folder must belong to this process alone (`lockFolder`). */
export async function openEmbeddedDatabase(folder: string): Promise<Database> {
  // As it comes, PGlite never asks the disk to keep a commit: a power cut would lose sales that the
  // tills were told are stored. It has the switch, but its file system lacks the function.
  const startParams = PGlite.defaultStartParams.filter((parameter) => parameter !== "-F");
  const db = await PGlite.create(folder, {
    startParams: [...startParams, "-c", "wal_sync_method=fsync", "-c", "timezone=UTC"],
  });
  Object.assign(db.Module.FS.filesystems.NODEFS.stream_ops, {
    fsync: (stream: { nfd: number }) => {
      fdatasyncSync(stream.nfd);
      return 0;
    },
  });

  return {
    ...connectionOf(db),
    transaction: (work) => db.transaction((transaction) => work(connectionOf(transaction))),
    listen: async (channel, onNotice) => {
      await db.listen(channel, onNotice);
    },
    close: () => db.close(),
  };
}

const connectionOf = (db: PGlite | Transaction): Connection => ({
  query: async <R extends Row>(sql: string, values: readonly SqlValue[] = []) =>
    (await db.query<R>(sql, [...values])).rows,
  run: async (script) => {
    await db.exec(script);
  },
});

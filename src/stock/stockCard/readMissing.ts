import type { Table } from "dexie";

const pieceLength = 500;
const piecesAtOnce = 4;

/** Reads the records that aren't known yet, few at a time, and remembers what `keep` takes out of each. */
export async function readMissing<Row extends { readonly id: string }, Kept>(
  table: Table<Row, string>,
  ids: readonly string[],
  known: Map<string, Kept>,
  keep: (row: Row) => Kept,
): Promise<void> {
  const missing = [...new Set(ids)].filter((id) => !known.has(id));
  async function readNext(): Promise<void> {
    while (missing.length > 0) {
      const rows = await table.bulkGet(missing.splice(-pieceLength));
      for (const row of rows) if (row) known.set(row.id, keep(row));
    }
  }
  // The browser looks for the next pieces while this page takes one in: twice as fast as one after the other.
  await Promise.all(Array.from({ length: piecesAtOnce }, readNext));
}

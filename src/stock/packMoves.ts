import type { LocalDatabase } from "#core/db/localDatabase";
import type { IsoTime, ProductId, TenantId } from "#core/db/records/ids";
import { generateUuid } from "#core/uuid";
import type { MovedUnits } from "./takenBackStock";

const notesOf = (storeId: TenantId) => `pack-move:${storeId}:`;

/**
 * Remembers what packing in advance moved here: no record tells it, and a count that is under way has to know. Belongs in
 * the transaction that moves the stock, which must name `appMeta`.
 */
export async function notePackMove(
  db: LocalDatabase,
  storeId: TenantId,
  at: IsoTime,
  moved: MovedUnits,
): Promise<void> {
  const key = `${notesOf(storeId)}${at}:${generateUuid()}`;
  await db.appMeta.put({ key, value: JSON.stringify(moved), updatedAt: at });
}

export async function packMovesSince(
  db: LocalDatabase,
  storeId: TenantId,
  time: IsoTime,
): Promise<{ readonly productId: ProductId; readonly at: IsoTime; readonly by: number }[]> {
  const prefix = notesOf(storeId);
  const notes = await db.appMeta
    .where("key")
    .between(`${prefix}${time}\uffff`, `${prefix}\uffff`)
    .toArray();
  return notes.flatMap(({ value, updatedAt: at }) =>
    Object.entries(JSON.parse(value) as MovedUnits).map(([productId, by]) => ({
      productId,
      at,
      by,
    })),
  );
}

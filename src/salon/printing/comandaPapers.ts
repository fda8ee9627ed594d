import type { LocalDatabase } from "#core/db/localDatabase";
import type { IsoTime, TenantId } from "#core/db/records/ids";
import { comandaPaperPrefix } from "#core/db/syncMeta";
import { generateUuid } from "#core/uuid";
import type { PrintBlock } from "#documents/tickets/printBlockRules";
import { kitchenPrintWindowMs } from "../kitchen/kitchenTicketRules";

/** What this device has to put on paper for all kitchens. Somebody carries it over. */
export interface ComandaPaper {
  readonly id: string;
  readonly blocks: readonly PrintBlock[];
}

/** Nobody cooks what was ordered longer ago. */
const oldestShown = (now: IsoTime): IsoTime =>
  new Date(Date.parse(now) - kitchenPrintWindowMs).toISOString();

/** Belongs in the transaction that marks the dishes: a page that dies loses none of them. */
export async function notePaper(
  db: LocalDatabase,
  storeId: TenantId,
  blocks: readonly PrintBlock[],
  now: IsoTime,
): Promise<ComandaPaper> {
  const id = comandaPaperPrefix(storeId) + generateUuid();
  const older = db.appMeta.where("key").startsWith(comandaPaperPrefix(storeId));
  await older.filter(({ updatedAt }) => updatedAt < oldestShown(now)).delete();
  await db.appMeta.add({ key: id, value: JSON.stringify(blocks), updatedAt: now });
  return { id, blocks };
}

/** The comandas of this device that nobody has printed or closed yet. */
export class ComandaPapers {
  constructor(private readonly db: LocalDatabase) {}

  /** The oldest first. */
  async getLeft(storeId: TenantId, now: IsoTime): Promise<ComandaPaper[]> {
    const notes = await this.db.appMeta
      .where("key")
      .startsWith(comandaPaperPrefix(storeId))
      .sortBy("updatedAt");
    return notes
      .filter(({ updatedAt }) => updatedAt >= oldestShown(now))
      .map(({ key, value }) => ({ id: key, blocks: JSON.parse(value) as PrintBlock[] }));
  }

  async finish(paperId: string): Promise<void> {
    await this.db.appMeta.delete(paperId);
  }
}

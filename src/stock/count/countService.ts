import { inTimeOrder } from "#core/calendar";
import type { LocalDatabase } from "#core/db/localDatabase";
import { openCountPrefix } from "#core/db/openCount";
import type { ProductId, TenantId } from "#core/db/records/ids";
import type { CountScope, PhysicalInventorySession } from "#core/db/records/stock";
import { withBooksWhenCounted } from "./booksWhenCounted";
import type { CountEntries, CountEntry, CountItem } from "./countRules";

/** What is counted, by whom and why. */
export interface CountDetails {
  readonly scope: CountScope;
  readonly auditorName: string;
  readonly notes?: string | undefined;
}

export interface OpenCount {
  readonly details?: CountDetails | undefined;
  readonly entries: CountEntries;
}

/** The record of a count without its lines: one of a whole store weighs up to 1 MB. */
export type CountHeader = Omit<PhysicalInventorySession, "items">;

/**
 * Counts that are under way on this device, and the records of those that are finished. A count takes hours: each
 * entry is kept as soon as it is made.
 */
export class CountService {
  constructor(private readonly db: LocalDatabase) {}

  async readOpenCount(storeId: TenantId): Promise<OpenCount> {
    const prefix = openCountPrefix(storeId);
    const notes = await this.db.appMeta.where("key").startsWith(prefix).toArray();
    const entries = new Map<ProductId, CountEntry>();
    let details: CountDetails | undefined;
    for (const { key, value } of notes) {
      if (key === prefix) details = JSON.parse(value);
      else entries.set(key.slice(prefix.length), JSON.parse(value));
    }
    return { details, entries };
  }

  /** Without an entry nobody has counted the product. */
  keepEntry(storeId: TenantId, productId: ProductId, entry: CountEntry | undefined): Promise<void> {
    const key = openCountPrefix(storeId) + productId;
    return entry ? this.#keep(key, entry) : this.db.appMeta.delete(key);
  }

  /** Forgets what was counted before. */
  async startCount(storeId: TenantId, details: CountDetails): Promise<void> {
    const prefix = openCountPrefix(storeId);
    await this.db.transaction("rw", this.db.appMeta, async () => {
      await this.db.appMeta.where("key").startsWith(prefix).delete();
      await this.#keep(prefix, details);
    });
  }

  /** What the books say today about the moments in which these were counted. */
  withBooksWhenCounted(
    storeId: TenantId,
    items: readonly CountItem[],
  ): Promise<readonly CountItem[]> {
    return withBooksWhenCounted(this.db, storeId, items);
  }

  async #keep(key: string, value: object): Promise<void> {
    const updatedAt = new Date().toISOString();
    await this.db.appMeta.put({ key, value: JSON.stringify(value), updatedAt });
  }

  /** The counts made in this store, the newest first. */
  async getHistory(storeId: TenantId): Promise<CountHeader[]> {
    const counts: CountHeader[] = [];
    await this.eachCount(storeId, ({ items: _, ...header }) => counts.push(header));
    return counts.sort((a, b) => inTimeOrder(b.createdAt, a.createdAt));
  }

  async getCount(id: string): Promise<PhysicalInventorySession | undefined> {
    return this.db.physicalInventorySessions.get(id);
  }

  /** Shows the store's counts one by one: all at once would fill the memory of a phone. */
  eachCount(storeId: TenantId, visit: (count: PhysicalInventorySession) => void): Promise<void> {
    return this.db.physicalInventorySessions.where("storeId").equals(storeId).each(visit);
  }
}

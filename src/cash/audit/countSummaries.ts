import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import { letScreenAnswer } from "#core/inTurns";
import { type CountSummary, lastMadeFirst } from "./auditDatasetRules";

/** The counts of the shelves. A finished one never changes and can be a megabyte: each is read once, and not kept whole. */
export class CountSummaries {
  readonly #known = new Map<string, CountSummary>();

  constructor(private readonly db: LocalDatabase) {}

  async load(storeIds: readonly TenantId[]): Promise<CountSummary[]> {
    const { physicalInventorySessions } = this.db;
    const ids = await physicalInventorySessions.where("storeId").anyOf(storeIds).primaryKeys();
    for (const id of ids) {
      if (this.#known.has(id)) continue;
      const session = await physicalInventorySessions.get(id);
      if (!session) continue;
      const { items, ...summary } = session;
      this.#known.set(id, { ...summary, itemCount: items?.length ?? 0 });
      await letScreenAnswer();
    }
    return lastMadeFirst(ids.flatMap((id) => this.#known.get(id) ?? []));
  }
}

import type { Table } from "dexie";
import type { StoreRecord, TenantId } from "#core/db/records/ids";
import { watchTable } from "./watchTable";

export interface RecordSource<Row extends StoreRecord> {
  readonly table: Table<Row, string>;
  /** Reads all records of a store in one or several pieces, in the order of the list. */
  readonly read: (storeId: TenantId) => AsyncIterable<readonly Row[]>;
  /** Where the newest record comes first. Without it new ones come last. */
  readonly timeOf?: (row: Row) => string;
  /** For a list in another order than that of time: a renamed record moves. */
  readonly compare?: (a: Row, b: Row) => number;
  /** Adds what the stored record itself may lack. */
  readonly complete?: (row: Row) => Row | Promise<Row>;
}

export interface RecordList<Row> {
  readonly storeId: TenantId | null;
  readonly rows: readonly Row[];
  /** Some are here / all are here. */
  readonly hasFirst: boolean;
  readonly hasAll: boolean;
}

export const emptyRecordList: RecordList<never> = {
  storeId: null,
  rows: [],
  hasFirst: false,
  hasAll: false,
};

/**
 * The records of one kind that a store has, kept in memory as they are stored. It is read whole once; from then on only
 * what changed, so that a sale costs the same in a store's first week and in its tenth year.
 */
export class StoreRecords<Row extends StoreRecord> {
  #list: RecordList<Row> = emptyRecordList;
  #changedIds = new Set<string>();
  #mustReadAll = false;
  #work: Promise<void> = Promise.resolve();
  readonly #watchers = new Set<() => void>();

  constructor(private readonly source: RecordSource<Row>) {}

  readonly list = (): RecordList<Row> => this.#list;

  readonly subscribe = (onChange: () => void): (() => void) => {
    this.#watchers.add(onChange);
    return () => this.#watchers.delete(onChange);
  };

  /** Shows this store's records until the returned function is called. */
  open(storeId: TenantId): () => void {
    this.#show({ ...emptyRecordList, storeId });
    this.#mustReadAll = true;
    const stopWatching = watchTable(this.source.table, (ids) => {
      for (const id of ids ?? []) this.#changedIds.add(id);
      if (!ids) this.#mustReadAll = true;
      void this.refresh();
    });
    void this.refresh();
    return () => {
      stopWatching();
      this.#changedIds.clear();
      this.#show(emptyRecordList);
    };
  }

  /** Resolves when the list holds all that was stored before. It never fails: what was saved stays saved. */
  refresh(): Promise<void> {
    this.#work = this.#work
      .then(() => this.#catchUp())
      .catch((error: unknown) => {
        this.#mustReadAll = true;
        console.error("[datos] No se pudo leer la lista de", this.source.table.name, error);
      });
    return this.#work;
  }

  async #catchUp(): Promise<void> {
    const { storeId } = this.#list;
    if (!storeId) return;
    if (this.#mustReadAll) await this.#readAll(storeId);
    if (this.#changedIds.size > 0) await this.#readChanged(storeId);
  }

  async #readAll(storeId: TenantId): Promise<void> {
    this.#mustReadAll = false;
    this.#changedIds.clear();
    let rows: Row[] = [];
    for await (const piece of this.source.read(storeId)) {
      rows = this.#sorted([...rows, ...(await this.#completed(piece))]);
      if (this.#list.storeId !== storeId) return; // another store was opened meanwhile
      if (!this.#list.hasFirst) this.#show({ storeId, rows, hasFirst: true, hasAll: false });
    }
    if (this.#list.storeId !== storeId) return;
    this.#show({ storeId, rows, hasFirst: true, hasAll: true });
  }

  async #readChanged(storeId: TenantId): Promise<void> {
    const ids = this.#changedIds;
    this.#changedIds = new Set();
    const stored = await this.source.table.bulkGet([...ids]);
    const ofStore = stored.flatMap((row) => (row?.tenantId === storeId ? row : []));
    const changed = await this.#completed(ofStore);
    if (this.#list.storeId !== storeId) return;

    const unseen = new Map(changed.map((row) => [row.id, row]));
    const rows: Row[] = [];
    for (const row of this.#list.rows) {
      const current = ids.has(row.id) ? unseen.get(row.id) : row;
      if (current) rows.push(current);
      unseen.delete(row.id);
    }
    if (changed.length === 0 && rows.length === this.#list.rows.length) return; // other stores'
    for (const row of unseen.values()) this.#insert(rows, row);
    this.#show({ ...this.#list, rows: this.#sorted(rows) });
  }

  #sorted(rows: Row[]): Row[] {
    const { compare } = this.source;
    return compare ? rows.sort(compare) : rows;
  }

  #insert(rows: Row[], row: Row): void {
    const { timeOf } = this.source;
    const next = timeOf ? rows.findIndex((other) => timeOf(other) <= timeOf(row)) : -1;
    rows.splice(next < 0 ? rows.length : next, 0, row);
  }

  async #completed(rows: readonly Row[]): Promise<readonly Row[]> {
    const { complete } = this.source;
    return complete ? Promise.all(rows.map(complete)) : rows;
  }

  #show(list: RecordList<Row>): void {
    this.#list = list;
    for (const notify of this.#watchers) notify();
  }
}

import { useEffect, useState, useSyncExternalStore } from "react";
import type { StoreRecord, TenantId } from "#core/db/records/ids";
import { emptyRecordList, type RecordList, type RecordSource, StoreRecords } from "./storeRecords";

interface LiveRecordList<Row> extends RecordList<Row> {
  /** Resolves when the list holds all that was stored before. Never fails. */
  readonly reload: () => Promise<void>;
}

/** A store's records as they are stored, whoever changes them. Empty while there is no store. */
export function useStoreRecords<Row extends StoreRecord>(
  source: RecordSource<Row>,
  storeId: TenantId | null,
): LiveRecordList<Row> {
  const [records] = useState(() => new StoreRecords(source));
  useEffect(() => (storeId ? records.open(storeId) : undefined), [records, storeId]);
  const list = useSyncExternalStore(records.subscribe, records.list);
  // Between the choice of another store and its first records nobody sees those of the store before.
  const shown = list.storeId === storeId ? list : emptyRecordList;
  return { ...shown, reload: () => records.refresh() };
}

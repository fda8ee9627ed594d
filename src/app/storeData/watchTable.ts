import Dexie, { type ObservabilitySet, RangeSet, type Table } from "dexie";

/**
 * Tells after every stored transaction which records of the table it wrote or deleted, also in another tab. Null: too
 * many to name.
 */
export function watchTable(
  table: Table,
  onChange: (ids: readonly string[] | null) => void,
): () => void {
  const part = `idb://${table.db.name}/${table.name}/`;

  function listen(parts: ObservabilitySet): void {
    const changed = parts[part];
    if (!changed) return;
    const ranges = [...RangeSet(changed)];
    const isEachOne = ranges.every(({ from, to }) => from === to);
    onChange(isEachOne ? ranges.map(({ from }) => String(from)) : null);
  }

  Dexie.on.storagemutated.subscribe(listen);
  return () => Dexie.on.storagemutated.unsubscribe(listen);
}

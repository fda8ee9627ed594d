import type { CustomerId } from "#core/db/records/ids";

/** What belongs to each customer, in the order of the list. */
export function groupByCustomer<Entry extends { readonly customerId: CustomerId | null }>(
  entries: readonly Entry[],
): ReadonlyMap<CustomerId, readonly Entry[]> {
  const groups = new Map<CustomerId, Entry[]>();
  for (const entry of entries) {
    if (!entry.customerId) continue;
    const group = groups.get(entry.customerId);
    if (group) group.push(entry);
    else groups.set(entry.customerId, [entry]);
  }
  return groups;
}

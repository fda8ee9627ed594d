import type { LocalDatabase } from "#core/db/localDatabase";
import type { IsoTime, TenantId } from "#core/db/records/ids";
import { byUrgency, type NegativeStockEntry, wholeDaysSince } from "./negativeStockRules";

/**
 * The products and raw materials of a store that are below zero, the most urgent first. Since when is what this
 * device remembers in `appMeta`: the first time that this list found the item there.
 */
export async function listNegativeStock(
  db: LocalDatabase,
  storeId: TenantId,
  now: Date,
): Promise<NegativeStockEntry[]> {
  const { items, sinceByKey } = await db.transaction("r", tablesOf(db), () =>
    readNegativeStock(db, storeId),
  );
  const isRemembered =
    items.length === sinceByKey.size &&
    items.every((item) => sinceByKey.has(sinceKey(storeId, item)));
  const since = isRemembered ? sinceByKey : await rememberSince(db, storeId, now.toISOString());

  return items
    .map((item) => {
      const negativeSince = since.get(sinceKey(storeId, item)) ?? now.toISOString();
      return { ...item, negativeSince, daysNegative: wholeDaysSince(negativeSince, now) };
    })
    .sort(byUrgency);
}

/** Notes the items that are new below zero and forgets those that came out of it. */
function rememberSince(
  db: LocalDatabase,
  storeId: TenantId,
  now: IsoTime,
): Promise<ReadonlyMap<string, IsoTime>> {
  return db.transaction("rw", tablesOf(db), async () => {
    const { items, sinceByKey } = await readNegativeStock(db, storeId);
    const keys = items.map((item) => sinceKey(storeId, item));
    const outdated = [...sinceByKey.keys()].filter((key) => !keys.includes(key));
    const fresh = keys
      .filter((key) => !sinceByKey.has(key))
      .map((key) => ({ key, value: now, updatedAt: now }));

    await db.appMeta.bulkDelete(outdated);
    await db.appMeta.bulkPut(fresh);
    return new Map([...sinceByKey, ...fresh.map(({ key, value }) => [key, value] as const)]);
  });
}

type NegativeItem = Omit<NegativeStockEntry, "negativeSince" | "daysNegative">;

const tablesOf = (db: LocalDatabase) => [db.products, db.rawMaterials, db.appMeta];

const sinceKey = (storeId: TenantId, { id }: Pick<NegativeItem, "id">): string =>
  `negativeSince:${storeId}:${id}`;

async function readNegativeStock(db: LocalDatabase, storeId: TenantId) {
  const isNegative = (item: { readonly currentStock: number }) => item.currentStock < 0;
  const products = await db.products.where({ tenantId: storeId }).filter(isNegative).toArray();
  const materials = await db.rawMaterials.where({ tenantId: storeId }).filter(isNegative).toArray();
  const entries = await db.appMeta
    .where("key")
    .startsWith(sinceKey(storeId, { id: "" }))
    .toArray();

  const items: NegativeItem[] = [
    ...products.map(({ id, name, unit, currentStock, costPrice }) => ({
      kind: "PRODUCT" as const,
      ...{ id, name, currentStock },
      unit: unit || "UND",
      costPrice: costPrice || 0,
    })),
    ...materials.map(({ id, name, unitOfMeasure, currentStock, costPerUnit }) => ({
      kind: "RAW_MATERIAL" as const,
      ...{ id, name, currentStock },
      unit: unitOfMeasure,
      costPrice: costPerUnit || 0,
    })),
  ];
  return { items, sinceByKey: new Map(entries.map(({ key, value }) => [key, value])) };
}

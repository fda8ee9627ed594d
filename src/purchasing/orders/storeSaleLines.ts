import { affectsStock, stockUnitsOf } from "#catalog/saleLineRules";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { IsoTime, ProductId, SaleId, TenantId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";

export interface Period {
  readonly from: Date;
  /** The first moment after it. */
  readonly to: Date;
}

/** What left a store's stock by selling. */
export interface StoreSaleLines {
  readonly sales: readonly Pick<Sale, "id" | "createdAt" | "status">[];
  readonly lines: readonly {
    readonly saleId: SaleId;
    readonly productId: ProductId;
    /** In the product's own unit. */
    readonly units: number;
  }[];
}

export async function loadStoreSaleLines(
  db: LocalDatabase,
  storeId: TenantId,
  { from, to }: Period,
): Promise<StoreSaleLines> {
  if (!storeId) return { sales: [], lines: [] };

  // The index tells all that is needed: a year's sales are too many to read.
  const times = new Map<SaleId, IsoTime>();
  await db.sales
    .where("[tenantId+createdAt]")
    .between([storeId, from.toISOString()], [storeId, to.toISOString()])
    .eachKey((key, { primaryKey }) => {
      times.set(primaryKey, (key as unknown as [TenantId, IsoTime])[1]);
    });
  const cancelledIds = await db.sales
    .where("status")
    .equals("CANCELLED")
    .filter(({ tenantId }) => tenantId === storeId)
    .primaryKeys();
  const cancelled = new Set(cancelledIds);

  const items = await db.saleItems
    .where("saleId")
    .anyOf([...times.keys()])
    .toArray();
  return {
    sales: [...times].map(([id, createdAt]) => ({
      id,
      createdAt,
      status: cancelled.has(id) ? "CANCELLED" : "COMPLETED",
    })),
    lines: items.filter(affectsStock).map((item) => ({
      saleId: item.saleId,
      productId: item.productId,
      units: stockUnitsOf(item),
    })),
  };
}

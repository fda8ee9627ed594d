import type { LocalDatabase } from "#core/db/localDatabase";
import type { ProductId, TenantId } from "#core/db/records/ids";
import { loadKardex, type StockCard } from "./loadKardex";

/** Stock cards are made anew from what is stored, whenever somebody opens one. */
export class KardexService {
  constructor(private readonly db: LocalDatabase) {}

  load(storeId: TenantId, productId: ProductId): Promise<StockCard | null> {
    return loadKardex(storeId, productId, this.db);
  }
}

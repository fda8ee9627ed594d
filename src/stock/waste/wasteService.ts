import { addSyncEvent } from "#core/db/addSyncEvent";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { StockAdjustment } from "#core/db/records/stock";
import { withStockMoved } from "#core/db/stockMoveRules";
import { generateUuid } from "#core/uuid";
import type { InventoryService } from "../inventoryService";
import { unitsWasted, type WasteRequest, wasteAdjustment } from "./wasteAdjustmentRules";
import { wastedAmountError } from "./wasteEntryRules";

/** What was lost, broken, stolen or given away. */
export class WasteService {
  constructor(
    private readonly db: LocalDatabase,
    private readonly inventory: InventoryService,
  ) {}

  /** Also what counts found and what repairs used up. */
  getStockAdjustments(storeId: TenantId): Promise<StockAdjustment[]> {
    return this.inventory.getStockAdjustments(storeId);
  }

  /** Takes the quantity out of stock and keeps what was lost by it, at cost. */
  async recordWasteAdjustment(request: WasteRequest): Promise<{ readonly itemName: string }> {
    const { tenantId, itemType, selectedItemId, qty } = request;
    if (!tenantId) {
      throw new Error(
        "Violacion de seguridad multi-tenant: tenantId es obligatorio para registrar mermas",
      );
    }
    const problem = wastedAmountError(qty);
    if (problem) throw new Error(problem);
    const createdAt = new Date().toISOString();
    const adjustment = wasteAdjustment(request, generateUuid(), createdAt);
    const { db } = this;
    const [table, what] =
      itemType === "PRODUCT" ? ["products", "stock"] : ["rawMaterials", "insumo"];
    const items = db.table<Product | RawMaterial, string>(table);
    await db.transaction("rw", items, db.stockAdjustments, db.syncQueue, async () => {
      const item = await items.get(selectedItemId);
      if (item && item.tenantId !== tenantId) {
        throw new Error(
          `Violacion de seguridad multi-tenant: no se puede ajustar ${what} de otra tienda`,
        );
      }
      // What somebody deleted meanwhile was lost all the same.
      if (item) {
        const units = unitsWasted(item.currentStock, qty);
        await items.put(withStockMoved(item, -units, createdAt));
      }
      await db.stockAdjustments.add(adjustment);
      const payload = { adjustment };
      await addSyncEvent(db, { tenantId, eventType: "ADJUST_STOCK", payload, createdAt });
    });
    return { itemName: adjustment.itemName };
  }
}

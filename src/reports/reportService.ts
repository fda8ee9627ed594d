/*
 * Gathers sales, products and stock losses of one store from the local database as the raw
 * material of the reports. Membership of the business is checked first, then the tables are read
 * side by side, and losses in transfers are added to the recorded adjustments. Sales are limited
 * to the span asked for, while adjustments come for all times.
 */
import type { TimeSpan } from "#core/calendar";
import { itemsOfSale } from "#core/db/itemsOfSale";
import type { LocalDatabase } from "#core/db/localDatabase";
import { readSales } from "#core/db/readSales";
import type { TenantId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { Sale } from "#core/db/records/sale";
import type { StockAdjustment } from "#core/db/records/stock";
import { storeGroupIds } from "#core/db/storeGroup";
import { withPresentCosts } from "#stock/comboStockRules";
import { lossesOnTheWay } from "#stock/transfers/transferRules";

/** What the reports are made from. */
export interface ReportData {
  readonly sales: readonly Sale[];
  readonly products: readonly Product[];
  /**
   * Includes what transfers lost on the way, and is not narrowed to the span of the sales.
   */
  readonly adjustments: readonly StockAdjustment[];
}

/**
 * One shared object, handed out as it is, so it must not be changed.
 */
export const emptyReportData: ReportData = { sales: [], products: [], adjustments: [] };

/** Reads another store of the business. It changes nothing. */
export class ReportService {
  constructor(private readonly db: LocalDatabase) {}

  /** Of the sales only those of these times; nothing at all of a store outside the business. */
  async getBranchReportData(
    storeId: TenantId,
    currentStoreId: TenantId,
    span: TimeSpan,
  ): Promise<ReportData> {
    const { db } = this;
    const group = await storeGroupIds(db, currentStoreId);
    // This has to stay ahead of the reads below, as they filter by storeId alone and would return
    // the data of any store.
    if (!group.includes(storeId)) return emptyReportData;

    // The four reads don't depend on each other, so they run together; if one fails, the whole
    // call fails.
    const [sales, products, adjustments, lost] = await Promise.all([
      this.#readSales(storeId, span),
      db.products.where("tenantId").equals(storeId).toArray(),
      db.stockAdjustments.where("tenantId").equals(storeId).toArray(),
      this.getLossesOnTheWay(storeId),
    ]);
    return {
      sales,
      products: withPresentCosts(products),
      adjustments: [...adjustments, ...lost],
    };
  }

  /** Of what the store sent to others. Nothing else keeps them. */
  async getLossesOnTheWay(storeId: TenantId): Promise<StockAdjustment[]> {
    // Worked out anew from the transfers on each call, so these losses have no stored adjustment
    // that could be counted twice.
    return lossesOnTheWay(await this.db.storeTransfers.where({ originStoreId: storeId }).toArray());
  }

  async #readSales(storeId: TenantId, span: TimeSpan): Promise<Sale[]> {
    const sales: Sale[] = [];
    for await (const piece of readSales(this.db, storeId, span)) {
      for (const sale of piece) {
        // Missing and empty items are treated alike: the lines are then fetched from where they
        // lie apart.
        const isWhole = Boolean(sale.items?.length);
        // The sale is copied with its lines, so the record that was read stays as it is. Waiting
        // for each one keeps the sales in the order they were read.
        sales.push(isWhole ? sale : { ...sale, items: await itemsOfSale(this.db, sale) });
      }
    }
    return sales;
  }
}

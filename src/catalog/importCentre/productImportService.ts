import { isBakery } from "#admin/stores/businessTypeRules";
import { canonicalBrand, distinctBrands } from "#catalog/brands/brandRules";
import { spellingsIn } from "#catalog/nameRules";
import type { LocalDatabase } from "#core/db/localDatabase";
import { hasDecimals } from "#core/db/money/soles";
import type { SupplierId, TenantId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { Tenant } from "#core/db/records/tenant";
import { requireStoreId } from "#core/requireStoreId";
import { generateUuid } from "#core/uuid";
import { normalizeSupplierName } from "#purchasing/suppliers/supplierMatchRules";
import type { SupplierService } from "#purchasing/suppliers/supplierService";
import type { ImportResult } from "#stock/bulkProductChanges";
import type { InventoryService } from "#stock/inventoryService";
import type { ProductRow } from "./productRowRules";

/** Fills a store with the products of a spreadsheet. */
export class ProductImportService {
  constructor(
    private readonly db: LocalDatabase,
    private readonly inventory: InventoryService,
    private readonly suppliers: SupplierService,
  ) {}

  /**
   * Adds the products that the store lacks, and to the others what they lack. Brands and suppliers that it has already
   * keep their spelling, as categories do. All of it is stored, or nothing.
   */
  async importRows(
    rows: readonly ProductRow[],
    store: Pick<Tenant, "id" | "parentTenantId" | "businessType"> | null,
    storeId: TenantId,
  ): Promise<ImportResult> {
    const tenantId = requireStoreId(store?.id, storeId);
    const businessId = store?.parentTenantId || tenantId;
    const isProducedInHouse = isBakery(store?.businessType);
    const createdAt = new Date().toISOString();

    return this.db.transaction("rw", this.db.products, this.db.suppliers, async () => {
      const existing = await this.inventory.getProducts(tenantId);
      const brandOf = spellingsIn(distinctBrands(existing), canonicalBrand);
      const supplierIds = await this.ensureSuppliers(businessId, rows);

      const products = rows.map(({ supplierName, ...row }): Product => {
        const supplierId = supplierIds.get(normalizeSupplierName(supplierName));
        return {
          ...row,
          id: generateUuid(),
          tenantId,
          ...(row.currentStock > 0 && { openingStock: row.currentStock }),
          ...(hasDecimals(row.unit) && { allowFractionalSale: true }),
          ...(row.brand && { brand: brandOf(row.brand) }),
          ...(supplierId && { supplierId }),
          isProducedInHouse,
          currency: "PEN",
          createdAt,
          updatedAt: createdAt,
        };
      });
      return this.inventory.bulkImportProducts(products, tenantId);
    });
  }

  /** By the name's key: the same supplier is written in many ways. */
  private async ensureSuppliers(
    businessId: TenantId,
    rows: readonly ProductRow[],
  ): Promise<ReadonlyMap<string, SupplierId>> {
    const ids = new Map<string, SupplierId>();
    for (const { supplierName: name } of rows) {
      const key = normalizeSupplierName(name);
      if (name && !ids.has(key))
        ids.set(key, (await this.suppliers.ensure(businessId, { name })).id);
    }
    return ids;
  }
}

import type { Table } from "dexie";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { ProductId, RawMaterialId, StoreRecord, TenantId } from "#core/db/records/ids";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { StockAdjustment } from "#core/db/records/stock";
import { generateUuid } from "#core/uuid";
import {
  applyChanges,
  type ItemChanges,
  type ProductPayload,
  type RawMaterialPayload,
  withoutEmptied,
} from "./itemEditRules";
import { listNegativeStock } from "./negativeStock";
import type { NegativeStockEntry } from "./negativeStockRules";

interface SaveProductRequest {
  readonly productPayload: ProductPayload;
  /** Left out for a new product. */
  readonly productToEdit?: Product | null;
  readonly tenantId: TenantId;
}

interface SaveRawMaterialRequest {
  readonly materialPayload: RawMaterialPayload;
  /** Left out for a new raw material. */
  readonly materialToEditId?: RawMaterialId | null;
  readonly tenantId: TenantId;
}

/** Products, raw materials and what happened to their stock. What changes here travels with the records. */
export class InventoryService {
  constructor(private readonly db: LocalDatabase) {}

  async getProducts(storeId: TenantId): Promise<Product[]> {
    return storeId ? this.db.products.where("tenantId").equals(storeId).toArray() : [];
  }

  /** The products of another store, as long as it belongs to the same business. */
  async getBranchProducts(
    storeId: TenantId,
    rootId: TenantId | null,
    currentStoreId: TenantId,
  ): Promise<Product[]> {
    if (!storeId || !rootId || storeId === currentStoreId) return [];
    const store = await this.db.tenants.get(storeId);
    const isOfBusiness = store?.id === rootId || store?.parentTenantId === rootId;
    return isOfBusiness ? this.getProducts(storeId) : [];
  }

  async saveProduct(request: SaveProductRequest): Promise<Product> {
    const { productPayload, productToEdit, tenantId } = request;
    if (!productToEdit) return this.addProduct(productPayload, tenantId);

    const changes = { ...productPayload, tenantId, updatedAt: now() };
    const edited = await this.editProduct(productToEdit.id, changes, tenantId);
    if (!edited) throw new Error("Este producto ya no existe: lo eliminaron mientras lo editabas.");
    return edited;
  }

  private async addProduct(payload: ProductPayload, tenantId: TenantId): Promise<Product> {
    if (!tenantId.trim()) {
      throw new Error(
        "Violacion de seguridad multi-tenant: tenantId es obligatorio para registrar producto",
      );
    }
    const createdAt = now();
    const product = withoutEmptied<Product>({
      ...payload,
      id: generateUuid(),
      tenantId,
      openingStock: payload.currentStock > 0 ? payload.currentStock : undefined,
      createdAt,
      updatedAt: createdAt,
    });
    await this.db.products.add(product);
    return product;
  }

  /** Changes some fields. A product that no longer exists is left alone. */
  async updateProduct(
    productId: ProductId,
    changes: ItemChanges<Product>,
    storeId: TenantId,
  ): Promise<void> {
    await this.editProduct(productId, changes, storeId);
  }

  private editProduct(
    productId: ProductId,
    changes: ItemChanges<Product>,
    storeId: TenantId,
  ): Promise<Product | undefined> {
    const { products } = this.db;
    return this.db.transaction("rw", products, async () => {
      const product = await products.get(productId);
      if (!product) return undefined;
      if (product.tenantId !== storeId || (changes.tenantId ?? storeId) !== storeId) {
        throw new Error(
          "Violacion de seguridad multi-tenant: el producto no pertenece a esta empresa",
        );
      }
      const edited = applyChanges(product, changes);
      await products.put(edited);
      return edited;
    });
  }

  /** A product that is part of a combo stays. */
  async deleteProduct(productId: ProductId, storeId: TenantId): Promise<void> {
    const { products } = this.db;
    await this.db.transaction("rw", products, async () => {
      const product = await products.get(productId);
      if (!product) return;
      if (product.tenantId !== storeId) {
        throw new Error(
          "Violacion de seguridad multi-tenant: no se puede eliminar un producto de otra tienda",
        );
      }
      const combo = await products
        .where("tenantId")
        .equals(storeId)
        .filter((other) => hasComponent(other, productId))
        .first();
      if (combo) {
        throw new Error(
          `"${product.name}" es parte del combo "${combo.name}". Quitalo del combo antes de eliminarlo.`,
        );
      }
      await products.delete(productId);
    });
  }

  async getRawMaterials(storeId: TenantId): Promise<RawMaterial[]> {
    return storeId ? this.db.rawMaterials.where("tenantId").equals(storeId).toArray() : [];
  }

  async saveRawMaterial(request: SaveRawMaterialRequest): Promise<RawMaterial> {
    const { materialPayload, materialToEditId, tenantId } = request;
    const { rawMaterials } = this.db;
    if (!materialToEditId) return this.addRawMaterial(materialPayload, tenantId);

    return this.db.transaction("rw", rawMaterials, async () => {
      const material = requireOwnMaterial(await rawMaterials.get(materialToEditId), tenantId);
      const edited = applyChanges(material, { ...materialPayload, updatedAt: now() });
      await rawMaterials.put(edited);
      return edited;
    });
  }

  private async addRawMaterial(
    payload: RawMaterialPayload,
    tenantId: TenantId,
  ): Promise<RawMaterial> {
    if (!tenantId.trim()) {
      throw new Error(
        "Violacion de seguridad multi-tenant: tenantId es obligatorio para registrar materia prima",
      );
    }
    const createdAt = now();
    const ids = { id: generateUuid(), tenantId, createdAt, updatedAt: createdAt };
    const material = withoutEmptied<RawMaterial>({ ...payload, ...ids });
    await this.db.rawMaterials.add(material);
    return material;
  }

  async deleteRawMaterial(materialId: RawMaterialId, storeId: TenantId): Promise<void> {
    const { rawMaterials } = this.db;
    await this.db.transaction("rw", rawMaterials, async () => {
      const material = await rawMaterials.get(materialId);
      if (!material) return;
      requireOwnMaterial(material, storeId);
      await rawMaterials.delete(materialId);
    });
  }

  getStockAdjustments(storeId: TenantId): Promise<StockAdjustment[]> {
    return newestFirst(this.db.stockAdjustments, "tenantId", storeId);
  }

  getPurchaseReceipts(storeId: TenantId): Promise<StoreRecord[]> {
    return newestFirst(this.db.purchaseReceipts, "tenantId", storeId);
  }

  /** The counts made in this store; their `tenantId` is the business. */
  getPhysicalInventorySessions(storeId: TenantId): Promise<StoreRecord[]> {
    return newestFirst(this.db.physicalInventorySessions, "storeId", storeId);
  }

  async getRecipes(storeId: TenantId): Promise<StoreRecord[]> {
    return storeId ? this.db.recipes.where("tenantId").equals(storeId).toArray() : [];
  }

  getProductionRuns(storeId: TenantId): Promise<StoreRecord[]> {
    return newestFirst(this.db.productionRuns, "tenantId", storeId, "producedAt");
  }

  /** What is below zero, the most urgent first. */
  async getNegativeStock(storeId: TenantId): Promise<NegativeStockEntry[]> {
    return storeId ? listNegativeStock(this.db, storeId, new Date()) : [];
  }
}

const now = () => new Date().toISOString();

const hasComponent = ({ combo }: Product, productId: ProductId): boolean =>
  combo?.components.some((component) => component.productId === productId) ?? false;

function requireOwnMaterial(material: RawMaterial | undefined, storeId: TenantId): RawMaterial {
  if (material?.tenantId !== storeId) {
    throw new Error("Violacion de seguridad multi-tenant: el insumo no pertenece a esta empresa");
  }
  return material;
}

/** Records of the same moment come in descending id order. */
async function newestFirst<Row>(
  table: Table<Row, string>,
  storeField: "tenantId" | "storeId",
  storeId: TenantId,
  timeField = "createdAt",
): Promise<Row[]> {
  return storeId ? table.where(storeField).equals(storeId).reverse().sortBy(timeField) : [];
}

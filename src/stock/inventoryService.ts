import type { Table } from "dexie";
import { takenCodeError } from "#catalog/barcodeIndexRules";
import { itemLimitError } from "#catalog/itemLimitRules";
import { withoutEmptied } from "#core/changedFieldsRules";
import type { LocalDatabase } from "#core/db/localDatabase";
import { isPhotoName } from "#core/db/photos";
import type { ProductId, RawMaterialId, TenantId } from "#core/db/records/ids";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { ProductionRun, Recipe } from "#core/db/records/production";
import type { PurchaseOrder, PurchaseReceipt } from "#core/db/records/purchase";
import type { PhysicalInventorySession, StockAdjustment } from "#core/db/records/stock";
import { generateUuid } from "#core/uuid";
import { executeProductionRun } from "#production/executeProductionRun";
import type { ProductionRunRequest } from "#production/productionRunRules";
import { editRecipe, saveRecipe } from "#production/saveRecipe";
import { addSupplierInvoice, type EnteredInvoice } from "#purchasing/invoices/addSupplierInvoice";
import { remainingToReceive } from "#purchasing/orders/orderLineRules";
import { isOpenForReception } from "#purchasing/orders/orderStatusRules";
import { readReceiptsWithRuc } from "#purchasing/readReceipts";
import {
  type PurchaseReceiptInput,
  registerPurchaseReceipt,
} from "#purchasing/reception/registerPurchaseReceipt";
import { assertNoOrderNeeds } from "#serviceOrders/orders/serviceOrderRecords";
import {
  assignProducts,
  bulkImportProducts,
  type ImportResult,
  type ProductAssignment,
  renameProductCategory,
} from "./bulkProductChanges";
import { assembledPacksMessage, hasAssembledPacks, withPresentCosts } from "./comboStockRules";
import { countRawMaterial, type MaterialCount } from "./count/countRawMaterial";
import { finalizePhysicalInventorySession } from "./count/finalizeCount";
import type { FinishedCount } from "./count/finishedCountRules";
import {
  applyChanges,
  changedMaterialFields,
  changedProductFields,
  type ItemChanges,
  otherProductUnitError,
  otherUnitError,
  type ProductPayload,
  type RawMaterialPayload,
  withCorrectedCost,
} from "./itemEditRules";
import { listNegativeStock } from "./negativeStock";
import type { NegativeStockEntry } from "./negativeStockRules";

/** What a form is about, unless it is about something new. */
interface EditedItem<Id, Payload> {
  readonly id: Id;
  /** The payload that the form would have given when it was opened. */
  readonly opened: Payload;
}

/** The payload is the whole form. Of an edited item only what changed since it was opened is saved. */
interface SaveProductRequest {
  readonly productPayload: ProductPayload;
  readonly productToEdit?: EditedItem<ProductId, ProductPayload> | null;
  readonly tenantId: TenantId;
}

interface SaveRawMaterialRequest {
  readonly materialPayload: RawMaterialPayload;
  readonly materialToEdit?: EditedItem<RawMaterialId, RawMaterialPayload> | null;
  readonly tenantId: TenantId;
}

/** Products, raw materials and what happened to their stock. What changes here travels with the records. */
export class InventoryService {
  constructor(private readonly db: LocalDatabase) {}

  async getProducts(storeId: TenantId): Promise<Product[]> {
    if (!storeId) return [];
    return withPresentCosts(await this.db.products.where("tenantId").equals(storeId).toArray());
  }

  /** Those of a sale, without all others. */
  async findProducts(ids: readonly ProductId[]): Promise<Product[]> {
    const found = await this.db.products.bulkGet([...ids]);
    return found.flatMap((product) => product ?? []);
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

  /** The picture behind what a product names as its photo. */
  async readPhoto(source: string): Promise<string> {
    if (!isPhotoName(source)) return source;
    const photo = await this.db.photos.get(source);
    if (!photo) throw new Error("La foto todavía no llegó a este equipo. Inténtalo más tarde.");
    return photo.content;
  }

  async saveProduct(request: SaveProductRequest): Promise<Product> {
    const { productPayload, productToEdit, tenantId } = request;
    const { products } = this.db;
    return this.db.transaction("rw", products, async () => {
      if (!productToEdit) {
        await this.requireFreeCode(productPayload.barcode, tenantId);
        return this.addProduct(productPayload, tenantId);
      }
      const { id, opened } = productToEdit;
      const changes = changedProductFields(opened, productPayload);
      // Only a new code is looked at: two products that share one from before can still be edited.
      await this.requireFreeCode(changes.barcode, tenantId, id);
      const edited = await this.editProduct(id, { ...withTime(changes), tenantId }, tenantId);
      if (edited) return edited;
      throw new Error("Este producto ya no existe: lo eliminaron mientras lo editabas.");
    });
  }

  /** The barcode reader would sell the other product. */
  private async requireFreeCode(
    code: string | null | undefined,
    storeId: TenantId,
    exceptId?: ProductId,
  ): Promise<void> {
    if (!code) return;
    const others = (await this.getProducts(storeId)).filter(({ id }) => id !== exceptId);
    const error = takenCodeError(code, others);
    if (error) throw new Error(error);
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
      openingCost: payload.costPrice,
      createdAt,
      updatedAt: createdAt,
    });
    requireWithinLimits(product);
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
      const edited = withCorrectedCost(product, applyChanges(product, changes), now());
      const unitError = otherProductUnitError(product, edited.unit);
      if (unitError) throw new Error(unitError);
      requireWithinLimits(edited, product);
      await products.put(edited);
      return edited;
    });
  }

  /** A product that a combo or a repair needs stays, and so does a combo with packages on the shelf. */
  async deleteProduct(productId: ProductId, storeId: TenantId): Promise<void> {
    const { products, serviceOrders, serviceOrderLines } = this.db;
    await this.db.transaction("rw", products, serviceOrders, serviceOrderLines, async () => {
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
      await assertNoOrderNeeds(this.db, product);
      if (hasAssembledPacks(product)) throw new Error(assembledPacksMessage);
      await products.delete(productId);
    });
  }

  /** The orders of the store that are to bring a product. */
  async getOrdersBringing(productId: ProductId, storeId: TenantId): Promise<PurchaseOrder[]> {
    const orders = this.db.purchaseOrders.where("storeId").equals(storeId);
    return orders
      .and(
        ({ status, lines }) =>
          isOpenForReception(status) &&
          lines.some((line) => line.productId === productId && remainingToReceive(line) > 0),
      )
      .toArray();
  }

  /** Adds a list of products without making any of them twice. */
  bulkImportProducts(products: readonly Product[], storeId: TenantId): Promise<ImportResult> {
    return bulkImportProducts(this.db, products, storeId);
  }

  /** Gives products a brand or a main supplier, or takes it away. Answers how many changed. */
  assignProducts(
    productIds: readonly ProductId[],
    assignment: ProductAssignment,
    storeId: TenantId,
  ): Promise<number> {
    return assignProducts(this.db, productIds, assignment, storeId);
  }

  /** Also joins two categories, when the new name is that of another one. Answers how many products changed. */
  renameProductCategory(from: string, to: string, storeId: TenantId): Promise<number> {
    return renameProductCategory(this.db, from, to, storeId);
  }

  async getRawMaterials(storeId: TenantId): Promise<RawMaterial[]> {
    return storeId ? this.db.rawMaterials.where("tenantId").equals(storeId).toArray() : [];
  }

  async saveRawMaterial(request: SaveRawMaterialRequest): Promise<RawMaterial> {
    const { materialPayload, materialToEdit, tenantId } = request;
    const { rawMaterials } = this.db;
    if (!materialToEdit) return this.addRawMaterial(materialPayload, tenantId);

    const changes = changedMaterialFields(materialToEdit.opened, materialPayload);
    return this.db.transaction("rw", rawMaterials, this.db.recipes, async () => {
      const material = requireOwnMaterial(await rawMaterials.get(materialToEdit.id), tenantId);
      const edited = applyChanges(material, withTime(changes));
      const recipes = await this.getRecipes(tenantId);
      const unitError = otherUnitError(material, edited.unitOfMeasure, recipes);
      if (unitError) throw new Error(unitError);
      requireWithinLimits(edited, material);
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
    requireWithinLimits(material);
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

  countRawMaterial(count: MaterialCount): Promise<void> {
    return countRawMaterial(this.db, count);
  }

  getStockAdjustments(storeId: TenantId): Promise<StockAdjustment[]> {
    return newestFirst(this.db.stockAdjustments, storeId);
  }

  getPurchaseReceipts(storeId: TenantId): Promise<PurchaseReceipt[]> {
    return readReceiptsWithRuc(this.db, storeId);
  }

  /** Puts what a supplier brought into stock, or changes nothing. Answers the sentence that tells people so. */
  registerPurchaseReceipt(input: PurchaseReceiptInput): Promise<string> {
    return registerPurchaseReceipt(this.db, input);
  }

  /** Gives goods that came without their factura the one that arrived later. Answers the sentence that says so. */
  addSupplierInvoice(
    receiptId: PurchaseReceipt["id"],
    storeId: TenantId,
    invoice: EnteredInvoice,
  ): Promise<string> {
    return addSupplierInvoice(this.db, receiptId, storeId, invoice);
  }

  /** Finishes a count: the stock becomes what was found. */
  finalizePhysicalInventorySession(count: FinishedCount): Promise<PhysicalInventorySession> {
    return finalizePhysicalInventorySession(this.db, count);
  }

  async getRecipes(storeId: TenantId): Promise<Recipe[]> {
    return storeId ? this.db.recipes.where("tenantId").equals(storeId).toArray() : [];
  }

  getProductionRuns(storeId: TenantId): Promise<ProductionRun[]> {
    return newestFirst(this.db.productionRuns, storeId, "producedAt");
  }

  saveRecipe(recipe: Recipe): Promise<void> {
    return saveRecipe(this.db, recipe);
  }

  /** Changes a recipe as it stands at this moment: what the answer takes over of it stays as others left it. */
  editRecipe(recipeId: Recipe["id"], change: (stored: Recipe) => Recipe): Promise<void> {
    return editRecipe(this.db, recipeId, change);
  }

  /** Bakes: raw materials become units of a product. */
  executeProductionRun(request: ProductionRunRequest): Promise<void> {
    return executeProductionRun(this.db, request);
  }

  /** What is below zero, the most urgent first. */
  async getNegativeStock(storeId: TenantId): Promise<NegativeStockEntry[]> {
    return storeId ? listNegativeStock(this.db, storeId, new Date()) : [];
  }
}

const now = () => new Date().toISOString();

/** A form in which nothing was changed leaves the record as it is. */
const withTime = <Changes extends object>(changes: Changes) =>
  Object.keys(changes).length > 0 ? { ...changes, updatedAt: now() } : changes;

const hasComponent = ({ combo }: Product, productId: ProductId): boolean =>
  combo?.components.some((component) => component.productId === productId) ?? false;

function requireWithinLimits<Item extends Product | RawMaterial>(item: Item, stored?: Item): void {
  const error = itemLimitError(item, stored);
  if (error) throw new Error(error);
}

function requireOwnMaterial(material: RawMaterial | undefined, storeId: TenantId): RawMaterial {
  if (material?.tenantId !== storeId) {
    throw new Error("Violacion de seguridad multi-tenant: el insumo no pertenece a esta empresa");
  }
  return material;
}

/** Records of the same moment come in descending id order. */
async function newestFirst<Row>(
  table: Table<Row, string>,
  storeId: TenantId,
  timeField = "createdAt",
): Promise<Row[]> {
  return storeId ? table.where("tenantId").equals(storeId).reverse().sortBy(timeField) : [];
}

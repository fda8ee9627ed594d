/*
 * Keeps the purchase orders of a business in the local database. An order has two owners: tenantId
 * is the business, by which it is found, numbered and guarded, and storeId is the store the goods
 * are for. Writing follows one path: check the input and the store, then read, decide and put
 * within one transaction on the orders table. The rules about content, numbers and statuses are
 * pure functions from the neighbouring modules; this class supplies the stored data and throws
 * when they refuse.
 */
import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { PurchaseOrder, PurchaseReceipt, PurchaseStatus } from "#core/db/records/purchase";
import { storeGroupIds } from "#core/db/storeGroup";
import { requireStoreId } from "#core/requireStoreId";
import { generateUuid } from "#core/uuid";
import { readReceipts } from "../readReceipts";
import {
  nextPurchaseOrderNumber,
  type PurchaseOrderInput,
  validatePurchaseOrderInput,
  withOrderContent,
} from "./orderInputRules";
import { canSetPurchaseStatus, isEditablePurchaseStatus } from "./orderStatusRules";
import { loadStoreSaleLines } from "./storeSaleLines";
import type { Period, StoreSaleLines } from "./suggestion/salesVelocityRules";

/** What a suggestion of what to order goes by. */
export interface ReorderData extends StoreSaleLines {
  /**
   * Of the one store that orders.
   */
  readonly products: readonly Product[];
  /** Of every store of the business. */
  readonly receipts: readonly PurchaseReceipt[];
  /**
   * Of that store alone, in whatever status, cancelled and received ones included.
   */
  readonly orders: readonly PurchaseOrder[];
}

/** What the stores of a business order: every business id given here is that of its main store. */
export class PurchaseOrderService {
  constructor(private readonly db: LocalDatabase) {}

  /** The newest first. */
  async list(businessId: TenantId): Promise<PurchaseOrder[]> {
    requireStoreId(businessId);
    // The index gives no order by date, so sortBy sorts in memory, and reverse turns that into
    // descending. The dates are ISO texts, which sort as time does.
    const orders = this.db.purchaseOrders.where("tenantId").equals(businessId);
    return orders.reverse().sortBy("createdAt");
  }

  /**
   * An order of another business gives undefined, just like an unknown id, so a caller can't tell
   * the two apart.
   */
  async get(businessId: TenantId, orderId: string): Promise<PurchaseOrder | undefined> {
    const order = await this.db.purchaseOrders.get(orderId);
    return order && order.tenantId === requireStoreId(businessId) ? order : undefined;
  }

  async loadReorderData(
    businessId: TenantId,
    storeId: TenantId,
    period: Period,
  ): Promise<ReorderData> {
    requireStoreId(businessId);
    requireStoreId(storeId);
    // Has to come first: it refuses a store of another business before anything of it is read, and
    // its list of stores is what the receipts are read for.
    const storeIds = await this.requireStoreOfBusiness(businessId, storeId);
    const { db } = this;
    // None of these reads needs the result of another, so they run side by side. If one fails, the
    // whole load fails.
    const [products, receipts, orders, sold] = await Promise.all([
      db.products.where("tenantId").equals(storeId).toArray(),
      Promise.all(storeIds.map((id) => readReceipts(db, id))).then((found) => found.flat()),
      db.purchaseOrders.where("[tenantId+storeId]").equals([businessId, storeId]).toArray(),
      loadStoreSaleLines(db, storeId, period),
    ]);
    return { products, receipts, orders, ...sold };
  }

  /** Stores a new draft, or with an id what was changed of an order that nobody has confirmed yet. */
  async save(
    businessId: TenantId,
    input: PurchaseOrderInput,
    orderId?: string | undefined,
  ): Promise<PurchaseOrder> {
    requireStoreId(businessId);
    validatePurchaseOrderInput(input);
    // Stays outside the transaction, which covers the orders table alone: Dexie throws when a
    // table outside its scope is touched.
    await this.requireStoreOfBusiness(businessId, input.storeId);

    const { purchaseOrders } = this.db;
    // Reading and writing are one step. Otherwise two saves at once could both see the same
    // highest number, or an edit could overwrite an order that was confirmed in between.
    return this.db.transaction("rw", purchaseOrders, async () => {
      const order = orderId
        ? await this.editedOrder(businessId, orderId, input)
        : await this.newOrder(businessId, input);
      await purchaseOrders.put(order);
      return order;
    });
  }

  /**
   * Expects to run inside the transaction of save, so that the status it checks is still true when
   * the order is put. The store and supplier of the input are ignored.
   */
  private async editedOrder(
    businessId: TenantId,
    orderId: string,
    input: PurchaseOrderInput,
  ): Promise<PurchaseOrder> {
    const order = await this.requireOwnOrder(businessId, orderId);
    if (!isEditablePurchaseStatus(order.status)) {
      throw new Error("Este pedido ya no se puede cambiar.");
    }
    return { ...withOrderContent(order, input), updatedAt: now() };
  }

  private async newOrder(businessId: TenantId, input: PurchaseOrderInput): Promise<PurchaseOrder> {
    // All orders of the business are needed, not just those of the store, as they share one
    // sequence. Cancelled ones count too, so their numbers aren't given again.
    const orders = await this.db.purchaseOrders.where("tenantId").equals(businessId).toArray();
    // Read once, so that both times of a new order are equal.
    const createdAt = now();
    const order = {
      id: `po-${generateUuid()}`,
      tenantId: businessId,
      storeId: input.storeId,
      supplierId: input.supplierId,
      orderNumber: nextPurchaseOrderNumber(orders),
      status: "DRAFT",
      createdAt,
      updatedAt: createdAt,
    } as const;
    // Adds the lines, and the day and notes only if they are filled in: an empty text leaves no
    // property behind.
    return withOrderContent(order, input);
  }

  /** What was received already stays in stock, also of an order that is cancelled. */
  async setStatus(
    businessId: TenantId,
    orderId: string,
    status: PurchaseStatus,
  ): Promise<PurchaseOrder> {
    requireStoreId(businessId);
    const { purchaseOrders } = this.db;
    // The status is read and changed in one transaction, so the move is judged by the status that
    // it replaces.
    return this.db.transaction("rw", purchaseOrders, async () => {
      const order = await this.requireOwnOrder(businessId, orderId);
      // Also refuses a move to the status the order already has, and to PARTIAL or RECEIVED, which
      // come from applyReceivedQuantities.
      if (!canSetPurchaseStatus(order.status, status)) {
        throw new Error("Ese cambio de estado no esta permitido.");
      }
      const moved = { ...order, status, updatedAt: now() };
      await purchaseOrders.put(moved);
      return moved;
    });
  }

  /**
   * The guard before each change. A missing order and one of another business get the same
   * message.
   */
  private async requireOwnOrder(businessId: TenantId, orderId: string): Promise<PurchaseOrder> {
    const order = await this.db.purchaseOrders.get(orderId);
    if (order?.tenantId === businessId) return order;
    throw new Error("El pedido no existe en este negocio.");
  }

  /**
   * Returns the stores it looked up, so that a caller who needs them doesn't have to ask again.
   */
  private async requireStoreOfBusiness(
    businessId: TenantId,
    storeId: TenantId,
  ): Promise<TenantId[]> {
    const storeIds = await storeGroupIds(this.db, businessId);
    if (storeIds.includes(storeId)) return storeIds;
    throw new Error("La tienda no es de este negocio.");
  }
}

/**
 * UTC text of fixed width, so comparing two as text compares their times; list sorts by that.
 */
const now = () => new Date().toISOString();

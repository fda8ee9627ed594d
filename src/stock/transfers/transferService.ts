import { limaDate } from "#core/calendar";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { IsoTime, ProductId, TenantId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { StoreTransfer } from "#core/db/records/transfer";
import type { User } from "#core/db/records/user";
import { withStockMoved, withStockReceived } from "#core/db/stockMoveRules";
import { generateUuid } from "#core/uuid";
import { noteEnding } from "#stock/endings";
import {
  hasReceptionDiscrepancy,
  type ReceivedGoods,
  receivedItem,
  shelveReceivedItems,
} from "./reception/transferReceptionRules";
import { matchTransferProduct, type ReceptionPlan } from "./transferMatchRules";
import {
  buildTransfer,
  type Dispatch,
  formatTransferNumber,
  type TransferLine,
  transferRootId,
  validateDispatch,
} from "./transferRules";

export interface TransferReception extends ReceivedGoods {
  readonly user: Pick<User, "id" | "name">;
}

/**
 * Moves goods between the stores of a business. They leave the origin's stock when they are sent, and enter the
 * destination's with what was counted there, or return when the origin cancels.
 */
export class TransferService {
  constructor(private readonly db: LocalDatabase) {}

  /** All of the business, the newest first. */
  async getTransfers(rootId: TenantId): Promise<StoreTransfer[]> {
    return rootId
      ? this.db.storeTransfers.where("tenantId").equals(rootId).reverse().sortBy("sentAt")
      : [];
  }

  /** What would become of each item if the destination received it now. */
  async getReceptionPlan(transfer: StoreTransfer): Promise<ReceptionPlan> {
    const shelf = await this.#productsOf(transfer.destinationStoreId);
    const originProducts = byId(await this.#productsOf(transfer.originStoreId));
    return new Map(
      transfer.items.map((item) => [
        item.productId,
        matchTransferProduct(item, shelf, originProducts),
      ]),
    );
  }

  /** Takes the goods out of the origin's stock and sends them on their way, or changes nothing. */
  async dispatchTransfer(dispatch: Dispatch): Promise<StoreTransfer> {
    const { db } = this;
    const { origin, destination, lines } = dispatch;
    const problem = validateDispatch(destination, lines);
    if (problem) throw new Error(problem);

    return db.transaction("rw", db.products, db.storeTransfers, async () => {
      const sentAt = now();
      const products = await this.#takeOut(origin.id, lines, sentAt);
      const count = await db.storeTransfers
        .where("tenantId")
        .equals(transferRootId(origin))
        .count();
      const transferNumber = formatTransferNumber(count, Number(limaDate(sentAt).slice(0, 4)));
      const transfer = buildTransfer(dispatch, products, {
        id: generateUuid(),
        transferNumber,
        sentAt,
      });
      await db.storeTransfers.add(transfer);
      return transfer;
    });
  }

  /** Answers the products as they were. */
  async #takeOut(
    originId: TenantId,
    lines: readonly TransferLine[],
    updatedAt: IsoTime,
  ): Promise<ReadonlyMap<ProductId, Product>> {
    const { products } = this.db;
    const stored = await products.bulkGet(lines.map(({ productId }) => productId));
    const left = lines.map(({ quantity }, index) => {
      const product = stored[index];
      if (product?.tenantId !== originId) {
        throw new Error("Un producto del traslado no pertenece a la tienda de origen.");
      }
      const currentStock = product.currentStock || 0;
      if (currentStock < quantity) {
        throw new Error(
          `Stock insuficiente para trasladar ${product.name}. Disponible: ${currentStock}, solicitado: ${quantity}.`,
        );
      }
      return withStockMoved(product, -quantity, updatedAt);
    });
    await products.bulkPut(left);
    return byId(stored);
  }

  /** Returns what was sent to the origin's stock. */
  async cancelTransfer(transferId: string, { name }: Pick<User, "name">): Promise<void> {
    const { db } = this;
    await db.transaction("rw", db.products, db.storeTransfers, db.appMeta, async () => {
      const at = now();
      const transfer = await this.#loadTransferInTransit(transferId);
      const { items, originStoreId: storeId } = transfer;
      const products = byId(await this.#productsOf(storeId));
      // What the origin has deleted meanwhile has no stock to return to.
      const returned = items.filter(({ productId }) => products.has(productId));
      const moved = Object.fromEntries(
        returned.map(({ productId, quantitySent }) => [productId, quantitySent]),
      );
      await db.products.bulkPut(
        [...products.values()].map((product) =>
          withStockReceived(product, moved[product.id] ?? 0, at),
        ),
      );
      await db.storeTransfers.put({
        ...transfer,
        status: "CANCELADO",
        cancelledAt: at,
        destinationNotes: `Despacho anulado por ${name}`,
      });
      await noteEnding(db, { entity: "storeTransfers", recordId: transferId, at, storeId, moved });
    });
  }

  /** Puts what arrived into the destination's stock and ends the transfer, or changes nothing. */
  async receiveTransfer(transferId: string, reception: TransferReception): Promise<void> {
    const { db } = this;
    const { received, decisions = {}, user } = reception;
    const destinationNotes = reception.notes.trim();
    await db.transaction("rw", db.products, db.storeTransfers, db.appMeta, async () => {
      const at = now();
      const transfer = await this.#loadTransferInTransit(transferId);
      const { destinationStoreId: storeId, originStoreId } = transfer;
      const shelf = await this.#productsOf(storeId);
      const originProducts = byId(await this.#productsOf(originStoreId));
      const counted = transfer.items.map((item) =>
        receivedItem(item, shelf, originProducts, reception),
      );
      const { products, moved, items } = shelveReceivedItems(counted, {
        storeId,
        shelf,
        originProducts,
        decisions,
        at,
        newId: generateUuid,
      });
      await db.products.bulkPut([...products]);
      await db.storeTransfers.put({
        ...transfer,
        items,
        status: hasReceptionDiscrepancy(items, received) ? "DISCREPANCIA" : "RECIBIDO",
        receivedByUserId: user.id,
        receivedByUserName: user.name,
        receivedAt: at,
        ...(destinationNotes && { destinationNotes }),
      });
      await noteEnding(db, { entity: "storeTransfers", recordId: transferId, at, storeId, moved });
    });
  }

  async #loadTransferInTransit(id: string): Promise<StoreTransfer> {
    const transfer = await this.db.storeTransfers.get(id);
    if (!transfer) throw new Error("El traslado no existe");
    if (transfer.status !== "EN_TRANSITO") {
      throw new Error("El traslado ya fue procesado y no admite cambios");
    }
    return transfer;
  }

  #productsOf(storeId: TenantId): Promise<Product[]> {
    return this.db.products.where("tenantId").equals(storeId).toArray();
  }
}

const byId = (products: readonly (Product | undefined)[]): ReadonlyMap<ProductId, Product> =>
  new Map(products.flatMap((product) => (product ? [[product.id, product]] : [])));

const now = (): IsoTime => new Date().toISOString();

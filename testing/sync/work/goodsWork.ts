import type { LocalDatabase } from "#core/db/localDatabase";
import { sumRounded } from "#core/db/money/numbers";
import type { IsoTime, StoreRecord } from "#core/db/records/ids";
import { generateUuid } from "#core/uuid";
import { noteEnding } from "#stock/endings";
import {
  countedProducts,
  now,
  type SimulatedBusiness,
  type SimulatedTill,
  type Work,
} from "./work";

type Transfer = StoreRecord & {
  readonly status: string;
  readonly sentAt: IsoTime;
  readonly receivedAt?: IsoTime;
  readonly cancelledAt?: IsoTime;
  readonly items: readonly [{ index: number; quantitySent: number; quantityReceived?: number }];
};

type Order = StoreRecord & {
  readonly status: string;
  readonly ordered: number;
  readonly received: number;
  readonly updatedAt: IsoTime;
};

type Receipt = StoreRecord & {
  readonly orderId: string;
  readonly quantity: number;
  readonly createdAt: IsoTime;
};

/** Goods travel from the main store to the branch, and a supplier brings some there. */
export function goodsWork(business: SimulatedBusiness): Work {
  const [mainStore, branch] = business.storeIds;
  const ordered = 30;
  const isOfBranch = ({ storeId }: SimulatedTill) => storeId === branch;

  async function dispatch(till: SimulatedTill): Promise<void> {
    if (isOfBranch(till)) return;
    const { db } = till;
    const transfer: Transfer = {
      id: generateUuid(),
      tenantId: mainStore,
      status: "EN_TRANSITO",
      sentAt: now(),
      items: [{ index: business.below(2), quantitySent: 1 + business.below(9) }],
    };
    const [{ index, quantitySent }] = transfer.items;
    business.note(till, `sends ${quantitySent} of product ${index}: ${transfer.id}`);
    await db.transaction("rw", db.products, db.storeTransfers, async () => {
      await moveStock(db, countedProducts(mainStore)[index], -quantitySent);
      await db.storeTransfers.add(transfer);
    });
  }

  /** The main store cancels a transfer, the branch receives it: at the same time, if they don't know. */
  async function endTransfer(till: SimulatedTill): Promise<void> {
    const { db, storeId } = till;
    const all = (await db.storeTransfers.toArray()) as Transfer[];
    const transfer = business.pick(all.filter(({ status }) => status === "EN_TRANSITO"));
    if (!transfer) return;
    const [item] = transfer.items;
    const { quantitySent } = item;
    const quantityReceived = business.chance(0.3) ? business.below(quantitySent + 1) : quantitySent;
    const units = isOfBranch(till) ? quantityReceived : quantitySent;
    const at = now();
    const ended: Transfer = isOfBranch(till)
      ? {
          ...transfer,
          status: quantityReceived === quantitySent ? "RECIBIDO" : "DISCREPANCIA",
          receivedAt: at,
          items: [{ ...item, quantityReceived }],
        }
      : { ...transfer, status: "CANCELADO", cancelledAt: at };
    business.note(till, `ends ${transfer.id}: ${ended.status} ${units}`);
    const productId = countedProducts(storeId)[item.index] ?? "";
    await db.transaction("rw", db.products, db.storeTransfers, db.appMeta, async () => {
      await moveStock(db, productId, units, at);
      await db.storeTransfers.put(ended);
      const ending = { entity: "storeTransfers", recordId: transfer.id, at, storeId } as const;
      await noteEnding(db, { ...ending, moved: { [productId]: units } });
    });
  }

  async function receive(till: SimulatedTill): Promise<void> {
    if (!isOfBranch(till)) return;
    const { db } = till;
    await db.transaction(
      "rw",
      db.products,
      db.table("purchaseOrders"),
      db.table("purchaseReceipts"),
      async () => {
        const order = (await db.table("purchaseOrders").get("order")) as Order | undefined;
        if (!order || order.received >= order.ordered) return;
        const createdAt = now();
        const quantity = Math.min(order.ordered - order.received, 1 + business.below(9));
        business.note(till, `receives ${quantity} of the order`);
        await moveStock(db, countedProducts(branch)[0], quantity, createdAt);
        const receipt = {
          id: generateUuid(),
          tenantId: branch,
          orderId: "order",
          quantity,
          createdAt,
        };
        await db.table("purchaseReceipts").add(receipt);
        await db
          .table("purchaseOrders")
          .put(withReceived(order, order.received + quantity, createdAt));
      },
    );
  }

  const receipts = async (db: LocalDatabase) =>
    (await db.table("purchaseReceipts").toArray()) as Receipt[];

  return {
    acts: [dispatch, dispatch, endTransfer, endTransfer, receive],

    async prepare(db, storeId) {
      if (storeId !== branch) return;
      const order = { id: "order", tenantId: branch, status: "ORDERED", ordered, received: 0 };
      await db.table("purchaseOrders").add({ ...order, updatedAt: now() } as Order);
    },

    /** What arrived of the order is what its receipts say. */
    async copy(db) {
      await db.transaction(
        "rw",
        db.table("purchaseOrders"),
        db.table("purchaseReceipts"),
        async () => {
          const order = (await db.table("purchaseOrders").get("order")) as Order | undefined;
          const arrived = await receipts(db);
          const received = sumRounded(
            arrived.map(({ quantity }) => quantity),
            4,
          );
          const lastAt = arrived
            .map(({ createdAt }) => createdAt)
            .sort()
            .at(-1);
          if (!order || !lastAt || received <= order.received) return;
          await db.table("purchaseOrders").put(withReceived(order, received, lastAt));
        },
      );
    },

    async stockMoves(db) {
      const transfers = (await db.storeTransfers.toArray()) as Transfer[];
      const arrived = await receipts(db);
      return [
        ...transfers.flatMap(({ items: [item], sentAt, cancelledAt, receivedAt }) => {
          const productId = countedProducts(mainStore)[item.index] ?? "";
          const inBranch = countedProducts(branch)[item.index] ?? "";
          const { quantitySent, quantityReceived = 0 } = item;
          return [
            { productId, at: sentAt, by: -quantitySent },
            ...(cancelledAt ? [{ productId, at: cancelledAt, by: quantitySent }] : []),
            ...(receivedAt ? [{ productId: inBranch, at: receivedAt, by: quantityReceived }] : []),
          ];
        }),
        ...arrived.map(({ quantity, createdAt }) => ({
          productId: countedProducts(branch)[0] ?? "",
          at: createdAt,
          by: quantity,
        })),
      ];
    },

    async check(db) {
      const transfers = (await db.storeTransfers.toArray()) as Transfer[];
      const doubled = transfers.filter(({ receivedAt, cancelledAt }) => receivedAt && cancelledAt);
      const arrived = sumRounded(
        (await receipts(db)).map(({ quantity }) => quantity),
        4,
      );
      const order = (await db.table("purchaseOrders").get("order")) as Order | undefined;
      const isRight =
        order?.received === arrived && (order.status === "RECEIVED") === arrived >= ordered;
      return [
        ...doubled.map(({ id }) => `${id} was both received and cancelled`),
        ...(isRight ? [] : [`order: ${order?.received} ${order?.status} for ${arrived}`]),
      ];
    },
  };
}

const withReceived = (order: Order, received: number, updatedAt: IsoTime): Order => ({
  ...order,
  received,
  status: received >= order.ordered ? "RECEIVED" : "PARTIAL",
  updatedAt: updatedAt > order.updatedAt ? updatedAt : order.updatedAt,
});

async function moveStock(
  db: LocalDatabase,
  productId = "",
  by = 0,
  restockedAt?: IsoTime,
): Promise<void> {
  const product = await db.products.get(productId);
  if (!product) throw new Error(`${productId} is missing.`);
  const currentStock = sumRounded([product.currentStock, by], 4);
  await db.products.put({
    ...product,
    currentStock,
    updatedAt: now(),
    ...(restockedAt && { restockedAt }),
  });
}

import type { LocalDatabase } from "#core/db/localDatabase";
import { toCents } from "#core/db/money/cents";
import { sumRounded } from "#core/db/money/numbers";
import type { IsoTime, ProductId, StoreRecord } from "#core/db/records/ids";
import type { PurchaseOrder, PurchaseStatus } from "#core/db/records/purchase";
import { generateUuid } from "#core/uuid";
import { remainingToReceive } from "#purchasing/orders/orderLineRules";
import { noteEnding } from "#stock/endings";
import { InventoryService } from "#stock/inventoryService";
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

/** Goods travel from the main store to the branch, and a supplier brings some there. */
export function goodsWork(business: SimulatedBusiness): Work {
  const [mainStore, branch] = business.storeIds;
  const cancelled = new Set<string>();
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

  async function placeOrder(till: SimulatedTill): Promise<void> {
    const createdAt = now();
    const ordered = testOrder(business, createdAt);
    business.note(till, `orders ${ordered.id}`);
    await till.db.purchaseOrders.add(ordered);
  }

  /** Any that is open as far as the till knows, also one that has come in elsewhere or was cancelled. */
  async function pickOrder({ db }: SimulatedTill): Promise<PurchaseOrder | undefined> {
    const open = await db.purchaseOrders.where("status").anyOf("ORDERED", "PARTIAL").toArray();
    return business.pick(open);
  }

  /** The truck rarely brings all of it. */
  async function receive(till: SimulatedTill): Promise<void> {
    const open = isOfBranch(till) ? await pickOrder(till) : undefined;
    const units = new Map<ProductId, number>();
    for (const line of open?.lines ?? []) {
      const missing = remainingToReceive(line);
      const brought = business.pick([0, missing, missing, business.below(missing)]);
      if (brought > 0) units.set(line.productId, brought);
    }
    if (!open || units.size === 0) return;
    business.note(till, `receives ${[...units].join(" ")} of ${open.id}`);
    await new InventoryService(till.db).registerPurchaseReceipt({
      effectiveTenantId: branch,
      supplierName: "Molino",
      invoiceNumber: "F001-1",
      currentItems: [...units].map(([productId, quantity]) => ({
        ...receiptItem,
        productId,
        quantity,
      })),
      invoiceTotal: 3,
      purchaseOrder: { id: open.id, unitsByProduct: units, priceAlerts: [] },
    });
  }

  async function cancelOrder(till: SimulatedTill): Promise<void> {
    const open = business.chance(0.3) ? await pickOrder(till) : undefined;
    if (!open) return;
    business.note(till, `cancels ${open.id}`);
    await till.db.purchaseOrders.put({ ...open, status: "CANCELLED", updatedAt: now() });
    cancelled.add(open.id);
  }

  /** What came in of an order is what its receipts say, and its status follows, unless somebody cancelled it. */
  async function checkOrder(db: LocalDatabase, stored: PurchaseOrder): Promise<string[]> {
    const { id, lines, status, receivedAt } = stored;
    const receipts = await db.purchaseReceipts.where("purchaseOrderId").equals(id).toArray();
    const received = lines.map(({ productId }) => {
      const items = receipts.flatMap(({ items }) => items);
      const own = items.filter((item) => item.productId === productId);
      return sumRounded(
        own.map(({ quantity }) => quantity),
        3,
      );
    });
    const isComplete = lines.every(({ quantity }, index) => (received[index] ?? 0) >= quantity);
    const arrived = isComplete ? "RECEIVED" : receipts.length > 0 ? "PARTIAL" : "ORDERED";
    const expected: PurchaseStatus = cancelled.has(id) ? "CANCELLED" : arrived;
    const lastAt = receipts
      .map(({ createdAt }) => createdAt)
      .sort()
      .at(-1);
    const counted = lines.map(({ receivedQuantity = 0 }) => receivedQuantity);
    return [
      ...(String(counted) === String(received) ? [] : [`${id}: ${counted} came, not ${received}`]),
      ...(status === expected ? [] : [`${id} is ${status}, not ${expected}`]),
      ...(status !== "RECEIVED" || receivedAt === lastAt ? [] : [`${id} came at ${receivedAt}`]),
    ];
  }

  return {
    acts: [
      dispatch,
      dispatch,
      endTransfer,
      endTransfer,
      placeOrder,
      receive,
      receive,
      receive,
      cancelOrder,
    ],

    async prepare(db, storeId) {
      if (storeId === branch) await db.purchaseOrders.add(testOrder(business, now()));
    },

    async stockMoves(db) {
      const transfers = (await db.storeTransfers.toArray()) as Transfer[];
      const receipts = await db.purchaseReceipts.toArray();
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
        ...receipts.flatMap(({ items, createdAt }) =>
          items.map(({ productId = "", quantity }) => ({ productId, at: createdAt, by: quantity })),
        ),
      ];
    },

    async check(db) {
      const transfers = (await db.storeTransfers.toArray()) as Transfer[];
      const doubled = transfers.filter(({ receivedAt, cancelledAt }) => receivedAt && cancelledAt);
      const orders = await db.purchaseOrders.toArray();
      return [
        ...doubled.map(({ id }) => `${id} was both received and cancelled`),
        ...(await Promise.all(orders.map((stored) => checkOrder(db, stored)))).flat(),
      ];
    },
  };
}

/** 12 of each counted product for the branch. */
function testOrder(
  { storeIds: [mainStore, branch] }: SimulatedBusiness,
  createdAt: IsoTime,
): PurchaseOrder {
  return {
    id: `po-${generateUuid()}`,
    tenantId: mainStore,
    storeId: branch,
    supplierId: "supplier",
    orderNumber: "OC-000001",
    status: "ORDERED",
    lines: countedProducts(branch).map((productId) => ({
      id: `line-${productId}`,
      productId,
      quantity: 12,
      unitCostCents: toCents(3),
      packSize: 1,
      packLabel: "UND",
      suggestedUnits: 12,
    })),
    createdAt,
    updatedAt: createdAt,
  };
}

const receiptItem = {
  itemType: "PRODUCT",
  unitPrice: 3,
  subtotal: 3,
  unitOfMeasure: "UND",
} as const;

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

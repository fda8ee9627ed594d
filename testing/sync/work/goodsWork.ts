/*
 * Moves goods between two stores by transfers and brings more into the second one by purchase
 * orders, with each act deciding on what its till's own database knows. Tills that have not yet
 * heard of each other can therefore end the same transfer or order in different ways. Afterwards
 * stockMoves turns the stored transfers and receipts into signed changes per product, and check
 * looks for transfers ended twice and orders that disagree with their receipts. The set of
 * cancelled orders lives outside the databases and links cancelOrder to that check.
 */
import type { LocalDatabase } from "#core/db/localDatabase";
import { toCents } from "#core/db/money/cents";
import { sumRounded } from "#core/db/money/numbers";
import type { IsoTime, ProductId } from "#core/db/records/ids";
import type { PurchaseOrder, PurchaseStatus } from "#core/db/records/purchase";
import { generateUuid } from "#core/uuid";
import { remainingToReceive } from "#purchasing/orders/orderLineRules";
import { InventoryService } from "#stock/inventoryService";
import { TransferService } from "#stock/transfers/transferService";
import {
  countedProducts,
  now,
  type SimulatedBusiness,
  type SimulatedTill,
  type Work,
} from "./work";

/** Goods travel between the main store and the branch, and a supplier brings some there. */
export function goodsWork(business: SimulatedBusiness): Work {
  // The order of storeIds matters: the second store is the branch, here and in testOrder.
  const [, branch] = business.storeIds;
  // Filled by cancelOrder at any till and read by checkOrder, so a cancellation that got lost
  // between the databases still shows.
  const cancelled = new Set<string>();
  const isOfBranch = ({ storeId }: SimulatedTill) => storeId === branch;

  async function dispatch(till: SimulatedTill): Promise<void> {
    const { db, storeId } = till;
    const stores = await db.tenants.toArray();
    const origin = stores.find(({ id }) => id === storeId);
    const destination = stores.find(({ id }) => id !== storeId);
    const productId = business.pick(countedProducts(storeId));
    const quantity = 1 + business.below(9);
    // A product the till does not know counts as 0 in stock, and since at least 1 is to be sent,
    // the act then ends here.
    const inStock = (await db.products.get(productId))?.currentStock ?? 0;
    if (!origin || !destination || inStock < quantity) return;
    const { id } = await new TransferService(db).dispatchTransfer({
      origin,
      destination,
      lines: [{ productId, quantity }],
      notes: "",
      user: business.boss,
    });
    business.note(till, `sends ${quantity} of ${productId}: ${id}`);
  }

  /** The store that sent a transfer cancels it, the other one receives it: at the same time, if they don't know. */
  async function endTransfer(till: SimulatedTill): Promise<void> {
    const { db, storeId } = till;
    const transfers = new TransferService(db);
    // Reads the till's own copy, where a transfer may still be on its way although the other store
    // has already ended it.
    const open = await db.storeTransfers.where({ status: "EN_TRANSITO" }).toArray();
    const transfer = business.pick(open);
    // One item is enough, because dispatch sends a single line per transfer.
    const [item] = transfer?.items ?? [];
    if (!transfer || !item) return;
    const { id, originStoreId } = transfer;
    if (originStoreId === storeId) {
      business.note(till, `cancels ${id}`);
      await transfers.cancelTransfer(id, business.boss);
      return;
    }
    const { productId, quantitySent } = item;
    // The bound is one more than was sent, so that the full quantity stays possible here, too: of
    // 5 sent, below(6) decides what arrives.
    const quantity = business.chance(0.3) ? business.below(quantitySent + 1) : quantitySent;
    business.note(till, `receives ${quantity} of ${id}`);
    const received = { [productId]: quantity };
    const shelved = { [productId]: 2 * quantity }; // where the two stores count it in different units
    await transfers.receiveTransfer(id, { received, shelved, notes: "", user: business.boss });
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
    // Keyed by product, which is enough because testOrder makes one line for each counted product.
    const units = new Map<ProductId, number>();
    for (const line of open?.lines ?? []) {
      const missing = remainingToReceive(line);
      // With 12 missing the choice is between 0, 12, 12 and below(12), so a line may get nothing,
      // everything or a part.
      const brought = business.pick([0, missing, missing, business.below(missing)]);
      if (brought > 0) units.set(line.productId, brought);
    }
    // Lines that got nothing are not in the map; if that holds for all of them, no receipt is
    // registered.
    if (!open || units.size === 0) return;
    business.note(till, `receives ${[...units].join(" ")} of ${open.id}`);
    // The same units go in twice: as items of the receipt, and by product for the order they
    // belong to.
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
    // Puts back the whole order as pickOrder read it, with the lines and received quantities this
    // till knew, and changes only status and time.
    await till.db.purchaseOrders.put({ ...open, status: "CANCELLED", updatedAt: now() });
    // Remembered after the put, so an order whose cancellation failed is still expected to follow
    // its receipts.
    cancelled.add(open.id);
  }

  /** What came in of an order is what its receipts say, and its status follows, unless somebody cancelled it. */
  async function checkOrder(db: LocalDatabase, stored: PurchaseOrder): Promise<string[]> {
    const { id, lines, status, receivedAt } = stored;
    const receipts = await db.purchaseReceipts.where("purchaseOrderId").equals(id).toArray();
    // Adds up the items of all receipts of the order per line, in the order of the lines, so that
    // the index can be used for comparing below.
    const received = lines.map(({ productId }) => {
      const items = receipts.flatMap(({ items }) => items);
      const own = items.filter((item) => item.productId === productId);
      return sumRounded(
        own.map(({ quantity }) => quantity),
        3,
      );
    });
    // More than was ordered is complete as well: if two tills each receive the 12 of a line, 24
    // came in and the line is done.
    const isComplete = lines.every(({ quantity }, index) => (received[index] ?? 0) >= quantity);
    // Of two lines of 12, receipts for 12 and 5 make the order PARTIAL; 7 more of the second make
    // it RECEIVED. Without receipts it stays ORDERED.
    const arrived = isComplete ? "RECEIVED" : receipts.length > 0 ? "PARTIAL" : "ORDERED";
    // A cancellation wins over whatever came in before or after it.
    const expected: PurchaseStatus = cancelled.has(id) ? "CANCELLED" : arrived;
    const lastAt = receipts
      .map(({ createdAt }) => createdAt)
      .sort()
      .at(-1);
    // A line that never received anything may lack the field and counts as 0.
    const counted = lines.map(({ receivedQuantity = 0 }) => receivedQuantity);
    // Arrays are compared by their text, such as "12,5", which needs both in line order. The time
    // of arrival matters only for a RECEIVED order and has to be that of its latest receipt.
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
      // prepare gets one store at a time, and the order belongs to the branch alone, so the main
      // store adds none.
      if (storeId === branch) await db.purchaseOrders.add(testOrder(business, now()));
    },

    async stockMoves(db) {
      const transfers = await db.storeTransfers.toArray();
      const receipts = await db.purchaseReceipts.toArray();
      return [
        ...transfers.flatMap(({ items, sentAt, cancelledAt, receivedAt, destinationStoreId }) =>
          items.flatMap(({ productId, barcode, quantitySent, ...item }) => {
            // The item names the product of the sending store; its counterpart is found by the
            // receiving store's id and the barcode.
            const arrived = { productId: `${destinationStoreId}:${barcode}` };
            // What was put on the shelf counts before what was received, as it is in the receiving
            // store's units. Of 5 sent and 4 received, with 8 shelved, the sender loses 5 and the
            // receiver gains 8. If cancelled instead, the sender gets its 5 back.
            const by = item.quantityShelved ?? item.quantityReceived;
            return [
              { productId, at: sentAt, by: -quantitySent },
              ...(cancelledAt ? [{ productId, at: cancelledAt, by: quantitySent }] : []),
              ...(receivedAt ? [{ ...arrived, at: receivedAt, by }] : []),
            ];
          }),
        ),
        ...receipts.flatMap(({ items, createdAt }) =>
          items.map(({ productId = "", quantity }) => ({ productId, at: createdAt, by: quantity })),
        ),
      ];
    },

    async check(db) {
      const transfers = await db.storeTransfers.toArray();
      // Each end leaves its own time on the transfer, so both times together mean that two tills
      // ended it and neither gave way.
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
  // Orders share their order number and line ids; only the generated id tells them apart.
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

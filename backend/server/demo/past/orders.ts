/*
 * Derives purchase orders from deliveries that are already known, and adds a few that never
 * arrived or are still open. Each delivery of products gets an order dated before it, and the
 * newest also lends its supplier and goods to the orders without a delivery. All of them are
 * sorted by time before they are numbered, and the receipts come back with the ids of their
 * orders.
 */
import { addDays, inTimeOrder, limaDate } from "#core/calendar";
import { divideRounded, multiplyRounded } from "#core/db/money/numbers";
import type {
  PurchaseOrder,
  PurchaseOrderLine,
  PurchaseReceipt,
  PurchaseReceiptItem,
  PurchaseStatus,
} from "#core/db/records/purchase";
import type { Supplier } from "#core/db/records/supplier";
import { packCostCents } from "#purchasing/orders/orderCostRules";
import { formatPurchaseOrderNumber } from "#purchasing/orders/orderInputRules";
import { SeededRandom } from "./seededRandom";
import { limaMoment, type PastStore } from "./storePast";

const daysWithOrders = 60;

/** What became of the other orders. The confirmed one should have come three days ago. */
const otherOrders: readonly {
  readonly status: PurchaseStatus;
  readonly daysAgo: number;
  readonly expectedDaysAgo?: number;
  readonly notes?: string;
}[] = [
  { status: "CANCELLED", daysAgo: 33, notes: "El proveedor no tenía stock" },
  { status: "ORDERED", daysAgo: 6, expectedDaysAgo: 3 },
  { status: "RFQ_SENT", daysAgo: 4, notes: "Preguntar por el precio de la caja" },
  { status: "RFQ", daysAgo: 2 },
  { status: "DRAFT", daysAgo: 1 },
];

/**
 * These fields are filled in only after sorting, because the number depends on an order's place
 * among all.
 */
type NewOrder = Omit<PurchaseOrder, "id" | "tenantId" | "storeId" | "orderNumber">;

/**
 * The orders of the last two months: those that the receipts' products came by, of which the last one still lacks a
 * box, and one in every other status.
 */
export function orderGoods(
  store: PastStore,
  receipts: readonly PurchaseReceipt[],
  today: string,
): {
  readonly purchaseOrders: readonly PurchaseOrder[];
  readonly purchaseReceipts: readonly PurchaseReceipt[];
} {
  const firstDay = addDays(today, -daysWithOrders);
  // Receipts without a supplier or without a single product get no order, and those from before
  // the first day don't either.
  const delivered = receipts.filter(
    ({ supplierId, items, createdAt }) =>
      supplierId && items.some(({ productId }) => productId) && limaDate(createdAt) >= firstDay,
  );
  // The last in the list counts as the newest, so the receipts must come in time order.
  const last = delivered.at(-1);
  // With no delivery there is nothing to borrow a supplier and goods from, so the other orders are
  // left out too.
  if (!last?.supplierId) return { purchaseOrders: [], purchaseReceipts: receipts };

  const { supplierId } = last;
  const orders = [
    ...delivered.map((receipt) => deliveredOrder(receipt, receipt === last)),
    ...otherOrders.map((other) => otherOrder(other, supplierId, linesOf(last), today)),
  ].sort((a, b) => inTimeOrder(a.order.createdAt, b.order.createdAt));

  // The key is the receipt object itself, so the lookup below works only with the same objects,
  // not with copies.
  const orderIds = new Map<PurchaseReceipt, string>();
  const purchaseOrders = orders.map(({ order, receipt }, index): PurchaseOrder => {
    const tenantId = store.tenant.id;
    // The id depends on the store and the time of creation, so it stays the same from one start to
    // the next, and no two orders may share a time. Delivered ones are dated 9:00 and the others
    // 10:00, which keeps the two kinds apart.
    const id = `po-${new SeededRandom([tenantId, order.createdAt, "order"].join()).uuid()}`;
    if (receipt) orderIds.set(receipt, id);
    const orderNumber = formatPurchaseOrderNumber(index + 1);
    return { id, tenantId, storeId: tenantId, orderNumber, ...order };
  });
  return {
    purchaseOrders,
    purchaseReceipts: receipts.map((receipt) => {
      const purchaseOrderId = orderIds.get(receipt);
      return purchaseOrderId ? { ...receipt, purchaseOrderId } : receipt;
    }),
  };
}

interface PastOrder {
  readonly order: NewOrder;
  readonly receipt?: PurchaseReceipt;
}

/** Ordered two days before. */
function deliveredOrder(receipt: PurchaseReceipt, lacksBox: boolean): PastOrder {
  const { supplierId = "", createdAt: receivedAt } = receipt;
  const day = limaDate(receivedAt);
  // Where a box is lacking, the first line asks for one pack more than came: 48 received in packs
  // of 12 make 60 ordered. The other lines were delivered in full.
  const lines = linesOf(receipt).map((line, index) => ({
    ...line,
    receivedQuantity: line.quantity,
    ...(lacksBox && index === 0 && { quantity: line.quantity + line.packSize }),
  }));
  return {
    receipt,
    order: {
      supplierId,
      lines,
      expectedDate: day,
      createdAt: limaMoment(addDays(day, -2), 9 * 60),
      updatedAt: receivedAt,
      ...(lacksBox ? { status: "PARTIAL" } : { status: "RECEIVED", receivedAt }),
    },
  };
}

function otherOrder(
  { status, daysAgo, expectedDaysAgo, notes }: (typeof otherOrders)[number],
  supplierId: Supplier["id"],
  lines: readonly PurchaseOrderLine[],
  today: string,
): PastOrder {
  const createdAt = limaMoment(addDays(today, -daysAgo), 10 * 60);
  // One pack of the first product is enough for these. An expected date is set only where the
  // table has one: ordered six days ago, due three days ago.
  return {
    order: {
      ...{ supplierId, status, createdAt, updatedAt: createdAt },
      lines: lines.slice(0, 1).map((line) => ({ ...line, quantity: line.packSize })),
      ...(expectedDaysAgo && { expectedDate: addDays(today, -expectedDaysAgo) }),
      ...(notes && { notes }),
    },
  };
}

/**
 * Items without a product are left out, so the first line is the first product, not always the
 * receipt's first item.
 */
const linesOf = ({ items }: PurchaseReceipt): PurchaseOrderLine[] =>
  items.flatMap((item) => (item.productId ? [lineOf(item, item.productId)] : []));

function lineOf(
  { quantity, unitPrice, enteredQuantity = quantity, enteredUnit = "" }: PurchaseReceiptItem,
  productId: string,
): PurchaseOrderLine {
  // 48 units entered as 4 boxes give packs of 12. Without an entered quantity the pack is 1.
  const packSize = divideRounded(quantity, enteredQuantity, 0);
  // The quantity is worked out again from whole packs: 49 units in 4 boxes give a pack of 12 and
  // 48 ordered, while the suggestion stays at 49. A unit that ends in " x12" is written " x 12" in
  // the label.
  return {
    id: `line-${productId}`,
    productId,
    quantity: multiplyRounded(enteredQuantity, packSize, 3),
    unitCostCents: packCostCents(unitPrice, packSize),
    packSize,
    packLabel: enteredUnit.replace(/ x(\d+)$/, " x $1"),
    suggestedUnits: quantity,
  };
}

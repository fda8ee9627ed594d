/*
 * Turns a fixed table of past dispatches into transfer records between the bakery and its branch.
 * For a row, moveGoods settles the direction and the day, sentGoods has buildTransfer make the
 * record as it left, and ended lays on top what the row's status says came of it. Ids and times
 * follow from the day and the row's place in the table, so the same today gives the same ones
 * again.
 */
import type { DemoShop } from "#admin/demo/demoShop";
import { addDays } from "#core/calendar";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { StoreTransfer, TransferStatus } from "#core/db/records/transfer";
import { buildTransfer, formatTransferNumber } from "#stock/transfers/transferRules";
import type { DemoBusiness } from "../demoBusiness";
import { SeededRandom } from "./seededRandom";
import { limaMoment } from "./storePast";

interface PastTransfer {
  readonly daysAgo: number;
  readonly isToBranch: boolean;
  /**
   * The names must be those of the sender's catalogue, letter for letter: sentGoods drops a name
   * it doesn't find there.
   */
  readonly goods: Readonly<Record<Product["name"], number>>;
  readonly status: TransferStatus;
  readonly originNotes?: string;
  readonly destinationNotes?: string;
}

/** The last one waits in the main store: the torta costs more by now, and nobody there sells piononos yet. */
const transfers: readonly PastTransfer[] = [
  { daysAgo: 24, isToBranch: true, goods: { "Café Pasado": 20 }, status: "RECIBIDO" },
  {
    ...{ daysAgo: 12, isToBranch: true, status: "DISCREPANCIA" },
    goods: { "Torta de Chocolate (porción)": 10 },
    destinationNotes: "Dos porciones llegaron aplastadas",
  },
  { daysAgo: 6, isToBranch: true, goods: { "Café Pasado": 12 }, status: "CANCELADO" },
  { daysAgo: 1, isToBranch: true, goods: { "Café Pasado": 15 }, status: "EN_TRANSITO" },
  {
    ...{ daysAgo: 1, isToBranch: false, status: "EN_TRANSITO" },
    goods: { "Torta de Chocolate (porción)": 6, "Pionono de Manjar (porción)": 8 },
    originNotes: "Va en la camioneta de la tarde",
  },
];

/** What the bakery and its branch sent each other, in every status. */
export function moveGoods({ shop, branch }: DemoBusiness, today: string): StoreTransfer[] {
  // The place in the table goes into the id, the number and the minute, which keeps rows of one
  // day apart: the last two both left yesterday, at 15:30 and 15:40.
  return transfers.map((transfer, index) => {
    const [from, to] = transfer.isToBranch ? [shop, branch] : [branch, shop];
    const day = addDays(today, -transfer.daysAgo);
    const sent = sentGoods(transfer, from, to, {
      id: new SeededRandom(`${day} transfer ${index}`).uuid(),
      transferNumber: formatTransferNumber(index, Number(day.slice(0, 4))),
      sentAt: limaMoment(day, 15 * 60 + 10 * index),
    });
    return ended(sent, transfer, to, limaMoment(day, 17 * 60 + 10 * index));
  });
}

function sentGoods(
  { goods, originNotes = "" }: PastTransfer,
  from: DemoShop,
  to: DemoShop,
  made: Parameters<typeof buildTransfer>[2],
): StoreTransfer {
  const [[origin], [destination]] = [from.tenants, to.tenants];
  const products = new Map<ProductId, Product>();
  // The lines follow the order of the catalogue, not that of the goods. A branch's higher cost
  // must be in the products before buildTransfer gets them.
  for (const product of from.products) {
    if (product.name in goods) products.set(product.id, costingMore(product, from));
  }
  const lines = [...products.values()].map(({ id, name }) => ({
    productId: id,
    quantity: goods[name] ?? 0,
  }));
  if (!origin || !destination) throw new Error("The demo has no two stores.");
  const user = workerOf(from);
  return buildTransfer({ origin, destination, lines, notes: originNotes, user }, products, made);
}

/** The branch pays a little more for its chocolate. */
const costingMore = (product: Product, { tenants: [store] }: DemoShop): Product =>
  store?.isBranch ? { ...product, costPrice: product.costPrice + 0.5 } : product;

function ended(
  sent: StoreTransfer,
  { status, destinationNotes }: PastTransfer,
  to: DemoShop,
  at: string,
): StoreTransfer {
  // Still on its way: the later moment goes unused and nothing is received.
  if (status === "EN_TRANSITO") return sent;
  if (status === "CANCELADO") {
    const notes = `Despacho anulado por ${sent.sentByUserName}`;
    return { ...sent, status, cancelledAt: at, destinationNotes: notes };
  }
  // Taken from every item, not from the total: of 10 portions sent, 8 arrive. Goods of such a row
  // must be 2 or more, or the received quantity falls below zero.
  const missing = status === "DISCREPANCIA" ? 2 : 0;
  const receiver = workerOf(to);
  return {
    ...sent,
    status,
    items: sent.items.map((item) => ({ ...item, quantityReceived: item.quantitySent - missing })),
    receivedByUserId: receiver.id,
    receivedByUserName: receiver.name,
    receivedAt: at,
    ...(destinationNotes && { destinationNotes }),
  };
}

function workerOf({ users }: DemoShop) {
  const [worker] = users;
  if (!worker) throw new Error("Nobody works in the demo's store.");
  return worker;
}

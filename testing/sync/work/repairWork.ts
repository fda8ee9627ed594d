import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { ServiceOrder } from "#core/db/records/serviceOrder";
import { generateUuid } from "#core/uuid";
import { lineSaleIds } from "#pos/sales/chargedLineRules";
import {
  canCancelOrder,
  linesToCharge,
  serviceOrderTotals,
} from "#serviceOrders/lines/serviceLineRules";
import {
  isNotCancelledOrAbandoned,
  isOpenServiceStatus,
  isReadyServiceStatus,
} from "#serviceOrders/orders/serviceStatusRules";
import { testCustomer } from "../../records";
import { newServiceTestLine, newTestIntake } from "../../serviceRecords";
import { chargeRepair, repairsAt } from "../repairs";
import {
  countedProducts,
  now,
  type SimulatedBusiness,
  type SimulatedTill,
  type Work,
} from "./work";

const ownerOf = (storeId: TenantId) => `${storeId}:owner`;

/** Devices are taken in, paid, handed over or given up, each time at whatever till stands nearest. */
export function repairWork(business: SimulatedBusiness): Work {
  const charged = new Set<string>();

  const scopeOf = ({ storeId }: SimulatedTill) => ({ tenantId: storeId, storeId });
  const actor = () => ({ actorId: "user-1", now: now() });

  /** With work, a part that costs and one for nothing. */
  async function takeIn(till: SimulatedTill): Promise<void> {
    const repairs = repairsAt(till, Number(till.name));
    const scope = scopeOf(till);
    const id = generateUuid();
    const [free, paid] = countedProducts(till.storeId);
    business.note(till, `takes in ${id}`);
    const customerId = ownerOf(till.storeId);
    await repairs.createOrder(newTestIntake({ ...scope, id, customerId, now: now() }));
    const line = { kind: "PART", now: now() } as const;
    await repairs.addLines(scope, id, [
      newServiceTestLine({ id: generateUuid(), now: now() }),
      newServiceTestLine({ ...line, id: generateUuid(), productId: paid, unitPriceCents: 1200 }),
      newServiceTestLine({ ...line, id: generateUuid(), productId: free, unitPriceCents: 0 }),
    ]);
  }

  /** One of the last orders that the till knows. */
  async function pickOrder(
    { db, storeId }: SimulatedTill,
    isWanted: (order: ServiceOrder) => boolean,
  ): Promise<ServiceOrder | undefined> {
    const orders = await db.serviceOrders.where("storeId").equals(storeId).sortBy("receivedAt");
    return business.pick(orders.filter(isWanted).slice(-3));
  }

  async function charge(till: SimulatedTill): Promise<void> {
    const scope = scopeOf(till);
    const order = await pickOrder(till, ({ status }) => isNotCancelledOrAbandoned(status));
    if (!order) return;
    const { lines } = await repairsAt(till, Number(till.name)).getOrder(scope, order.id);
    const chosen = linesToCharge(lines).slice(0, 1 + business.below(2));
    if (chosen.length === 0) return;
    const saleId = generateUuid();
    business.note(till, `charges ${chosen.length} lines of ${order.id}: ${saleId}`);
    const keepInShop = business.chance(0.3);
    await chargeRepair(till, { orderId: order.id, lines: chosen, saleId, keepInShop });
    charged.add(saleId);
  }

  async function voidCharge(till: SimulatedTill): Promise<void> {
    const sales = await till.db.sales.where("status").equals("COMPLETED").sortBy("createdAt");
    const own = sales.filter(({ id, tenantId }) => tenantId === till.storeId && charged.has(id));
    const sale = business.pick(own.slice(-3));
    if (!sale) return;
    business.note(till, `voids ${sale.id} of a repair`);
    await till.corrections.cancelSale({
      saleId: sale.id,
      reason: "Error",
      currentShift: null,
      currentUser: business.boss,
    });
  }

  async function close(till: SimulatedTill): Promise<void> {
    const repairs = repairsAt(till, Number(till.name));
    const scope = scopeOf(till);
    const order = await pickOrder(
      till,
      ({ status }) => isOpenServiceStatus(status) || isReadyServiceStatus(status),
    );
    if (!order) return;
    const { lines } = await repairs.getOrder(scope, order.id);
    if (business.chance(0.3) && canCancelOrder(order, lines)) {
      business.note(till, `cancels ${order.id}`);
      await repairs.cancel(scope, order.id, { ...actor(), reason: "Ya no lo quiere" });
    } else if (serviceOrderTotals(lines).pending === 0) {
      business.note(till, `hands ${order.id} over`);
      if (order.status !== "LISTO") {
        await repairs.changeStatus(scope, order.id, "LISTO", actor());
      }
      await repairs.deliver(scope, order.id, actor());
    }
  }

  return {
    acts: [takeIn, charge, charge, voidCharge, close],

    async prepare(db, storeId) {
      await db.customers.add(testCustomer({ id: ownerOf(storeId), tenantId: storeId }));
    },

    /** What was charged left the stock with its sale, and free parts with the delivery that stands. */
    async stockMoves(db) {
      const used = await db.stockAdjustments.where({ reason: "CONSUMO_INTERNO" }).toArray();
      const orders = await db.serviceOrders.toArray();
      const delivered = new Set(orders.map(({ deliveredAt }) => deliveredAt));
      return used
        .filter(({ createdAt }) => delivered.has(createdAt))
        .map(({ itemId, quantity, createdAt }) => ({
          productId: itemId,
          at: createdAt,
          by: -quantity,
        }));
    },

    /** A line names all sales that took money for it, and no other. */
    async check(db: LocalDatabase) {
      const problems: string[] = [];
      const named = new Map<string, number>();
      for (const line of await db.serviceOrderLines.toArray()) {
        for (const saleId of lineSaleIds(line)) named.set(saleId, (named.get(saleId) ?? 0) + 1);
        if (line.saleId && line.status === "ANULADA") problems.push(`${line.id}: paid, but void`);
      }
      for (const id of charged) {
        const sale = await db.sales.get(id);
        const expected = sale?.status === "COMPLETED" ? sale.items.length : 0;
        const found = named.get(id) ?? 0;
        if (found !== expected) problems.push(`${id}: ${found} lines for ${expected}`);
      }
      return problems;
    },
  };
}

/*
 * Takes a repair order from intake to delivery or cancellation, with charging and voiding in
 * between. takeIn creates orders with lines, the acts of repairChargeWork settle them, and close
 * ends those that are paid or may be cancelled. No act waits for another: each looks up an order
 * in its till's database and does nothing if none fits. The money is checked by the charging part,
 * while stockMoves adds what left the stock on delivery.
 */
import type { TenantId } from "#core/db/records/ids";
import { generateUuid } from "#core/uuid";
import { canCancelOrder, serviceOrderTotals } from "#serviceOrders/lines/serviceLineRules";
import {
  isOpenServiceStatus,
  isReadyServiceStatus,
} from "#serviceOrders/orders/serviceStatusRules";
import { testCustomer } from "../../records";
import { newServiceTestLine, newTestIntake } from "../../serviceRecords";
import { repairsAt } from "../repairs";
import { pickRepair, repairChargeWork } from "./repairChargeWork";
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
  // Made once, so that its acts and its check share one set of charged sales.
  const charges = repairChargeWork(business);

  const scopeOf = ({ storeId }: SimulatedTill) => ({ tenantId: storeId, storeId });
  // A function, because each step needs the time at which it happens.
  const actor = () => ({ actorId: "user-1", now: now() });

  /** With work, a part that costs and one for nothing. */
  async function takeIn(till: SimulatedTill): Promise<void> {
    const repairs = repairsAt(till, Number(till.name));
    const scope = scopeOf(till);
    const id = generateUuid();
    // The first counted product is given away and the second is sold, so both ways of leaving the
    // stock occur in every order.
    const [free, paid] = countedProducts(till.storeId);
    business.note(till, `takes in ${id}`);
    const customerId = ownerOf(till.storeId);
    // The order has to exist before its lines, which are added under the same id.
    await repairs.createOrder(newTestIntake({ ...scope, id, customerId, now: now() }));
    const line = { kind: "PART", now: now() } as const;
    await repairs.addLines(scope, id, [
      newServiceTestLine({ id: generateUuid(), now: now() }),
      newServiceTestLine({ ...line, id: generateUuid(), productId: paid, unitPriceCents: 1200 }),
      newServiceTestLine({ ...line, id: generateUuid(), productId: free, unitPriceCents: 0 }),
    ]);
  }

  async function close(till: SimulatedTill): Promise<void> {
    const repairs = repairsAt(till, Number(till.name));
    const scope = scopeOf(till);
    const order = await pickRepair(
      business,
      till,
      ({ status }) => isOpenServiceStatus(status) || isReadyServiceStatus(status),
    );
    if (!order) return;
    const { lines } = await repairs.getOrder(scope, order.id);
    // An order that is not cancelled here, by chance or by rule, can still be handed over below if
    // nothing is pending. With money pending it stays open for a later act.
    if (business.chance(0.3) && canCancelOrder(order, lines)) {
      business.note(till, `cancels ${order.id}`);
      await repairs.cancel(scope, order.id, { ...actor(), reason: "Ya no lo quiere" });
    } else if (serviceOrderTotals(lines).pending === 0) {
      business.note(till, `hands ${order.id} over`);
      // Delivery follows from LISTO, so an order still in an earlier status passes through it
      // first; one already there is not changed again.
      if (order.status !== "LISTO") {
        await repairs.changeStatus(scope, order.id, "LISTO", actor());
      }
      await repairs.deliver(scope, order.id, actor());
    }
  }

  return {
    acts: [takeIn, ...charges.acts, close],

    async prepare(db, storeId) {
      // Every intake of the store names this customer as the owner.
      await db.customers.add(testCustomer({ id: ownerOf(storeId), tenantId: storeId }));
    },

    /** What was charged left the stock with its sale, and free parts with the delivery that stands. */
    async stockMoves(db) {
      const used = await db.stockAdjustments.where({ reason: "CONSUMO_INTERNO" }).toArray();
      const orders = await db.serviceOrders.toArray();
      // If two tills delivered the same order, it keeps one deliveredAt in the end. Adjustments
      // made at another time belong to a delivery that did not stand.
      const delivered = new Set(orders.map(({ deliveredAt }) => deliveredAt));
      return used
        .filter(({ createdAt }) => delivered.has(createdAt))
        .map(({ itemId, quantity, createdAt }) => ({
          productId: itemId,
          at: createdAt,
          by: -quantity,
        }));
    },

    check: charges.check,
  };
}

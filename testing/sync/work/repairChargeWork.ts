/*
 * Charges lines of repair orders in parts and voids some of those sales again, possibly at another
 * till than the one that charged. The ids of all sales made here are kept in a set shared by the
 * tills; voidCharge uses it to leave other sales alone, and check to know which ones to examine.
 * pickRepair is also there for other repair acts, which pass their own condition.
 */
import type { LocalDatabase } from "#core/db/localDatabase";
import type { ServiceOrder } from "#core/db/records/serviceOrder";
import { generateUuid } from "#core/uuid";
import { lineSaleIds } from "#pos/sales/chargedLineRules";
import { linesToCharge } from "#serviceOrders/lines/serviceLineRules";
import { isNotCancelledOrAbandoned } from "#serviceOrders/orders/serviceStatusRules";
import { chargeRepair, repairsAt } from "../repairs";
import type { SimulatedBusiness, SimulatedTill, Work } from "./work";

/** Repairs are paid in parts, and charges taken back, each time at whatever till stands nearest. */
export function repairChargeWork(business: SimulatedBusiness): Work {
  const charged = new Set<string>();

  async function charge(till: SimulatedTill): Promise<void> {
    const scope = { tenantId: till.storeId, storeId: till.storeId };
    // The order comes from this till's database, so another till may have charged the same lines
    // without this one knowing.
    const order = await pickRepair(business, till, ({ status }) =>
      isNotCancelledOrAbandoned(status),
    );
    if (!order) return;
    // The name of the till has to be numeric text, since it is passed on as a number.
    const { lines } = await repairsAt(till, Number(till.name)).getOrder(scope, order.id);
    // At most one or two lines at once, so that an order usually needs several sales until it is
    // paid.
    const chosen = linesToCharge(lines).slice(0, 1 + business.below(2));
    if (chosen.length === 0) return;
    const saleId = generateUuid();
    business.note(till, `charges ${chosen.length} lines of ${order.id}: ${saleId}`);
    const keepInShop = business.chance(0.3);
    await chargeRepair(till, { orderId: order.id, lines: chosen, saleId, keepInShop });
    // Added once the charge went through; after a failed one, check expects nothing of that id.
    charged.add(saleId);
  }

  async function voidCharge(till: SimulatedTill): Promise<void> {
    const sales = await till.db.sales.where("status").equals("COMPLETED").sortBy("createdAt");
    // The set holds sales of every till, so a charge made elsewhere can be voided here as soon as
    // this database has it.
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

  return {
    acts: [charge, charge, voidCharge],

    /** A line names all sales that took money for it, and no other. */
    async check(db: LocalDatabase) {
      const problems: string[] = [];
      const named = new Map<string, number>();
      for (const line of await db.serviceOrderLines.toArray()) {
        // A line may name several sales and counts once for each of them.
        for (const saleId of lineSaleIds(line)) named.set(saleId, (named.get(saleId) ?? 0) + 1);
        if (line.saleId && line.status === "ANULADA") problems.push(`${line.id}: paid, but void`);
      }
      for (const id of charged) {
        const sale = await db.sales.get(id);
        // A completed sale of 2 items must be named by 2 lines. One that was voided, or is not in
        // the database, must be named by none.
        const expected = sale?.status === "COMPLETED" ? sale.items.length : 0;
        const found = named.get(id) ?? 0;
        if (found !== expected) problems.push(`${id}: ${found} lines for ${expected}`);
      }
      return problems;
    },
  };
}

/** One of the last orders that the till knows. */
export async function pickRepair(
  business: SimulatedBusiness,
  { db, storeId }: SimulatedTill,
  isWanted: (order: ServiceOrder) => boolean,
): Promise<ServiceOrder | undefined> {
  const orders = await db.serviceOrders.where("storeId").equals(storeId).sortBy("receivedAt");
  // Filters before it cuts, so these are the last three wanted orders, not the wanted ones among
  // the last three. Without a match there is nothing to pick, and callers have to expect
  // undefined.
  return business.pick(orders.filter(isWanted).slice(-3));
}

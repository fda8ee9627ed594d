import { loadShiftTotals } from "#cash/shiftService";
import type { LocalDatabase } from "#core/db/localDatabase";
import { centsToSoles, sumCents, toCents } from "#core/db/money/cents";
import { subtractSoles, sumSoles } from "#core/db/money/soles";
import type { TenantId } from "#core/db/records/ids";
import type { ServiceOrder, ServiceOrderLine } from "#core/db/records/serviceOrder";
import { generateUuid } from "#core/uuid";
import { doubleChargeWarnings } from "#serviceOrders/charge/doubleChargeRules";
import { chainRoots } from "#serviceOrders/lines/serviceLineChangeRules";
import {
  discountableLines,
  isLineActive,
  linesToCharge,
  serviceOrderTotals,
} from "#serviceOrders/lines/serviceLineRules";
import { isClosedServiceStatus } from "#serviceOrders/orders/serviceStatusRules";
import {
  isPaidFromDrawer,
  pendingPartPurchases,
} from "#serviceOrders/outsideParts/partPurchaseRules";
import { ServicePartPaymentService } from "#serviceOrders/outsideParts/servicePartPaymentService";
import { strayPartPayments } from "#serviceOrders/outsideParts/strayPaymentRules";
import { testCustomer, testShift } from "../../records";
import { newServiceTestLine, newTestIntake } from "../../serviceRecords";
import { repairsAt } from "../repairs";
import { repairChargeWork } from "./repairChargeWork";
import { now, refusal, type SimulatedBusiness, type SimulatedTill, type Work } from "./work";

const ownerOf = (storeId: TenantId) => `${storeId}:owner`;

const newPart = () =>
  newServiceTestLine({
    id: generateUuid(),
    kind: "OUTSIDE_PART",
    partPaidWith: "PENDING",
    unitCostCents: 300,
    now: now(),
  });

interface OpenBill {
  readonly order: ServiceOrder;
  readonly lines: readonly ServiceOrderLine[];
}

/** What a repair costs is corrected, discounted and voided, and its parts are bought, at whatever till stands nearest. */
export function billWork(business: SimulatedBusiness): Work {
  /** What parts really took out of each drawer, less what came back. */
  const spent = new Map<string, number>();
  const voidedLines = new Set<string>();
  const charges = repairChargeWork(business);

  const scopeOf = ({ storeId }: SimulatedTill) => ({ tenantId: storeId, storeId });
  const actor = () => ({ actorId: business.boss.id, now: now() });

  async function drawerOf({ db, storeId, name }: SimulatedTill) {
    const { id, name: cashierName, role: cashierRole } = business.boss;
    const shift = (await db.cashShifts.get(`${storeId}:${name}`)) ?? null;
    return { shift, cashierId: id, cashierName, cashierRole };
  }

  function spend(shiftId: string | undefined, soles: number): void {
    if (shiftId) spent.set(shiftId, sumSoles([spent.get(shiftId) ?? 0, soles]));
  }

  async function takeIn(till: SimulatedTill): Promise<void> {
    const id = generateUuid();
    business.note(till, `takes in ${id}`);
    const customerId = ownerOf(till.storeId);
    const intake = newTestIntake({ ...scopeOf(till), id, customerId, now: now() });
    const budget = [newPart(), newPart(), newServiceTestLine({ id: generateUuid(), now: now() })];
    await repairsAt(till, Number(till.name)).createOrder({ ...intake, budget });
  }

  /** Something that happens to the bill of the last device that is here; what a rule refuses doesn't. */
  const onBill =
    (change: (till: SimulatedTill, bill: OpenBill) => Promise<void>) =>
    async (till: SimulatedTill): Promise<void> => {
      const { db, storeId } = till;
      const orders = await db.serviceOrders.where("storeId").equals(storeId).sortBy("receivedAt");
      const order = orders.findLast(({ status }) => !isClosedServiceStatus(status));
      if (!order) return takeIn(till);
      const { lines } = await repairsAt(till).getOrder(scopeOf(till), order.id);
      await change(till, { order, lines }).catch(refusal);
    };

  const quotePart = onBill(async (till, { order }) => {
    const line = newPart();
    business.note(till, `quotes the part ${line.id} for ${order.id}`);
    await repairsAt(till).addLines(scopeOf(till), order.id, [line]);
  });

  const correct = onBill(async (till, { lines }) => {
    const line = business.pick(discountableLines(lines));
    if (!line) return;
    const id = generateUuid();
    business.note(till, `corrects ${line.id}: ${id}`);
    const { kind, productId, description, unitCostCents } = line;
    const unitPriceCents = line.unitPriceCents + business.below(300);
    const fields = { id, kind, productId, description, unitCostCents, unitPriceCents };
    const input = newServiceTestLine({ ...fields, now: now() });
    await repairsAt(till).replaceLine(scopeOf(till), line.id, input);
  });

  const discount = onBill(async (till, { order, lines }) => {
    const line = business.pick(discountableLines(lines));
    if (!line) return;
    business.note(till, `discounts ${line.id}`);
    const discounts = new Map([[line.id, business.below(900)]]);
    const by = { ...actor(), deviceId: till.deviceId };
    await repairsAt(till).discountLines(scopeOf(till), order.id, discounts, by);
  });

  const buyPart = onBill(async (till, { lines }) => {
    const line = business.pick(pendingPartPurchases(lines));
    if (!line) return;
    const paidWith = business.pick(["CASH_DRAWER", "CASH_DRAWER", "DIGITAL"] as const);
    const amountCents = 300 + business.below(300);
    const cash = await drawerOf(till);
    business.note(till, `buys ${line.id}: ${amountCents} ${paidWith}`);
    const parts = new ServicePartPaymentService(till.db);
    await parts.payOutsidePart(scopeOf(till), line.id, { paidWith, amountCents, cash }, actor());
    if (paidWith === "CASH_DRAWER") spend(cash.shift?.id, centsToSoles(amountCents));
  });

  const voidLine = onBill(async (till, { lines }) => {
    const line = business.pick(discountableLines(lines));
    if (!line) return;
    const recovered = business.chance(0.5);
    business.note(till, `voids ${line.id}, its money is ${recovered ? "back" : "lost"}`);
    const by = { by: business.boss.id, at: now(), reason: "Ya no lo quiere" };
    if (!isPaidFromDrawer(line)) {
      await repairsAt(till).voidLine(scopeOf(till), line.id, by);
      voidedLines.add(line.id);
      return;
    }
    const cash = await drawerOf(till);
    const parts = new ServicePartPaymentService(till.db);
    await parts.voidPaidOutsidePart(scopeOf(till), line.id, { ...by, recovered, cash });
    voidedLines.add(line.id);
    if (recovered) spend(cash.shift?.id, -centsToSoles(line.partPurchase?.amountCents ?? 0));
  });

  const findMoney = onBill(async (till, { order, lines }) => {
    const parts = new ServicePartPaymentService(till.db);
    const movements = await parts.listPartMovements(scopeOf(till), order.id);
    const payment = business.pick(strayPartPayments(order, lines, movements));
    if (!payment) return;
    const recovered = payment.kind === "DOUBLE" || business.chance(0.5);
    business.note(till, `finds ${payment.amountCents} of ${payment.line.id}: ${recovered}`);
    const cash = await drawerOf(till);
    const answer = { by: business.boss.id, at: now(), recovered, cash };
    await parts.settleStrayPayment(scopeOf(till), payment, answer);
    if (recovered) spend(cash.shift?.id, -centsToSoles(payment.amountCents));
  });

  return {
    acts: [
      ...[quotePart, correct, correct, discount, buyPart, buyPart, voidLine, findMoney],
      ...charges.acts,
    ],

    async prepare(db, storeId) {
      const names = ["1", "2"].map((name) => `${storeId}:${name}`);
      await db.customers.add(testCustomer({ id: ownerOf(storeId), tenantId: storeId }));
      await db.cashShifts.bulkAdd(names.map((id) => testShift({ id, tenantId: storeId })));
    },

    async check(db) {
      const problems = await charges.check(db);
      for (const shift of await db.cashShifts.toArray()) {
        const { id, initialCash, expectedCash } = shift;
        const left = subtractSoles(initialCash, spent.get(id) ?? 0);
        const totals = await loadShiftTotals(db, shift);
        if (expectedCash !== left || totals.expectedCash !== left) {
          problems.push(`${id}: ${left} in the drawer, ${expectedCash} expected`);
        }
      }
      for (const order of await db.serviceOrders.toArray()) {
        problems.push(...(await checkBill(db, order, voidedLines)));
      }
      return problems;
    },
  };
}

/**
 * Nobody pays twice without a warning, nor is asked for what somebody voided, and whatever left a drawer bought a part, is
 * given up or asked for.
 */
async function checkBill(
  db: LocalDatabase,
  order: ServiceOrder,
  voidedLines: ReadonlySet<string>,
): Promise<string[]> {
  const { tenantId, storeId, id } = order;
  const scope = { tenantId, storeId };
  const { lines } = await repairsAt({ db }).getOrder(scope, id);
  const events = await repairsAt({ db }).getEvents(scope, id);
  const problems: string[] = [];
  const roots = chainRoots(lines);

  const voidedRoots = new Set(
    lines.filter((line) => voidedLines.has(line.id)).map((line) => roots.get(line.id)),
  );
  for (const line of linesToCharge(lines)) {
    if (voidedRoots.has(roots.get(line.id))) problems.push(`${line.id}: voided, but to be paid`);
  }
  if (doubleChargeWarnings(order, lines, events).length === 0) {
    const active = lines.filter(isLineActive);
    if (new Set(active.map((line) => roots.get(line.id))).size < active.length) {
      problems.push(`${id}: a line counts twice`);
    }
    const sales = await db.sales.where("status").equals("COMPLETED").toArray();
    const paid = sales.filter(({ serviceOrderId }) => serviceOrderId === id);
    const earned = sumCents(paid.map(({ totalAmount }) => toCents(totalAmount)));
    const { billed } = serviceOrderTotals(lines);
    if (earned !== billed) problems.push(`${id}: ${billed} billed, ${earned} earned`);
  }

  const movements = await new ServicePartPaymentService(db).listPartMovements(scope, id);
  const spent = sumCents(
    movements.map(({ type, amount }) => toCents(type === "OUT" ? amount : -amount)),
  );
  const explained = new Map(
    lines
      .filter((line) => isLineActive(line) || line.partPurchase?.refund?.recovered === false)
      .map(({ partPurchase }) => [partPurchase?.cashMovementId, partPurchase?.amountCents ?? 0]),
  );
  explained.delete(undefined);
  const asked = strayPartPayments(order, lines, movements).map(({ amountCents }) => amountCents);
  const known = sumCents([...explained.values(), ...asked]);
  if (spent > known) problems.push(`${id}: ${spent} left the drawers for ${known}`);
  return problems;
}

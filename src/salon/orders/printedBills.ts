import type { LocalDatabase } from "#core/db/localDatabase";
import type { OpenOrderId, OrderLine, OrderLineId } from "#core/db/records/salon";
import { isInScope, type Scope } from "#core/db/scopeRules";

// What stood on a pre-bill isn't taken off behind the till's back: somebody could keep the difference. Each runs inside a
// transaction of its caller.

interface PrintedBills {
  /** The account, and those that went over to it. */
  readonly orderIds: readonly OpenOrderId[];
  /** The lines on each pre-bill. Undefined where nobody noted them. */
  readonly bills: readonly (readonly unknown[] | undefined)[];
}

async function loadBills(
  db: LocalDatabase,
  scope: Scope,
  orderId: OpenOrderId,
): Promise<PrintedBills> {
  const orderIds = new Set([orderId]);
  const bills: (readonly unknown[] | undefined)[] = [];
  for (const id of orderIds) {
    const events = await db.orderEvents.where("orderId").equals(id).toArray();
    for (const { kind, payload } of events.filter((event) => isInScope(event, scope))) {
      if (kind === "MERGE") orderIds.add(String(payload.fromOrderId));
      if (kind !== "BILL_PRINTED") continue;
      bills.push(Array.isArray(payload.lineIds) ? payload.lineIds : undefined);
    }
  }
  return { orderIds: [...orderIds], bills };
}

/** Whether guests were shown what they owe, also before their account went over to this one. */
export const wasBillPrinted = async (
  db: LocalDatabase,
  scope: Scope,
  orderId: OpenOrderId,
): Promise<boolean> => (await loadBills(db, scope, orderId)).bills.length > 0;

/** The lines of an account that guests saw on a pre-bill, and those that came in the place of one. */
export async function loadBilledLineIds(
  db: LocalDatabase,
  scope: Scope,
  orderId: OpenOrderId,
): Promise<ReadonlySet<OrderLineId>> {
  const { orderIds, bills } = await loadBills(db, scope, orderId);
  if (bills.length === 0) return new Set();
  const lines = await db.orderLines.where("orderId").anyOf(orderIds).toArray();
  const byId = new Map(lines.map((line) => [line.id, line]));
  const isEverythingBilled = bills.includes(undefined);
  const billed = new Set<unknown>(bills.flatMap((lineIds) => lineIds ?? []));
  const isBilled = (line: OrderLine | undefined): boolean => {
    const seen = new Set<OrderLine>();
    for (let one = line; one && !seen.has(one); one = byId.get(one.replacesLineId ?? "")) {
      if (billed.has(one.id)) return true;
      seen.add(one);
    }
    return false;
  };
  return new Set(lines.filter((line) => isEverythingBilled || isBilled(line)).map(({ id }) => id));
}

/*
 * Turns the story of one repair into the order, lines and events that it leaves behind. The order
 * is built first, because the lines and the first events are made from it. Then the course is
 * replayed over that order state by state, and each step adds an event with its own time. A
 * warranty repair also needs the order of the earlier repair, which the caller tells first and
 * passes in.
 */
import type { Customer } from "#core/db/records/customer";
import type { DeviceId, IsoTime } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type {
  PartPaidWith,
  ServiceLineKind,
  ServiceOrder,
  ServiceOrderEvent,
  ServiceOrderLine,
  ServiceStatus,
} from "#core/db/records/serviceOrder";
import type { User } from "#core/db/records/user";
import { generateUuid } from "#core/uuid";
import { newServiceLine } from "#serviceOrders/lines/serviceLineRules";
import { buildServiceOrderEvent } from "#serviceOrders/orders/serviceOrderRecords";
import { buildServiceOrder, type ServiceIntake } from "#serviceOrders/orders/serviceOrderRules";
import { changeServiceStatus } from "#serviceOrders/orders/serviceStatusRules";
import { demoRepairShopId } from "../demoStoreIds";

/** A device from the day it came in, as far as it has got. */
export interface Repair
  extends Pick<
    ServiceIntake,
    | "device"
    | "reportedFault"
    | "accessories"
    | "accessoriesNote"
    | "intakeChecks"
    | "intakeNote"
    | "promisedAt"
    | "urgent"
    | "warrantyDays"
    | "notes"
  > {
  readonly customer: Customer;
  readonly technician: User;
  readonly receivedAt: IsoTime;
  /**
   * May be empty: the repair then has no lines and no LINE event.
   */
  readonly work: readonly RepairWork[];
  /** The states that it went through since, each with its time. */
  readonly course: readonly (readonly [ServiceStatus, IsoTime])[];
  /** The repair that didn't last: this one is its warranty. */
  readonly origin?: Repair;
}

export interface RepairWork {
  readonly kind: ServiceLineKind;
  readonly description: string;
  /** In soles, as are all prices here. */
  readonly price: number;
  /**
   * Counts as 0 when it is left out, as labour does.
   */
  readonly cost?: number;
  readonly product?: Product;
  readonly paidWith?: PartPaidWith;
}

/**
 * The order is in the last state of its course, while the lines were made from it as it was
 * received. For a warranty repair, one of the events belongs to the earlier order.
 */
export interface RepairRecords {
  readonly order: ServiceOrder;
  readonly lines: readonly ServiceOrderLine[];
  readonly events: readonly ServiceOrderEvent[];
}

/** The records that the workshop's own services would have written. */
export function tellRepair(
  tillId: DeviceId,
  number: string,
  { customer, technician, receivedAt, work, course, origin: _told, ...intake }: Repair,
  origin?: ServiceOrder,
): RepairRecords {
  const taken = { actorId: technician.id, now: receivedAt };
  // The story's own origin was taken out of intake above, so that the nested repair doesn't end up
  // in the order. Only the id of the earlier order goes in.
  const received = buildServiceOrder({
    ...intake,
    id: generateUuid(),
    tenantId: demoRepairShopId,
    storeId: demoRepairShopId,
    number,
    customerId: customer.id,
    customerName: customer.name,
    customerPhone: customer.phone ?? "",
    technicianName: technician.name,
    receivedBy: technician.id,
    now: receivedAt,
    deviceId: tillId,
    originOrderId: origin?.id,
  });
  // One line per piece of work, with a quantity of 1 and amounts in cents: a price of 35 soles
  // becomes 3500.
  const lines = work.map(({ description, price, cost = 0, product, kind, paidWith }) =>
    newServiceLine(received, {
      id: generateUuid(),
      kind,
      productId: product?.id,
      description,
      quantity: 1,
      unitPriceCents: price * 100,
      unitCostCents: cost * 100,
      partPaidWith: paidWith,
      createdBy: technician.id,
      deviceId: tillId,
      now: receivedAt,
    }),
  );
  const created = { number, ...(origin && { originNumber: origin.number }) };
  const events = [buildServiceOrderEvent(received, "CREATED", taken, created)];
  // Written on the earlier order, with the number of the new one, so that the two point at each
  // other.
  if (origin) events.push(buildServiceOrderEvent(origin, "WARRANTY", taken, { number }));
  if (lines.length > 0) {
    events.push(buildServiceOrderEvent(received, "LINE", taken, { added: lines.length }));
  }
  let order = received;
  for (const [status, now] of course) {
    // Has to be read before the change, or from and to would be the same state. The next round
    // starts from the changed order, so the course must be listed from first to last.
    const { status: from } = order;
    order = changeServiceStatus(order, status, now);
    const actor = { actorId: technician.id, now };
    events.push(buildServiceOrderEvent(order, "STATUS", actor, { from, to: status }));
  }
  return { order, lines, events };
}

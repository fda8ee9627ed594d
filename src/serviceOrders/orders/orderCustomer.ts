import type { LocalDatabase } from "#core/db/localDatabase";
import type { IsoTime } from "#core/db/records/ids";
import type { ServiceOrder } from "#core/db/records/serviceOrder";
import { normalizeMobile } from "#core/mobileRules";
import { generateUuid } from "#core/uuid";
import { findKnownCustomer } from "#customers/customerSearchRules";
import { isSamePerson, newDeviceOwner } from "./orderCustomerRules";

/**
 * Follows a changed name or phone, inside the transaction of the edit. Who was corrected is so in his own record, too. The
 * device of somebody else goes to him, and the customer who had been chosen by mistake stays who he is.
 */
export async function followCustomer(
  db: LocalDatabase,
  before: ServiceOrder,
  after: ServiceOrder,
  now: IsoTime,
): Promise<ServiceOrder> {
  if (isSamePerson(before.customerName, after.customerName)) {
    await correctCustomer(db, before, after, now);
    return after;
  }
  const events = await db.serviceOrderEvents.where("orderId").equals(after.id).toArray();
  if (events.some(({ kind }) => kind === "DEPOSIT" || kind === "CHARGE")) {
    throw new Error(
      `${before.customerName} ya pagó algo de esta orden: no puede pasar a otra persona. Si su nombre está mal escrito, corrígelo en Clientes.`,
    );
  }
  const { tenantId, customerName: name, customerPhone: phone } = after;
  const customers = await db.customers.where("tenantId").equals(tenantId).toArray();
  const known = findKnownCustomer({ name, phone }, customers);
  const owner = known ?? newDeviceOwner({ id: generateUuid(), tenantId, name, phone, now });
  if (!known) await db.customers.add(owner);
  return { ...after, customerId: owner.id };
}

/** A corrected name or phone also goes to the customer's record, as long as that one still had the old one. */
async function correctCustomer(
  db: LocalDatabase,
  before: ServiceOrder,
  after: ServiceOrder,
  now: IsoTime,
): Promise<void> {
  const isRenamed = after.customerName !== before.customerName;
  const hasNewPhone = after.customerPhone !== before.customerPhone;
  if (!isRenamed && !hasNewPhone) return;
  const customer = await db.customers.get(after.customerId);
  if (customer?.tenantId !== after.tenantId) return;
  const takesName = isRenamed && customer.name.trim() === before.customerName;
  const takesPhone = hasNewPhone && normalizeMobile(customer.phone ?? "") === before.customerPhone;
  if (!takesName && !takesPhone) return;
  await db.customers.put({
    ...customer,
    ...(takesName && { name: after.customerName }),
    ...(takesPhone && { phone: after.customerPhone }),
    updatedAt: now,
  });
}

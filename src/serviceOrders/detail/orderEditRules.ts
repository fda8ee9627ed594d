import { limaDate } from "#core/calendar";
import type { ServiceOrder } from "#core/db/records/serviceOrder";
import { normalizeMobile } from "#core/mobileRules";
import { checkContact, checkRepair, parseWarrantyDays } from "../orders/orderFormRules";
import type { ServiceOrderChanges } from "../orders/serviceOrderRules";

/** The details of an order, as typed. */
export interface OrderEditForm {
  readonly name: string;
  readonly phone: string;
  readonly diagnosis: string;
  readonly reportedFault: string;
  readonly technicianName: string;
  readonly promisedAt: string;
  readonly warrantyDays: string;
  readonly imei: string;
  readonly brand: string;
  readonly model: string;
  readonly color: string;
  readonly urgent: boolean;
  readonly notes: string;
}

export function orderEditForm(order: ServiceOrder): OrderEditForm {
  const { device, warrantyDays } = order;
  return {
    name: order.customerName,
    phone: order.customerPhone,
    diagnosis: order.diagnosis ?? "",
    reportedFault: order.reportedFault,
    technicianName: order.technicianName,
    promisedAt: order.promisedAt ? limaDate(order.promisedAt) : "",
    warrantyDays: warrantyDays ? String(warrantyDays) : "",
    imei: device.imei ?? "",
    brand: device.brand ?? "",
    model: device.model ?? "",
    color: device.color ?? "",
    urgent: order.urgent,
    notes: order.notes ?? "",
  };
}

/** What was changed since the form was opened; nothing else, for another device may have changed the rest meanwhile. */
export function orderEditChanges(
  order: ServiceOrder,
  opened: OrderEditForm,
  typed: OrderEditForm,
): ServiceOrderChanges {
  checkContact(typed);
  checkRepair(typed);
  const isChanged = (...fields: readonly (keyof OrderEditForm)[]) =>
    fields.some((field) => typed[field] !== opened[field]);
  const { brand, model, color, imei } = typed;
  const customerName = typed.name.trim();
  const customerPhone = normalizeMobile(typed.phone) ?? typed.phone;
  return {
    ...(customerName !== opened.name && { customerName }),
    ...(customerPhone !== opened.phone && { customerPhone }),
    ...(isChanged("brand", "model", "color", "imei") && {
      device: { type: order.device.type, brand, model, color, imei },
    }),
    ...(isChanged("reportedFault") && { reportedFault: typed.reportedFault }),
    ...(isChanged("diagnosis") && { diagnosis: typed.diagnosis }),
    ...(isChanged("technicianName") && { technicianName: typed.technicianName }),
    ...(isChanged("promisedAt") && { promisedAt: typed.promisedAt }),
    ...(isChanged("warrantyDays") && { warrantyDays: parseWarrantyDays(typed.warrantyDays) }),
    ...(isChanged("notes") && { notes: typed.notes }),
    ...(isChanged("urgent") && { urgent: typed.urgent }),
  };
}

/*
 * Holds the state of the intake form and the rules that carry it from an empty form to the input
 * for a new order. A search either finds a customer of the store or turns its text into the start
 * of a new one. Each step is checked by its index before the next may open, and the finished form
 * is then joined with facts that nobody types, such as ids and the time. Values stay as typed
 * until that last conversion, and problems are thrown as errors with Spanish text for the user.
 */
import type { Customer } from "#core/db/records/customer";
import type { CustomerId, DeviceId, IsoTime, TenantId, UserId } from "#core/db/records/ids";
import type {
  ServiceAccessory,
  ServiceDeviceType,
  ServiceOrderId,
} from "#core/db/records/serviceOrder";
import { findKnownCustomer, searchCustomers } from "#customers/customerSearchRules";
import type { ServiceLineFields } from "../lines/serviceLineRules";
import { newDeviceOwner } from "../orders/orderCustomerRules";
import { checkContact, checkRepair, parseWarrantyDays } from "../orders/orderFormRules";
import type { NewServiceOrder } from "../orders/serviceOrderRules";
import {
  emptyUnlockChoice,
  type UnlockChoice,
  unlockFromChoice,
  validateUnlockSecret,
} from "../unlock/unlockSecretRules";

/** What is noted when a device comes in, as typed. */
export interface IntakeForm {
  /** Somebody the store knows already. */
  readonly customer: Customer | null;
  /**
   * Step 0 needs either this or a picked customer. It also turns on the search for somebody who is
   * known already.
   */
  readonly isNewCustomer: boolean;
  readonly name: string;
  readonly phone: string;
  readonly deviceType: ServiceDeviceType;
  readonly brand: string;
  readonly model: string;
  readonly color: string;
  readonly imei: string;
  readonly intakeChecks: readonly string[];
  readonly intakeNote: string;
  readonly accessories: readonly ServiceAccessory[];
  readonly accessoriesNote: string;
  readonly unlock: UnlockChoice;
  readonly reportedFault: string;
  readonly technicianName: string;
  readonly promisedAt: string;
  readonly urgent: boolean;
  /**
   * Text, so that blank can mean something other than "0"; it is parsed when the order input is
   * built.
   */
  readonly warrantyDays: string;
  readonly notes: string;
  readonly budget: readonly ServiceLineFields[];
}

/**
 * The technician is the one text that can be filled in from the start; the caller supplies it and
 * the user may change it.
 */
export const initialIntakeForm = (technicianName: string): IntakeForm => ({
  customer: null,
  isNewCustomer: false,
  name: "",
  phone: "",
  deviceType: "CELULAR",
  brand: "",
  model: "",
  color: "",
  imei: "",
  intakeChecks: [],
  intakeNote: "",
  accessories: [],
  accessoriesNote: "",
  unlock: emptyUnlockChoice,
  reportedFault: "",
  technicianName,
  promisedAt: "",
  urgent: false,
  warrantyDays: "",
  notes: "",
  budget: [],
});

/**
 * The position in this list is the step number that checkIntakeStep compares with, so a new order
 * here needs the same change there.
 */
export const intakeSteps = ["Cliente", "Equipo y estado", "Falla y presupuesto"] as const;

/** Fails with the first thing that is missing before the next step, or with who isn't new at all. */
export function checkIntakeStep(
  step: number,
  form: IntakeForm,
  customers: readonly Customer[],
): void {
  if (step === 0) {
    if (!form.customer && !form.isNewCustomer) {
      throw new Error("Busca un cliente o registra uno nuevo");
    }
    checkContact(form);
    const { name, phone } = form;
    // A picked customer is naturally known, so the lookup runs only for one who is being entered
    // as new.
    const known = form.isNewCustomer && findKnownCustomer({ name, phone }, customers);
    if (known) {
      throw new Error(
        `${known.name} ya es tu cliente: pulsa "Cambiar de cliente" y elígelo en la búsqueda`,
      );
    }
  }
  const secret = unlockFromChoice(form.unlock);
  // The secret is judged at step 1 only. With no secret the whole expression is falsy and the step
  // passes.
  const problem = step === 1 && secret && validateUnlockSecret(secret);
  if (problem) throw new Error(problem);
  if (step === 2) checkRepair(form);
}

const mostCustomers = 6;

export function searchIntakeCustomers(
  customers: readonly Customer[],
  storeId: TenantId,
  query: string,
): Customer[] {
  // A blank query gives an empty list and not the first customers of the store.
  if (!query.trim()) return [];
  // The store filter has to come before the cut: otherwise matches from other stores could use up
  // the six places.
  return searchCustomers(customers, query)
    .filter(({ tenantId }) => tenantId === storeId)
    .slice(0, mostCustomers);
}

/** Who wasn't found is new: what was searched for is his phone, or his name. */
export function newCustomerFrom(query: string): Partial<IntakeForm> {
  const text = query.trim();
  // Digits, spaces and plus signs alone make a phone: "+51 987 654 321" goes to the phone, "Ana 2"
  // to the name. The other field is emptied, so nothing from an earlier attempt stays behind.
  const contact = /^[\d\s+]+$/.test(text) ? { name: "", phone: text } : { name: text, phone: "" };
  return { customer: null, isNewCustomer: true, ...contact };
}

interface IntakeFacts {
  readonly id: ServiceOrderId;
  readonly storeId: TenantId;
  /** Of the customer who was picked, or the one that a new customer gets. */
  readonly customerId: CustomerId;
  readonly receivedBy: UserId;
  readonly deviceId: DeviceId;
  readonly now: IsoTime;
}

/**
 * Throws when the warranty days can't be parsed. The order and a new customer share the customer
 * id from the facts, so the two records point to each other from the start.
 */
export function intakeOrderInput(form: IntakeForm, facts: IntakeFacts): NewServiceOrder {
  const { brand, model, color, imei, accessories } = form;
  const { receivedBy: createdBy, deviceId, now, customerId: id, storeId: tenantId } = facts;
  // The name and phone on the order are read from the form's own fields, also when a customer was
  // picked; the picked record only decides that no new one is made.
  return {
    ...facts,
    tenantId,
    newCustomer: form.customer
      ? undefined
      : newDeviceOwner({ id, tenantId, name: form.name, phone: form.phone, now }),
    customerName: form.name,
    customerPhone: form.phone,
    device: { type: form.deviceType, brand, model, color, imei },
    unlock: unlockFromChoice(form.unlock),
    accessories,
    accessoriesNote: accessories.includes("OTRO") ? form.accessoriesNote : undefined,
    intakeChecks: form.intakeChecks,
    intakeNote: form.intakeNote,
    reportedFault: form.reportedFault,
    technicianName: form.technicianName,
    promisedAt: form.promisedAt,
    urgent: form.urgent,
    warrantyDays: parseWarrantyDays(form.warrantyDays),
    notes: form.notes,
    // Nobody buys a part before the customer has agreed.
    budget: form.budget.map((line) => {
      return { ...line, partPaidWith: "PENDING", createdBy, deviceId, now };
    }),
  };
}

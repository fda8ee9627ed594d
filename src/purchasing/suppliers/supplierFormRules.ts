/*
 * Converts between a stored supplier and the form, where numbers are held as text so that
 * half-typed values can exist. supplierFormFromRecord fills the form and supplierFormToInput reads
 * it back, with readDays and readAmount turning text into numbers. Those two answer undefined for
 * blank text and NaN for text they can't read, and they never throw, which leaves the refusal to
 * the validation of the input.
 */
import { type Cents, formatCents, parseAmountCents } from "#core/db/money/cents";
import type { Supplier } from "#core/db/records/supplier";
import type { SupplierInput } from "./supplierInputRules";
import { paymentTermsLabel } from "./supplierTermRules";

/** A supplier as typed. */
export interface SupplierForm {
  readonly legalName: string;
  readonly tradeName: string;
  readonly ruc: string;
  readonly contactName: string;
  readonly whatsapp: string;
  readonly email: string;
  readonly address: string;
  readonly leadTimeDays: string;
  readonly orderEveryDays: string;
  readonly minimumOrder: string;
  /** "0" is paid at once. */
  readonly creditDays: string;
  readonly notes: string;
  /** In the order in which they were switched on. */
  readonly visitDays: readonly number[];
}

/**
 * Credit starts at "0" and not blank, so that it matches the first of the payment term options.
 */
export const emptySupplierForm = (legalName = ""): SupplierForm => ({
  legalName,
  tradeName: "",
  ruc: "",
  contactName: "",
  whatsapp: "",
  email: "",
  address: "",
  leadTimeDays: "",
  orderEveryDays: "",
  minimumOrder: "",
  creditDays: "0",
  notes: "",
  visitDays: [],
});

export function supplierFormFromRecord(supplier: Supplier): SupplierForm {
  // Missing credit days become 0, which is paid at once. The other day counts get no such default:
  // missing shows as blank and a stored 0 as "0", since the two mean different things there.
  const { leadTimeDays, orderEveryDays, minimumOrderCents, creditDays = 0 } = supplier;
  return {
    legalName: supplier.legalName,
    tradeName: supplier.tradeName ?? "",
    ruc: supplier.ruc ?? "",
    contactName: supplier.contactName ?? "",
    whatsapp: supplier.whatsapp ?? "",
    email: supplier.email ?? "",
    address: supplier.address ?? "",
    leadTimeDays: String(leadTimeDays ?? ""),
    orderEveryDays: String(orderEveryDays ?? ""),
    minimumOrder: minimumOrderCents === undefined ? "" : formatCents(minimumOrderCents),
    creditDays: String(creditDays),
    notes: supplier.notes ?? "",
    visitDays: supplier.visitDays ?? [],
  };
}

export function supplierFormToInput(form: SupplierForm): SupplierInput {
  // minimumOrder is taken out because the input calls it minimumOrderCents. The day fields are
  // still text inside texts, so their numeric versions have to come after the spread to replace
  // them.
  const { minimumOrder, ...texts } = form;
  return {
    ...texts,
    leadTimeDays: readDays(form.leadTimeDays),
    orderEveryDays: readDays(form.orderEveryDays),
    creditDays: readDays(form.creditDays) || undefined,
    minimumOrderCents: readAmount(minimumOrder),
  };
}

function readDays(text: string): number | undefined {
  const typed = text.trim();
  if (!typed) return undefined;
  // Number alone would also accept "3.5", "-1" or "1e3"; the pattern lets through digits only.
  return /^\d+$/.test(typed) ? Number(typed) : Number.NaN;
}

function readAmount(text: string): Cents | undefined {
  // Accepts a decimal comma: "12,5" becomes "12.5" and then 1250 cents. Only the first comma is
  // replaced.
  const typed = text.trim().replace(",", ".");
  if (!typed) return undefined;
  try {
    return parseAmountCents(typed);
  } catch {
    // Turns the parser's exception into a value, so that a mistyped amount ends as a message
    // beside its field and doesn't interrupt the submit.
    return Number.NaN;
  }
}

/** Also the terms that a supplier has from elsewhere, so that they stay unless somebody picks others. */
export const paymentTermOptions = (creditDays: string) =>
  [...new Set(["0", "7", "15", "30", "45", "60", creditDays])].map((value) => ({
    value,
    label: paymentTermsLabel(Number(value)),
  }));

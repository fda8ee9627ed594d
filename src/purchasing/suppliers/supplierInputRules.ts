/*
 * Defines what can be filled in about a supplier, checks it, and builds the record to store.
 * validateSupplierInput reports errors by field and changes nothing; buildSupplierRecord cleans
 * the values and drops the empty ones, but refuses nothing. Validation therefore has to come
 * first: a NaN is neither undefined nor empty text and would end up in the record. newSupplier is
 * the same build with a fresh origin.
 */
import { cleanName } from "#catalog/nameRules";
import type { IsoTime, SupplierId, TenantId } from "#core/db/records/ids";
import type { Supplier } from "#core/db/records/supplier";
import { isEmail } from "#core/emailRules";
import { normalizeMobile } from "#core/mobileRules";
import { isValidRuc } from "#einvoice/customerDocumentRules";
import { normalizeSupplierName, stripNonDigits } from "./supplierMatchRules";

/** What a person fills in. A number that couldn't be read is NaN, which is refused. */
export type SupplierInput = {
  /**
   * The explicit undefined lets a field be present but cleared, as supplierFormToInput does with a
   * blank number.
   */
  readonly [Field in InputField]?: Supplier[Field] | undefined;
};

/**
 * Taken from Supplier by exclusion, so a field added to the record becomes an input field by
 * itself. It must also be added to optional in buildSupplierRecord, or it is silently left out of
 * what is stored.
 */
type InputField = keyof Omit<
  Supplier,
  "id" | "tenantId" | "normalizedName" | "active" | "createdAt" | "updatedAt"
>;

export type SupplierErrors = Readonly<Partial<Record<InputField, string>>>;

/** What is wrong with each field, in the order of the form. Empty when all is well. */
export function validateSupplierInput(input: SupplierInput): SupplierErrors {
  // Checked on its digits alone, the same form in which buildSupplierRecord stores it.
  const ruc = stripNonDigits(input.ruc);
  const email = input.email?.trim();
  const daysError = "Usa un número entero de días.";
  const checks: readonly (readonly [InputField, isWrong: boolean, message: string])[] = [
    ["legalName", !normalizeSupplierName(input.legalName), "Escribe la razón social."],
    ["ruc", ruc !== "" && !isValidRuc(ruc), "El RUC no es válido. Revisa sus 11 dígitos."],
    [
      "whatsapp",
      stripNonDigits(input.whatsapp) !== "" && !normalizeMobile(input.whatsapp ?? ""),
      "El celular tiene 9 dígitos y empieza con 9.",
    ],
    ["email", Boolean(email) && !isEmail(email), "El correo no es válido."],
    ["leadTimeDays", !isOptionalCount(input.leadTimeDays), daysError],
    ["orderEveryDays", !isOptionalCount(input.orderEveryDays), daysError],
    ["creditDays", !isOptionalCount(input.creditDays), daysError],
    [
      "minimumOrderCents",
      !isOptionalCount(input.minimumOrderCents),
      "El pedido mínimo no es válido.",
    ],
    ["visitDays", !(input.visitDays ?? []).every(isWeekday), "Día de visita no válido."],
  ];
  // Filtering keeps the order of checks, and each field appears there once, so no message
  // overwrites another.
  const wrong = checks.filter(([, isWrong]) => isWrong);
  return Object.fromEntries(wrong.map(([field, , message]) => [field, message]));
}

/**
 * Number.isInteger refuses NaN, which is how unreadable text gets caught; 3.5 and -1 fail as well,
 * while 0 passes.
 */
const isOptionalCount = (value: number | undefined): boolean =>
  value === undefined || (Number.isInteger(value) && value >= 0);

/**
 * Days run from 1 to 7, with 1 as Monday and 5 as Friday, so a 0 for Sunday is refused.
 */
const isWeekday = (day: number): boolean => Number.isInteger(day) && day >= 1 && day <= 7;

/** What says whose record it is, and what its history is. */
export type SupplierOrigin = Pick<
  Supplier,
  "id" | "tenantId" | "active" | "createdAt" | "updatedAt"
>;

/** The record behind an input. What was left empty isn't in it. */
export function buildSupplierRecord(origin: SupplierOrigin, input: SupplierInput): Supplier {
  const legalName = cleanName(input.legalName);
  const { leadTimeDays, orderEveryDays, creditDays, minimumOrderCents } = input;
  // Empty values become "" or undefined here, to be dropped in the next step. Visit days lose
  // duplicates and are sorted as numbers, so 5, 1, 5 is stored as 1, 5, whatever the order of
  // switching them on.
  const optional = {
    tradeName: cleanName(input.tradeName),
    ruc: stripNonDigits(input.ruc),
    contactName: cleanName(input.contactName),
    whatsapp: normalizeMobile(input.whatsapp ?? "") ?? "",
    email: cleanName(input.email).toLowerCase(),
    address: cleanName(input.address),
    leadTimeDays,
    orderEveryDays,
    visitDays: input.visitDays?.length
      ? [...new Set(input.visitDays)].sort((a, b) => a - b)
      : undefined,
    minimumOrderCents,
    creditDays,
    notes: input.notes?.trim(),
  };
  // Compares with undefined and "" instead of testing for truth, because a lead time of 0 is a
  // real value and has to stay.
  const filled = Object.entries(optional).filter(
    ([, value]) => value !== undefined && value !== "",
  );
  const normalizedName = normalizeSupplierName(legalName);
  // The origin should bring only its own five fields. A full record passed there would keep its
  // old value for each field that the input leaves empty, since those are absent from filled and
  // overwrite nothing. normalizedName is computed anew from the cleaned legal name, so the two
  // can't drift apart.
  return { ...origin, legalName, ...Object.fromEntries(filled), normalizedName };
}

/** A new supplier, active from the start. */
export const newSupplier = (
  id: SupplierId,
  tenantId: TenantId,
  input: SupplierInput,
  createdAt: IsoTime,
): Supplier =>
  buildSupplierRecord({ id, tenantId, active: true, createdAt, updatedAt: createdAt }, input);

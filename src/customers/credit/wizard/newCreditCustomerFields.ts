import { parseAmountInput } from "#core/db/money/soles";
import type { Customer } from "#core/db/records/customer";
import { normalizeMobile } from "#core/mobileRules";
import { findKnownCustomer } from "#customers/customerSearchRules";
import { rucCheckDigitError } from "#einvoice/customerDocumentRules";
import type { CreditCustomerForm } from "../creditSaleRequest";
import { defaultCreditLimit } from "../creditSaleRules";

export const newCreditCustomerFields: CreditCustomerForm = {
  name: "",
  docType: "DNI",
  documentNumber: "",
  phone: "",
  creditLimit: String(defaultCreditLimit),
  notes: "",
};

export type CreditCustomerErrors = Readonly<Partial<Record<keyof CreditCustomerForm, string>>>;

/**
 * What is wrong with each field. Empty when the customer can be registered: somebody known already would get a second
 * limit.
 */
export function validateNewCreditCustomer(
  form: CreditCustomerForm,
  customers: readonly Customer[],
): CreditCustomerErrors {
  const { name, docType, documentNumber, phone, creditLimit } = form;
  const documentError = documentProblem(docType, documentNumber);
  const known = documentError ? undefined : findKnownCustomer(form, customers);
  const knownError = known && `${known.name} ya está registrado: elígelo en "Cliente registrado".`;
  return {
    ...(name.trim().length < 3 && { name: "Escribe el nombre completo del cliente." }),
    ...(knownError && { documentNumber: knownError }),
    ...(documentError && { documentNumber: documentError }),
    ...(!normalizeMobile(phone) && { phone: "Celular de 9 dígitos que empiece en 9." }),
    ...(parseAmountInput(creditLimit) <= 0 && {
      creditLimit: "El límite de crédito debe ser mayor a cero.",
    }),
  };
}

function documentProblem(docType: CreditCustomerForm["docType"], number: string): string | null {
  if (docType === "DNI") return /^\d{8}$/.test(number) ? null : "El DNI tiene 8 dígitos.";
  return /^\d{11}$/.test(number)
    ? rucCheckDigitError(number)
    : "El RUC no es válido. Revisa sus 11 dígitos.";
}

import { normalizeMobile } from "#access/signUp/signupRules";
import { parseAmountInput } from "#core/db/money/soles";
import { isValidRuc } from "#purchasing/suppliers/supplierMatchRules";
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

/** What is wrong with each field. Empty when the customer can be registered. */
export function validateNewCreditCustomer(form: CreditCustomerForm): CreditCustomerErrors {
  const { name, docType, documentNumber, phone, creditLimit } = form;
  const documentError =
    docType === "RUC"
      ? !isValidRuc(documentNumber) && "El RUC no es válido. Revisa sus 11 dígitos."
      : !/^\d{8}$/.test(documentNumber) && "El DNI tiene 8 dígitos.";
  return {
    ...(name.trim().length < 3 && { name: "Escribe el nombre completo del cliente." }),
    ...(documentError && { documentNumber: documentError }),
    ...(!normalizeMobile(phone) && { phone: "Celular de 9 dígitos que empiece en 9." }),
    ...(parseAmountInput(creditLimit) <= 0 && {
      creditLimit: "El límite de crédito debe ser mayor a cero.",
    }),
  };
}

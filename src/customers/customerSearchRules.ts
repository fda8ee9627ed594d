import type { Customer } from "#core/db/records/customer";
import { matchesPhone, normalizeMobile } from "#core/mobileRules";
import { searchText } from "#core/searchText";

export const customerSearchHint = "Buscar por nombre, telefono o DNI/RUC...";

/** Looks for the text in names, document numbers and phones. */
export function searchCustomers(customers: readonly Customer[], search: string): Customer[] {
  const wanted = searchText(search);
  return customers.filter(
    ({ name, documentNumber, phone }) =>
      [name, documentNumber, phone].some((text) => searchText(text).includes(wanted)) ||
      matchesPhone(phone, search),
  );
}

interface PersonalData {
  readonly name: string;
  readonly phone: string;
  readonly documentNumber?: string;
}

/** Who has the same document, or the same name and phone: a family may share a phone, but not also its name. */
export function findKnownCustomer(
  { name, phone, documentNumber }: PersonalData,
  customers: readonly Customer[],
): Customer | undefined {
  const typedName = searchText(name);
  const mobile = normalizeMobile(phone);
  return customers.find(
    (customer) =>
      (documentNumber && customer.documentNumber?.trim() === documentNumber) ||
      (mobile !== null &&
        normalizeMobile(customer.phone ?? "") === mobile &&
        searchText(customer.name) === typedName),
  );
}

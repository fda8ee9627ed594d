import type { Customer } from "#core/db/records/customer";
import { searchText } from "#core/searchText";

/** Looks for the text in names, document numbers and phones. */
export function searchCustomers(customers: readonly Customer[], search: string): Customer[] {
  const wanted = searchText(search);
  return customers.filter(({ name, documentNumber, phone }) =>
    [name, documentNumber, phone].some((text) => searchText(text).includes(wanted)),
  );
}

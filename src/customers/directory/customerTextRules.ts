import type { Customer } from "#core/db/records/customer";

export const customerTypeLabels: Readonly<Record<Customer["customerType"], string>> = {
  RETAIL: "Minorista",
  WHOLESALE: "Mayorista",
};

/** "DNI: 45678912", by the length of the number. */
export function documentText(documentNumber: string): string {
  const names: Readonly<Record<number, string>> = { 8: "DNI", 11: "RUC" };
  return `${names[documentNumber.length] ?? "Doc"}: ${documentNumber}`;
}

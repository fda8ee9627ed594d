import { parseQuantityInput } from "#core/db/money/soles";
import { normalizeMobile } from "#core/mobileRules";
import { maxWarrantyDays } from "./serviceOrderRules";

// What the forms of an order ask for, when it comes in and when it is corrected. Each fails with what is missing.

export interface ContactForm {
  readonly name: string;
  readonly phone: string;
}

export function checkContact({ name, phone }: ContactForm): void {
  if (!name.trim()) throw new Error("Escribe el nombre del cliente");
  if (!normalizeMobile(phone)) throw new Error("Escribe un celular válido de 9 dígitos");
}

export interface RepairForm {
  readonly reportedFault: string;
  readonly technicianName: string;
  readonly warrantyDays: string;
}

export function checkRepair({ reportedFault, technicianName, warrantyDays }: RepairForm): void {
  if (!reportedFault.trim()) throw new Error("Escribe la falla que cuenta el cliente");
  if (!technicianName.trim()) throw new Error("Escribe el nombre del técnico");
  parseWarrantyDays(warrantyDays);
}

/** Undefined for an empty text: no warranty. */
export function parseWarrantyDays(text: string): number | undefined {
  if (!text.trim()) return undefined;
  const days = parseQuantityInput(text);
  if (Number.isInteger(days) && days >= 0 && days <= maxWarrantyDays) return days;
  throw new Error("Los días de garantía van de 0 a 3650, sin decimales");
}

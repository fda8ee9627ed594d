import type { Sale } from "#core/db/records/sale";

type ServiceOrderFields = Pick<
  Sale,
  "serviceOrderNumber" | "serviceDeviceLabel" | "serviceDeviceImei" | "serviceWarrantyDays"
>;

/** "Orden 000123 - iPhone 12 - IMEI 35…" on the receipt of a repair. */
export function serviceOrderHeader(sale: ServiceOrderFields): string | null {
  if (!sale.serviceOrderNumber) return null;
  const imei = sale.serviceDeviceImei?.trim();
  return [`Orden ${sale.serviceOrderNumber}`, sale.serviceDeviceLabel, imei && `IMEI ${imei}`]
    .filter((text) => text?.trim())
    .join(" - ");
}

export function warrantyNotice(sale: ServiceOrderFields): string | null {
  const { serviceOrderNumber, serviceWarrantyDays: days = 0 } = sale;
  if (!serviceOrderNumber || days <= 0) return null;
  const duration = `${days} ${days === 1 ? "día" : "días"}`;
  return `Garantía: ${duration} desde la entrega. Cubre la mano de obra y los repuestos puestos por el taller; no cubre golpes, humedad ni manipulación de terceros.`;
}

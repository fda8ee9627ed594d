import type { Supplier } from "#core/db/records/supplier";

/** The days on which a supplier can come, as records keep them. */
export const supplierVisitDays = [
  { day: 1, label: "Lun" },
  { day: 2, label: "Mar" },
  { day: 3, label: "Mié" },
  { day: 4, label: "Jue" },
  { day: 5, label: "Vie" },
  { day: 6, label: "Sáb" },
  { day: 7, label: "Dom" },
] as const;

export const paymentTermsLabel = (creditDays: number | undefined): string =>
  creditDays ? `Crédito ${creditDays} días` : "Contado";

/** "Entrega en 2 d · Pedido cada 7 d · Visita Lun, Vie" */
export function supplierCadenceText(supplier: Supplier): string {
  const { leadTimeDays, orderEveryDays, visitDays = [] } = supplier;
  const visits = supplierVisitDays.filter(({ day }) => visitDays.includes(day));
  const parts = [
    leadTimeDays !== undefined && `Entrega en ${leadTimeDays} d`,
    orderEveryDays !== undefined && `Pedido cada ${orderEveryDays} d`,
    visits.length > 0 && `Visita ${visits.map(({ label }) => label).join(", ")}`,
  ];
  return parts.filter(Boolean).join(" · ") || "Sin datos";
}

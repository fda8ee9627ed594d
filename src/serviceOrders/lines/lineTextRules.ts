import { formatMoney } from "#core/db/money/cents";
import type { ServiceOrderLine } from "#core/db/records/serviceOrder";
import { outsidePartPaymentText } from "../outsideParts/partPurchaseRules";
import { isLineActive, serviceLineKindLabels } from "./serviceLineRules";

/** "Repuesto · 1 x S/ 120.00 · Se descuenta al cobrar" */
export function lineDetailText(line: ServiceOrderLine, voidedByName?: string): string {
  const { kind, quantity, unitPriceCents, discountCents, voidReason } = line;
  const isActive = isLineActive(line);
  return [
    serviceLineKindLabels[kind],
    `${quantity} x ${formatMoney(unitPriceCents)}`,
    discountCents && `Descuento -${formatMoney(discountCents)}`,
    isActive && kind === "PART" && !line.saleId && "Se descuenta al cobrar",
    !isActive && voidedByName && `Anulada por ${voidedByName}`,
    !isActive && voidReason && `Motivo: ${voidReason}`,
    isActive && outsidePartPaymentText(line),
  ]
    .filter(Boolean)
    .join(" · ");
}

/** What a correction changes besides the price; empty when nothing. */
export const correctionNotice = (line: ServiceOrderLine, isPaidFromDrawer: boolean): string =>
  [
    line.discountCents &&
      "Al guardar se quita el descuento de esta línea. Vuelve a ponerlo con Descuento.",
    isPaidFromDrawer && "Lo que salió de la caja por este repuesto no cambia.",
  ]
    .filter(Boolean)
    .join(" ");

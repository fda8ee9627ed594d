import type { StockAdjustment } from "#core/db/records/stock";
import { searchText } from "#core/searchText";
import { countReasonLabel, countReasonLabels } from "../countReasonRules";

export interface WasteFilters {
  readonly search: string;
  readonly itemType: StockAdjustment["itemType"] | "ALL";
  /** A reason's code, "ALL", or "COUNT" for those that only counts give. */
  readonly reason: string;
}

export function filterWaste(
  adjustments: readonly StockAdjustment[],
  { search, itemType, reason }: WasteFilters,
): readonly StockAdjustment[] {
  const wanted = searchText(search);
  return adjustments.filter(
    (adjustment) =>
      (itemType === "ALL" || adjustment.itemType === itemType) &&
      matchesReason(adjustment, reason) &&
      [adjustment.itemName, adjustment.notes, adjustment.authorizedBy].some((text) =>
        searchText(text).includes(wanted),
      ),
  );
}

const matchesReason = ({ reason }: StockAdjustment, wanted: string): boolean =>
  wanted === "ALL" || reason === wanted || (wanted === "COUNT" && isCountReason(reason));

const isCountReason = (reason: string): boolean =>
  reason in countReasonLabels && !(reason in badgeLabels);

/** "-2 unidades"; "+2 unidades" where a count found more. */
export const wastedQuantityText = ({ quantity, unit, isSurplus }: StockAdjustment): string =>
  `${isSurplus ? "+" : "-"}${quantity} ${unit}`;

/** In the list, also of reasons that only older records carry. */
export const wasteBadgeLabel = (reason: string): string =>
  badgeLabels[reason] ?? countReasonLabel(reason);

const badgeLabels: Readonly<Record<string, string>> = {
  VENCIMIENTO: "Vencimiento / Caducidad",
  ROTURA_DETERIORO: "Rotura / Daño",
  ROTURA: "Rotura / Daño",
  ROBO_HURTO: "Robo / Hurto",
  MERMA_DESCONOCIDA: "Merma Desconocida",
  DEFECTO_FABRICA: "Defecto de Fábrica",
  DERRAME_MANIPULACION: "Derrame en Tienda",
  MUESTRA_DEGUSTACION: "Muestra",
  MUESTRA: "Muestra",
  FALLA_HORNO: "Falla Operativa",
  CONSUMO_INTERNO: "Consumo Interno",
};

/** Goods that somebody could have saved. */
export const isAlarming = (reason: string): boolean =>
  ["VENCIMIENTO", "ROTURA_DETERIORO", "ROTURA"].includes(reason);

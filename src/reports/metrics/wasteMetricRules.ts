/*
 * Sorts stock losses into a fixed set of groups and sums their cost, units and records. Each
 * reason is mapped to a group, the sums are kept as cents and milli-units, and the list is then
 * built from the fixed groups, so a group without losses appears with zeros. The totals come from
 * the same sums as the groups.
 */
import {
  addCents,
  type Cents,
  centsToSoles,
  type Soles,
  sumCents,
  toCentsOrZero,
} from "#core/db/money/cents";
import { fromMilliUnits, toMilliUnits } from "#core/db/money/numbers";
import type { StockAdjustment } from "#core/db/records/stock";

/**
 * This order is the order of the result, and on equal cost the earlier group becomes the top one.
 */
const wasteGroups = [
  { id: "FALLA_OPERATIVA", label: "Daño / Avería" },
  { id: "ROTURA", label: "Caída / Rotura" },
  { id: "VENCIMIENTO", label: "Vencimiento / Caducado" },
  { id: "MUESTRA", label: "Degustación / Muestra" },
  { id: "MERMA_DESPACHO", label: "Pérdida en Traslado" },
  { id: "OTRO", label: "Otro Descarte" },
] as const;

export type WasteGroupId = (typeof wasteGroups)[number]["id"];

/**
 * Only reasons that differ from a group id need an entry; VENCIMIENTO, for one, is found by its
 * own id.
 */
const groupsOfReasons: Readonly<Record<string, WasteGroupId>> = {
  ROTURA_DETERIORO: "ROTURA",
  MUESTRA_DEGUSTACION: "MUESTRA",
  FALLA_HORNO: "FALLA_OPERATIVA",
  DEFECTO_FABRICA: "FALLA_OPERATIVA",
  DERRAME_MANIPULACION: "MERMA_DESPACHO",
};

/** A reason that is a group's own id belongs there; what nobody placed is another one. */
export const wasteReasonGroup = (reason: string): WasteGroupId =>
  groupsOfReasons[reason] ?? wasteGroups.find(({ id }) => id === reason)?.id ?? "OTRO";

export interface WasteGroup {
  readonly id: WasteGroupId;
  readonly label: string;
  readonly total: Soles;
  /** Units, not records. */
  readonly count: number;
  /**
   * How many adjustments fell into the group: losses of 2.5 and 2.5 units are 2 records but a
   * count of 5.
   */
  readonly records: number;
}

export interface WasteMetrics {
  readonly totalWasteCost: Soles;
  readonly totalWasteUnits: number;
  readonly wasteRecordsCount: number;
  readonly wasteByReason: readonly WasteGroup[];
  readonly topReasonLabel: string;
}

/** Of what was lost, at the cost it had then. */
export function computeWasteMetrics(losses: readonly StockAdjustment[]): WasteMetrics {
  const sums = new Map<WasteGroupId, { cost: Cents; units: number; records: number }>();
  for (const { reason, quantity, costImpact } of losses) {
    const id = wasteReasonGroup(reason);
    const sum = sums.get(id) ?? { cost: 0, units: 0, records: 0 };
    // Adding in cents keeps 0.1 and 0.2 at exactly 0.3.
    sum.cost = addCents(sum.cost, toCentsOrZero(costImpact));
    // Fractions such as 2.5 are added as whole thousandths, 2500, and turned back at the end.
    sum.units += toMilliUnits(quantity);
    sum.records += 1;
    sums.set(id, sum);
  }
  const wasteByReason = wasteGroups.map(({ id, label }): WasteGroup => {
    const { cost, units, records } = sums.get(id) ?? { cost: 0, units: 0, records: 0 };
    return { id, label, total: centsToSoles(cost), count: fromMilliUnits(units), records };
  });
  // Ranked by cost, not by units or records. With no cost anywhere the first group is left over,
  // which is why the label below checks for a total above 0.
  const top = wasteByReason.reduce((most, group) => (group.total > most.total ? group : most));
  const all = [...sums.values()];
  return {
    totalWasteCost: centsToSoles(sumCents(all.map(({ cost }) => cost))),
    totalWasteUnits: fromMilliUnits(all.reduce((sum, { units }) => sum + units, 0)),
    wasteRecordsCount: losses.length,
    wasteByReason,
    topReasonLabel: top.total > 0 ? top.label : "Sin mermas",
  };
}

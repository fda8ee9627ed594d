import { multiplyRounded } from "#core/db/money/numbers";
import type { RawMaterial } from "#core/db/records/product";

type Stocked = Pick<RawMaterial, "currentStock" | "minStockAlert">;

/** Whether there is enough of it to bake with; LOW runs out soon. */
export function materialStatusOf({ currentStock, minStockAlert }: Stocked): "OUT" | "LOW" | "IN" {
  if (currentStock < 0 || currentStock <= minStockAlert) return "OUT";
  return currentStock <= multiplyRounded(minStockAlert, 1.5, 4) ? "LOW" : "IN";
}

export const materialStatusLabels = { OUT: "Critico", LOW: "Por Agotar", IN: "Optimo" } as const;

export const isCritical = (material: Stocked): boolean => materialStatusOf(material) === "OUT";

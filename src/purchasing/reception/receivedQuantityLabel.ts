import { roundTo } from "#core/db/money/numbers";
import type { PurchaseReceiptItem } from "#core/db/records/purchase";

type ReceivedQuantity = Pick<
  PurchaseReceiptItem,
  "quantity" | "unitOfMeasure" | "enteredQuantity" | "enteredUnit"
>;

/** "2 Caja x12 (24 unidades)", or only "24 unidades" where nobody entered packages. */
export function receivedQuantityLabel(line: ReceivedQuantity): string {
  const { quantity, unitOfMeasure, enteredQuantity, enteredUnit } = line;
  const base = baseQuantityText(quantity, unitOfMeasure || enteredUnit);
  if (!enteredUnit || enteredQuantity === undefined || isBaseEntryUnit(enteredUnit, unitOfMeasure))
    return base;
  return `${formatLineQuantity(enteredQuantity)} ${enteredUnit} (${base})`;
}

export const formatLineQuantity = (quantity: number): string => String(roundTo(quantity, 4));

export function baseQuantityText(quantity: number, unit = "UND"): string {
  const text = formatLineQuantity(quantity);
  if (!isUnitWord(unit)) return `${text} ${unit}`;
  return text === "1" ? "1 unidad" : `${text} unidades`;
}

/** Whether a quantity entered in this unit is one of base units already. */
export function isBaseEntryUnit(enteredUnit: string, unitOfMeasure = ""): boolean {
  const entered = enteredUnit.toUpperCase();
  const base = unitOfMeasure.toUpperCase();
  return (entered === "KG" && base !== "GR") || isUnitWord(entered) || entered === base;
}

const isUnitWord = (unit: string): boolean =>
  ["UND", "UNIDAD", "UNIDADES"].includes(unit.toUpperCase());

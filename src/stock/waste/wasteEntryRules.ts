import { countedUnit } from "#catalog/catalogScreen/stockTextRules";
import {
  finiteOrZero,
  multiplyRounded,
  parseNumberInput,
  roundTo,
  sumRounded,
} from "#core/db/money/numbers";
import { commaQuantityError, parseQuantityInput } from "#core/db/money/soles";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { StockAdjustment } from "#core/db/records/stock";
import type { WasteReason } from "./wasteReasonRules";

/** What somebody fills in to write something off. */
export interface WasteEntry {
  readonly itemType: StockAdjustment["itemType"];
  readonly itemId: string;
  readonly quantity: string;
  readonly reason: WasteReason;
  readonly notes: string;
}

/** Nothing is chosen or counted yet: whoever is in a hurry would write off the first of the list. */
export const newWasteEntry: WasteEntry = {
  itemType: "PRODUCT",
  itemId: "",
  quantity: "",
  reason: "VENCIMIENTO",
  notes: "",
};

/** What the stock says about the chosen item now. */
export function wastedItem(
  { itemType, itemId }: WasteEntry,
  products: readonly Product[],
  rawMaterials: readonly RawMaterial[],
) {
  const isChosen = ({ id }: { readonly id: string }) => id === itemId;
  const selectedProduct = itemType === "PRODUCT" ? products.find(isChosen) : undefined;
  const selectedMaterial = itemType === "RAW_MATERIAL" ? rawMaterials.find(isChosen) : undefined;
  const { currentStock = 0 } = selectedProduct ?? selectedMaterial ?? {};
  return {
    selectedProduct,
    selectedMaterial,
    available: roundTo(currentStock, 4),
    currentUnit:
      itemType === "PRODUCT"
        ? countedUnit(selectedProduct?.unit)
        : (selectedMaterial?.unitOfMeasure ?? "KG"),
    /** In which its quantity is typed. */
    countedIn: selectedProduct?.unit ?? selectedMaterial?.unitOfMeasure,
    unitCost: selectedProduct?.costPrice ?? selectedMaterial?.costPerUnit ?? 0,
  };
}

/** The typed quantity with so much more. */
export const withMoreWasted = (quantity: string, amount: number, countedIn?: string): string =>
  String(
    sumRounded([Math.max(0, finiteOrZero(parseQuantityInput(quantity, countedIn))), amount], 4),
  );

type WastedItem = Pick<ReturnType<typeof wastedItem>, "available" | "currentUnit" | "countedIn">;

/** Why nobody can write off so much, whatever there is, or nothing. */
export const wastedAmountError = (quantity: number): string | undefined =>
  Number.isFinite(quantity) && quantity > 0
    ? undefined
    : "Ingrese una cantidad valida mayor a cero.";

/** Why this quantity can't be written off, or nothing. */
export function wasteQuantityError(
  quantity: string,
  { available, currentUnit, countedIn }: WastedItem,
): string | undefined {
  const typed = parseNumberInput(quantity);
  const error = commaQuantityError(quantity, countedIn) ?? wastedAmountError(typed);
  if (error || typed <= available) return error;
  return `No puedes mermar mas del stock disponible (${available} ${currentUnit}).`;
}

export function estimatedLoss(
  quantity: string,
  { unitCost, countedIn }: Pick<ReturnType<typeof wastedItem>, "unitCost" | "countedIn">,
): number {
  const typed = parseQuantityInput(quantity, countedIn);
  return typed > 0 ? multiplyRounded(typed, unitCost, 2) : 0;
}

/*
 * Narrows the adjustments that a list shows and prepares two of their texts for display. An
 * adjustment must pass the item type, the reason and the search together, though the search may
 * match in its item name, its notes or whoever authorized it. Nothing here changes the records it
 * is given.
 */
import type { StockAdjustment } from "#core/db/records/stock";
import type { User } from "#core/db/records/user";
import { searchText } from "#core/searchText";
import { countReasonLabels } from "../countReasonRules";
import { isWasteReason } from "./wasteReasonRules";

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
  // Both sides go through searchText, so that the typed words and the record's are compared in the
  // same form.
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

/**
 * A code that counts share with waste doesn't belong to "COUNT"; it is found under its own code.
 */
const isCountReason = (reason: string): boolean =>
  reason in countReasonLabels && !isWasteReason(reason);

/** Parts that a workshop used without charge say only by his id who handed them over. */
export function withResponsibleNames(
  adjustments: readonly StockAdjustment[],
  people: readonly Pick<User, "id" | "name">[],
): readonly StockAdjustment[] {
  const names = new Map<string, string>(people.map(({ id, name }) => [id, name]));
  return adjustments.map((adjustment) => {
    const name = names.get(adjustment.authorizedBy);
    // An authorizedBy that matches no id, such as a name already written out, stays as it is.
    return name ? { ...adjustment, authorizedBy: name } : adjustment;
  });
}

/** "-2 unidades"; "+2 unidades" where a count found more. */
export const wastedQuantityText = ({ quantity, unit, isSurplus }: StockAdjustment): string =>
  `${isSurplus ? "+" : "-"}${quantity} ${unit}`;

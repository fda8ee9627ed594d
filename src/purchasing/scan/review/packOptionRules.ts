import { packagingLabel } from "#catalog/packagingRules";
import type { ChosenItem } from "#core/db/records/invoiceScan";
import { freePackUnits, packagingEntryUnit } from "#purchasing/reception/entryUnitRules";
import type { CatalogItem } from "../matching/catalogItemRules";
import { largeUnit, type Presentation } from "../matching/presentationRules";

/** A unit in which something can come. */
export interface PackOption extends Pick<ChosenItem, "entryUnit" | "unitsPerPack"> {
  readonly value: string;
  readonly label: string;
  /** Whoever chooses it says how much is in one. */
  readonly isFree?: boolean;
}

const freePackLabels: Readonly<Record<(typeof freePackUnits)[number], string>> = {
  PQTE: "Paquete (PQTE)",
  BOX: "Caja / Cartón (BOX)",
  BOLSA: "Bolsa (BOLSA)",
};

/** What the shop knows of the item first, then packs of any size, and what was read if it is none of them. */
export function packOptions(item: CatalogItem, current: Presentation | null): PackOption[] {
  const { baseUnit, packagings = [], ownPack } = item;
  const pack = (entryUnit: string, unitsPerPack: number, label?: string): PackOption => ({
    value: `${entryUnit} ${unitsPerPack}`,
    label: label ?? `${entryUnit} (x${unitsPerPack} ${baseUnit})`,
    entryUnit,
    unitsPerPack,
  });
  const free = (entryUnit: string, label: string): PackOption => ({
    ...{ value: entryUnit, label, entryUnit, unitsPerPack: 0, isFree: true },
  });
  const large = largeUnit(item);
  const options = [
    ...packagings.map((one) =>
      pack(packagingEntryUnit(one), one.unitsPerPackage, packagingLabel(one)),
    ),
    ...(ownPack ? [pack(ownPack.unit, ownPack.size)] : []),
    ...(large ? [pack(large.entryUnit, large.unitsPerPack, large.entryUnit)] : []),
    pack(baseUnit, 1, baseUnit),
    ...(item.itemType === "PRODUCT"
      ? freePackUnits
          .filter((unit) => unit !== baseUnit)
          .map((unit) => free(unit, freePackLabels[unit]))
      : [free("Empaque", "Otro empaque")]),
  ];
  return !current || optionOf(options, current)
    ? options
    : [pack(current.entryUnit, current.unitsPerPack), ...options];
}

export const optionOf = (
  options: readonly PackOption[],
  { entryUnit, unitsPerPack }: Presentation,
): PackOption | undefined =>
  options.find(
    (option) =>
      option.entryUnit === entryUnit && (option.isFree || option.unitsPerPack === unitsPerPack),
  );

import type { Cents } from "#core/db/money/cents";
import {
  divideHalfAway,
  formatScaled,
  parseDecimal,
  powerOfTen,
  trimDecimalZeros,
} from "#core/db/money/exactDecimal";
import type { ChosenItem } from "#core/db/records/invoiceScan";
import type { Packaging } from "#core/db/records/product";
import { type freePackUnits, packagingEntryUnit } from "#purchasing/reception/entryUnitRules";
import { readableCents } from "../checks/amountTextRules";
import type { CheckedInvoiceLine } from "../checks/scannedInvoiceRules";
import type { CatalogItem } from "./catalogItemRules";
import { invoiceTokens, isMetricUnit, sizeKeys } from "./invoiceTextRules";

/** The unit in which a line comes, and how many base units are in one. */
export interface Presentation {
  readonly entryUnit: string;
  readonly unitsPerPack: number;
  readonly packagingId?: string;
}

type PrintedLine = Pick<CheckedInvoiceLine, "description" | "packQuantity" | "unit">;

/** Which unit the printed line counts. */
export function presentationForLine(item: CatalogItem, line: PrintedLine): Presentation {
  const large = largeMeasure(item.baseUnit, line.unit);
  if (large) return large;
  if (item.itemType === "RAW_MATERIAL") return materialPresentation(item, line);

  const tokens = invoiceTokens(line.description);
  const count = packCountOf(line.packQuantity) ?? packCountFromText(tokens);
  if (count === undefined) return plain(item.baseUnit);
  const packaging = item.packagings?.find(({ unitsPerPackage }) => unitsPerPackage === count);
  return packaging
    ? packagingPresentation(packaging)
    : { entryUnit: packKindFromText(tokens), unitsPerPack: count };
}

/** As it came before, if it still can. */
export function presentationFromAlias(
  item: CatalogItem,
  { entryUnit, unitsPerPack }: Pick<ChosenItem, "entryUnit" | "unitsPerPack">,
): Presentation {
  const units = unitsPerPack > 0 ? unitsPerPack : 1;
  if (entryUnit.startsWith(packagingEntryUnit({ id: "" }))) {
    const packaging = item.packagings?.find((known) => packagingEntryUnit(known) === entryUnit);
    if (packaging) return packagingPresentation(packaging);
    return units >= 2 ? { entryUnit: "BOX", unitsPerPack: units } : plain(item.baseUnit);
  }
  return { entryUnit: entryUnit || item.baseUnit, unitsPerPack: units };
}

const plain = (entryUnit: string): Presentation => ({ entryUnit, unitsPerPack: 1 });

export const packagingPresentation = (packaging: Packaging): Presentation => ({
  entryUnit: packagingEntryUnit(packaging),
  unitsPerPack: packaging.unitsPerPackage,
  packagingId: packaging.id,
});

/** What the store keeps in grams is invoiced in kilos. */
function largeMeasure(baseUnit: string, printedUnit: string): Presentation | undefined {
  const [printed = ""] = invoiceTokens(printedUnit);
  if (baseUnit === "GR" && printed === "kg") return { entryUnit: "KG", unitsPerPack: 1000 };
  if (baseUnit === "ML" && printed === "l") return { entryUnit: "LT", unitsPerPack: 1000 };
  return undefined;
}

/** Two "units" of flour are two sacks, and two boxes of eggs aren't two eggs. */
function materialPresentation(item: CatalogItem, line: PrintedLine): Presentation {
  const { ownPack, baseUnit } = item;
  const unit = invoiceTokens(line.unit);
  const isByPack =
    baseUnit === "UNIDAD"
      ? unit.some((token) => packWords.includes(token))
      : !unit.some(isMetricUnit);
  const size = printedSize(line.description, baseUnit) ?? ownPack?.size ?? 1;
  return isByPack && size > 1
    ? { entryUnit: ownPack?.unit ?? "Empaque", unitsPerPack: size }
    : plain(baseUnit);
}

const sizesInBaseUnits: Readonly<Record<string, readonly [family: string, thousandths: number]>> = {
  KG: ["mass", 1_000_000],
  GR: ["mass", 1000],
  LT: ["volume", 1_000_000],
  ML: ["volume", 1000],
};

/** "HARINA SACO 50 KG" says what is in one. */
function printedSize(description: string, baseUnit: string): number | undefined {
  const [family, thousandths = 1] = sizesInBaseUnits[baseUnit] ?? [];
  const [size] = sizeKeys(invoiceTokens(description)).flatMap((key) => {
    const [ofFamily, amount] = key.split(":");
    return ofFamily === family ? Number(amount) / thousandths : [];
  });
  return size;
}

const packWords = ["cj", "pqt", "bot", "saco", "qq"];

/** "x 12" and "cj 24" count pieces, "x 500 ml" doesn't. */
function packCountFromText(tokens: readonly string[]): number | undefined {
  const counts = tokens.flatMap((token, place) => {
    const isPack = token === "x" || packWords.includes(token);
    const [digits = "", next] = tokens.slice(place + 1);
    const count = digits.length <= 5 ? packCountOf(digits) : undefined;
    return isPack && count !== undefined && !isMetricUnit(next) ? count : [];
  });
  return counts[0];
}

function packCountOf(digits = ""): number | undefined {
  const count = /^\d{1,9}$/.test(digits) ? Number(digits) : 0;
  return count >= 2 ? count : undefined;
}

const packKindFromText = (tokens: readonly string[]): (typeof freePackUnits)[number] =>
  tokens.includes("pqt") ? "PQTE" : tokens.includes("bolsa") ? "BOLSA" : "BOX";

export interface CostBreakdown {
  /** As decimal text. */
  readonly baseQuantity: string | null;
  /** Of one entered unit. */
  readonly entryCostCents: Cents | null;
}

export function lineCostBreakdown(
  { quantity, amountCents }: Pick<CheckedInvoiceLine, "quantity" | "amountCents">,
  unitsPerPack: number,
): CostBreakdown {
  if (quantity === null) return { baseQuantity: null, entryCostCents: null };
  const { mantissa, scale } = parseDecimal(quantity);
  const units = parseDecimal(String(unitsPerPack > 0 ? unitsPerPack : 1));
  const base = formatScaled(mantissa * units.mantissa, scale + units.scale);
  return {
    baseQuantity: trimDecimalZeros(base),
    entryCostCents:
      mantissa > 0n && amountCents !== null
        ? readableCents(divideHalfAway(BigInt(amountCents) * powerOfTen(scale), mantissa))
        : null,
  };
}

import { type Cents, centsToSoles } from "#core/db/money/cents";
import {
  divideHalfAway,
  formatScaled,
  parseDecimal,
  powerOfTen,
  trimDecimalZeros,
} from "#core/db/money/exactDecimal";
import { divideRounded } from "#core/db/money/numbers";
import type { ChosenItem } from "#core/db/records/invoiceScan";
import type { Packaging } from "#core/db/records/product";
import {
  freePackUnits,
  numberUnits,
  packagingEntryUnit,
} from "#purchasing/reception/entryUnitRules";
import { readableCents } from "../checks/amountTextRules";
import type { CheckedInvoiceLine } from "../checks/scannedInvoiceRules";
import type { CatalogItem } from "./catalogItemRules";
import { invoiceTokens, isMetricUnit, sizeKeys } from "./invoiceTextRules";
import { isPackNamed, type MeasureUnit, type PackUnit, printedUnit } from "./printedUnitRules";

/** The unit in which a line comes, and how many base units are in one. */
export interface Presentation {
  readonly entryUnit: string;
  readonly unitsPerPack: number;
  readonly packagingId?: string;
  readonly isPackChosen?: boolean;
  /** Nothing says in what the line came: somebody has to. */
  readonly isUnsure?: boolean;
}

type PrintedLine = Pick<
  CheckedInvoiceLine,
  "description" | "packQuantity" | "unit" | "code" | "quantity" | "amountCents"
>;

/** Which unit the printed line counts. */
export function presentationForLine(item: CatalogItem, line: PrintedLine): Presentation {
  const code = line.code.trim();
  const packaging = item.packagings?.find(({ barcode }) => code && barcode?.trim() === code);
  if (packaging) return packagingPresentation(packaging);

  const base = plain(item.baseUnit);
  const unit = printedUnit(line.unit);
  switch (unit.kind) {
    case "MEASURE":
      return measurePresentation(item, unit.unit) ?? unsure(base);
    case "NUMBER":
      return isMeasured(item)
        ? unsure(base)
        : { entryUnit: unit.unit, unitsPerPack: numberUnits[unit.unit] ?? 1 };
    case "PACK":
      if (isItselfPack(item, unit.unit)) return base;
      return (
        printedPack(item, line) ??
        knownPack(item, unit.unit) ??
        (isSingle(unit.unit) && !isMeasured(item) ? base : unsure(base))
      );
    case "PIECE": {
      const pack = printedPack(item, line);
      if (item.itemType === "PRODUCT" && !isMeasured(item)) return pack ?? base;
      return nearestToUsualCost(item, line, pack ?? knownPack(item));
    }
  }
}

/** What somebody chose before holds for this line, too, unless it prints a measure. */
export function learnedPresentation(
  item: CatalogItem,
  line: PrintedLine,
  alias: ChosenItem,
): Presentation {
  const unit = printedUnit(line.unit);
  const measure = unit.kind === "MEASURE" && measurePresentation(item, unit.unit);
  if (measure) return measure;
  return alias.isPackChosen ? chosenPresentation(item, alias) : presentationForLine(item, line);
}

/** As somebody chose it, if it can still come so. */
export function chosenPresentation(
  item: CatalogItem,
  { entryUnit, unitsPerPack }: Pick<ChosenItem, "entryUnit" | "unitsPerPack">,
): Presentation {
  const isPackChosen = true;
  const isContent = isMeasured(item)
    ? unitsPerPack > 0
    : Number.isInteger(unitsPerPack) && unitsPerPack > 0;
  if (!isContent) return { entryUnit, unitsPerPack: 1, isPackChosen, isUnsure: true };
  if (entryUnit.startsWith(packagingEntryUnit({ id: "" }))) {
    const packaging = item.packagings?.find((known) => packagingEntryUnit(known) === entryUnit);
    if (packaging) return { ...packagingPresentation(packaging), isPackChosen };
    const pack = unitsPerPack >= 2 && freePack(item, unitsPerPack);
    return { ...(pack || plain(item.baseUnit)), isPackChosen };
  }
  return { entryUnit: entryUnit || item.baseUnit, unitsPerPack, isPackChosen };
}

const plain = (entryUnit: string): Presentation => ({ entryUnit, unitsPerPack: 1 });

const unsure = (presentation: Presentation): Presentation => ({ ...presentation, isUnsure: true });

export const packagingPresentation = (packaging: Packaging): Presentation => ({
  entryUnit: packagingEntryUnit(packaging),
  unitsPerPack: packaging.unitsPerPackage,
  packagingId: packaging.id,
});

/** Base units in one, by the unit that is printed and the one that the item is kept in. */
const measureFactors: Readonly<Partial<Record<string, number>>> = {
  "KG GR": 1000,
  "GR KG": 0.001,
  "LT ML": 1000,
  "ML LT": 0.001,
};

/** What the shop keeps in grams comes by the kilo. */
export const largeUnit = ({ baseUnit }: CatalogItem): Presentation | undefined =>
  baseUnit === "GR" || baseUnit === "ML"
    ? { entryUnit: baseUnit === "GR" ? "KG" : "LT", unitsPerPack: 1000 }
    : undefined;

const measureWords: Readonly<Record<MeasureUnit, string>> = {
  KG: "kg",
  GR: "g",
  LT: "l",
  ML: "ml",
  MTR: "m",
};

const isMeasured = ({ baseUnit }: CatalogItem): boolean => Object.hasOwn(measureWords, baseUnit);

/** Nothing where kilos don't say how many pieces came. Of bags of one kilo they do. */
function measurePresentation(item: CatalogItem, unit: MeasureUnit): Presentation | undefined {
  const { baseUnit, name } = item;
  const factor = measureFactors[`${unit} ${baseUnit}`];
  if (factor) return { entryUnit: unit, unitsPerPack: factor };
  const ofOne = sizeKeys(["1", measureWords[unit]]);
  const isOne =
    unit === baseUnit ||
    (!isMeasured(item) && sizeKeys(invoiceTokens(name)).some((size) => ofOne.includes(size)));
  return isOne ? plain(baseUnit) : undefined;
}

/** What is sold by the packet, and called so, isn't packed once more when packets come. */
const isItselfPack = (item: CatalogItem, pack: PackUnit): boolean =>
  pack === item.baseUnit ||
  (item.itemType === "PRODUCT" && !isMeasured(item) && isPackNamed(item.name, pack));

/** A bottle is a piece of what is sold by the bottle, unless the shop knows a pack of that name. */
const isSingle = (pack: PackUnit): boolean => ["BOLSA", "BOTELLA", "LATA"].includes(pack);

/** The pack whose content the line itself names: "X 12", "SACO 25 KG". */
function printedPack(item: CatalogItem, line: PrintedLine): Presentation | undefined {
  const tokens = [...invoiceTokens(line.description), "", ...invoiceTokens(line.unit)];
  const content = isMeasured(item)
    ? printedSize(tokens, item.baseUnit)
    : printedCount(item, line.packQuantity, tokens);
  if (content === undefined || content === 1) return undefined;
  if (item.itemType === "RAW_MATERIAL") {
    return { entryUnit: item.ownPack?.unit ?? "Empaque", unitsPerPack: content };
  }
  const packaging = item.packagings?.find(({ unitsPerPackage }) => unitsPerPackage === content);
  return packaging ? packagingPresentation(packaging) : freePack(item, content, tokens);
}

/** The pack that the shop knows: the one of that name, else its only one. */
function knownPack(item: CatalogItem, pack?: PackUnit): Presentation | undefined {
  const { ownPack } = item;
  if (ownPack) return { entryUnit: ownPack.unit, unitsPerPack: ownPack.size };
  const packagings = item.packagings?.filter(({ unitsPerPackage }) => unitsPerPackage >= 2) ?? [];
  const [only, ...others] = packagings;
  const named = pack && packagings.find(({ name }) => isPackNamed(name, pack));
  const known = named ?? (others.length === 0 && !(pack && isSingle(pack)) ? only : undefined);
  return known && packagingPresentation(known);
}

/** A pack that the product doesn't know. What it is counted in itself is none. */
function freePack(
  { baseUnit }: CatalogItem,
  unitsPerPack: number,
  tokens: readonly string[] = [],
): Presentation {
  const kind = tokens.includes("pqt") ? "PQTE" : tokens.includes("bolsa") ? "BOLSA" : "BOX";
  const entryUnit = freePackUnits.find((unit) => unit === kind && unit !== baseUnit);
  return { entryUnit: entryUnit ?? (baseUnit === "BOX" ? "PQTE" : "BOX"), unitsPerPack };
}

/** More than this many times the usual cost, or as much below it, and it can't have come so. */
const farFromUsualCost = 1.5;

/** "2 NIU" of flour are two kilos or two sacks: what was paid tells which. */
function nearestToUsualCost(
  item: CatalogItem,
  { quantity, amountCents }: PrintedLine,
  pack: Presentation | undefined,
): Presentation {
  const base = plain(item.baseUnit);
  const large = largeUnit(item);
  const options = [base, ...(large ? [large] : []), ...(pack ? [pack] : [])];
  if (options.length === 1 && !isMeasured(item)) return base;

  const paid = divideRounded(centsToSoles(amountCents ?? 0), Number(quantity ?? 0), 8);
  const distanceOf = ({ unitsPerPack }: Presentation) => {
    const ratio = paid / unitsPerPack / item.usualCost;
    return ratio > 0 && Number.isFinite(ratio) ? Math.max(ratio, 1 / ratio) : Number.MAX_VALUE;
  };
  const nearest = options.reduce((best, option) =>
    distanceOf(option) < distanceOf(best) ? option : best,
  );
  return distanceOf(nearest) <= farFromUsualCost ? nearest : unsure(nearest);
}

const sizesInBaseUnits: Readonly<Record<string, readonly [family: string, thousandths: number]>> = {
  KG: ["mass", 1_000_000],
  GR: ["mass", 1000],
  LT: ["volume", 1_000_000],
  ML: ["volume", 1000],
  MTR: ["length", 1_000_000],
};

/** "HARINA SACO 50 KG" says what is in one. */
function printedSize(tokens: readonly string[], baseUnit: string): number | undefined {
  const [family, thousandths = 1] = sizesInBaseUnits[baseUnit] ?? [];
  const [size] = sizeKeys(tokens).flatMap((key) => {
    const [ofFamily, amount] = key.split(":");
    return ofFamily === family ? Number(amount) / thousandths : [];
  });
  return size;
}

const packWords = ["cj", "pqt", "bot", "saco", "qq"];

/** "x 12" and "cj 24" count pieces, "x 500 ml" doesn't. What the product's own name counts is in each piece. */
function printedCount(
  { itemType, name }: CatalogItem,
  packQuantity: string,
  tokens: readonly string[],
): number | undefined {
  const counts = tokens.flatMap((token, place) =>
    token === "x" || packWords.includes(token) ? countAt(tokens, place + 1) : [],
  );
  const named = invoiceTokens(name).flatMap((_, place, all) => countAt(all, place));
  const own = itemType === "PRODUCT" ? named : [];
  return [...countAt([packQuantity.trim()], 0), ...counts].find((count) => !own.includes(count));
}

/** The number that stands there, if it counts several pieces. */
function countAt(tokens: readonly string[], place: number): number[] {
  const [digits = "", next] = tokens.slice(place);
  const count = /^\d{1,5}$/.test(digits) ? Number(digits) : 0;
  return count >= 2 && !isMetricUnit(next) ? [count] : [];
}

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

import type { Soles } from "#core/db/money/cents";
import {
  multiplyRounded,
  parseNumberOrZero,
  roundTo,
  subtractRounded,
  sumRounded,
} from "#core/db/money/numbers";
import {
  commaQuantityError,
  commaThousandsError,
  readableOrZero,
  sumSoles,
} from "#core/db/money/soles";
import type { IsoTime, ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";

/** The text of its field while that is no number: empty, or "1,000". It counts as none. */
export type TypedCount = number | string;

/** What somebody found of a product. It holds for its moment, whatever is sold afterwards. */
export interface CountEntry {
  readonly count: TypedCount;
  readonly at: IsoTime;
  /** What the books said then. */
  readonly systemStock: number;
  readonly reason?: string | undefined;
  readonly notes?: string | undefined;
  /** The camera has read it: the next reading adds to it. */
  readonly isScanned?: boolean | undefined;
}

export type CountEntries = ReadonlyMap<ProductId, CountEntry>;

type Found = Pick<CountEntry, "count" | "at" | "systemStock">;

export const foundNow = (product: Product, count: TypedCount, at: IsoTime): Found => ({
  count,
  at,
  systemStock: product.currentStock,
});

/** Nobody counts less than nothing. What is no number is none. */
export const readCount = (text: string, unit?: string): TypedCount =>
  text === "" || commaQuantityError(text, unit) ? text : Math.max(0, parseNumberOrZero(text));

const unitsOf = (count: TypedCount): number => (typeof count === "number" ? count : 0);

/** What has to be put right before a count can end, or nothing. */
export function mistypedCountError(items: readonly CountItem[]): string | undefined {
  const errors = items.flatMap(({ product, entry }) => {
    const error = typeof entry?.count === "string" && commaThousandsError(entry.count);
    return error ? `${product.name}: ${error}` : [];
  });
  return errors[0];
}

/** What a field for a quantity holds after this was typed; nothing when it can't be part of one. */
export function quantityInput(text: string): string | undefined {
  const typed = text.replace("-", ""); // it began with a stock below zero
  return /^\d*[.,]?\d{0,3}$/.test(typed) ? typed : undefined;
}

/** The first reading takes the place of whatever stood there; every further one adds. */
export function countAfterReading(entry: CountEntry | undefined, units: number): number {
  const before = entry?.isScanned ? unitsOf(entry.count) : 0;
  return Math.max(0, sumRounded([before, units], 3));
}

/** A product of the list, as counted or as the books have it. */
export interface CountItem {
  readonly product: Product;
  /** Missing until somebody counts it: until then it follows the stock. */
  readonly entry?: CountEntry | undefined;
  /** What the books said when it was counted. */
  readonly systemStock: number;
  readonly physicalCount: number;
  /** Counted minus what the books said. */
  readonly difference: number;
  readonly costPrice: Soles;
  readonly discrepancyCost: Soles;
  readonly reason?: string | undefined;
  readonly notes?: string | undefined;
}

/** Somebody has counted it, and the books were right. */
export const isConfirmed = ({ entry, difference }: CountItem): boolean =>
  entry !== undefined && difference === 0;

/** What the field of a product holds. */
export const shownCount = ({ entry, product }: CountItem): TypedCount =>
  entry ? entry.count : product.currentStock;

export function countItem(product: Product, entry?: CountEntry): CountItem {
  const { systemStock, count } = entry ?? {
    systemStock: product.currentStock,
    count: product.currentStock,
  };
  const physicalCount = unitsOf(count);
  // Of both people see three decimals: whoever types what the books show has found no difference.
  const difference = entry
    ? subtractRounded(roundTo(physicalCount, 3), roundTo(systemStock, 3), 3)
    : 0;
  const costPrice = product.costPrice || 0;
  return {
    product,
    entry,
    systemStock,
    physicalCount,
    difference,
    costPrice,
    discrepancyCost: difference && multiplyRounded(difference, costPrice, 2),
    reason: entry?.reason || undefined,
    notes: entry?.notes || undefined,
  };
}

/**
 * Gives the same item again for a product that didn't change: a key pressed in one of 5,000 rows reckons and draws that
 * row alone.
 */
export function rememberCountItems() {
  let known: ReadonlyMap<ProductId, CountItem> = new Map();
  return (products: readonly Product[], entries: CountEntries): CountItem[] => {
    const items = products.map((product) => {
      const before = known.get(product.id);
      const entry = entries.get(product.id);
      const isSame = before?.product === product && before.entry === entry;
      return isSame ? before : countItem(product, entry);
    });
    known = new Map(items.map((item) => [item.product.id, item]));
    return items;
  };
}

export function countFigures(items: readonly CountItem[]) {
  const different = items.filter(({ difference }) => difference !== 0);
  const missingCount = different.filter(({ difference }) => difference < 0).length;
  return {
    totalProductsCount: items.length,
    matchingCount: items.filter(isConfirmed).length,
    missingCount,
    surplusCount: different.length - missingCount,
    netFinancialImpact: sumSoles(
      different.map(({ discrepancyCost }) => readableOrZero(discrepancyCost)),
    ),
    withoutReason: different.filter(({ reason }) => !reason).length,
  };
}

/** In hundredths, where whole numbers aren't enough. */
export const isFractionalCount = ({ allowFractionalSale, unit }: Product): boolean =>
  allowFractionalSale === true || unit === "KG" || unit === "MTR";

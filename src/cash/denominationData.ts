import { centsToSoles, multiplyCents, type Soles, sumCents, toCents } from "#core/db/money/cents";
import type { DenominationCount } from "#core/db/records/cashShift";

/** A coin or bill that can lie in the drawer. */
export interface Denomination {
  /** Stored with every count. */
  readonly key: string;
  readonly label: string;
  readonly value: number;
  readonly type: "COIN" | "BILL";
}

export const penDenominations: readonly Denomination[] = [
  { key: "c10", label: "S/ 0.10", value: 0.1, type: "COIN" },
  { key: "c20", label: "S/ 0.20", value: 0.2, type: "COIN" },
  { key: "c50", label: "S/ 0.50", value: 0.5, type: "COIN" },
  { key: "s1", label: "S/ 1.00", value: 1, type: "COIN" },
  { key: "s2", label: "S/ 2.00", value: 2, type: "COIN" },
  { key: "s5", label: "S/ 5.00", value: 5, type: "COIN" },
  { key: "b10", label: "S/ 10.00", value: 10, type: "BILL" },
  { key: "b20", label: "S/ 20.00", value: 20, type: "BILL" },
  { key: "b50", label: "S/ 50.00", value: 50, type: "BILL" },
  { key: "b100", label: "S/ 100.00", value: 100, type: "BILL" },
  { key: "b200", label: "S/ 200.00", value: 200, type: "BILL" },
];

export const usdDenominations: readonly Denomination[] = [
  { key: "uc1", label: "$ 0.01", value: 0.01, type: "COIN" },
  { key: "uc5", label: "$ 0.05", value: 0.05, type: "COIN" },
  { key: "uc10", label: "$ 0.10", value: 0.1, type: "COIN" },
  { key: "uc25", label: "$ 0.25", value: 0.25, type: "COIN" },
  { key: "uc50", label: "$ 0.50", value: 0.5, type: "COIN" },
  { key: "us1", label: "$ 1.00", value: 1, type: "COIN" },
  { key: "ub1", label: "$ 1.00", value: 1, type: "BILL" },
  { key: "ub2", label: "$ 2.00", value: 2, type: "BILL" },
  { key: "ub5", label: "$ 5.00", value: 5, type: "BILL" },
  { key: "ub10", label: "$ 10.00", value: 10, type: "BILL" },
  { key: "ub20", label: "$ 20.00", value: 20, type: "BILL" },
  { key: "ub50", label: "$ 50.00", value: 50, type: "BILL" },
  { key: "ub100", label: "$ 100.00", value: 100, type: "BILL" },
];

/** How many there are of each; by key. */
export type Counts = Readonly<Record<string, number>>;

export const denominationAmount = ({ value }: Denomination, count = 0): Soles =>
  centsToSoles(multiplyCents(toCents(value), count));

export const countedTotal = (denominations: readonly Denomination[], counts: Counts): Soles =>
  centsToSoles(
    sumCents(denominations.map((each) => toCents(denominationAmount(each, counts[each.key])))),
  );

const largestCount = 99_999;

/** Reads a count while it is being typed: "2.5" is 2, and what is no number is 0. */
export function parseTypedCount(text: string): number {
  const count = Number.parseInt(text, 10);
  return count > 0 ? Math.min(count, largestCount) : 0;
}

/** The count as a shift keeps it. */
export function toDenominationCount(counts: Counts): DenominationCount {
  const { c10 = 0, c20 = 0, c50 = 0, s1 = 0, s2 = 0, s5 = 0 } = counts;
  const { b10 = 0, b20 = 0, b50 = 0, b100 = 0, b200 = 0 } = counts;
  return {
    coins: { c10, c20, c50, s1, s2, s5 },
    bills: { b10, b20, b50, b100, b200 },
    totalCash: countedTotal(penDenominations, counts),
  };
}

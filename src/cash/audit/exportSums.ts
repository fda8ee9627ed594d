import { type Cents, centsToSoles, type Soles, sumCents } from "#core/db/money/cents";

export const sumInSoles = <Entry>(
  entries: readonly Entry[],
  centsOf: (entry: Entry) => Cents,
): Soles => centsToSoles(sumCents(entries.map(centsOf)));

/** Each once, in the order of the alphabet. */
export const cashierNames = (entries: readonly { readonly cashierName: string }[]): string[] =>
  [...new Set(entries.map(({ cashierName }) => cashierName))].sort((a, b) =>
    a.localeCompare(b, "es"),
  );

import {
  allocateCents,
  type Cents,
  centsToSoles,
  percentOfCents,
  type Soles,
  sumCents,
  toCentsOrZero,
} from "#core/db/money/cents";
import { parseNumberOrZero } from "#core/db/money/numbers";
import {
  commaThousandsError,
  parseAmountInput,
  subtractSoles,
  sumSoles,
} from "#core/db/money/soles";

/** Whether a discount is typed as soles or as a percentage. */
export type DiscountMode = "AMOUNT" | "PERCENT";

export const maxDiscountPercent = 100;

/** The discount on one line; never more than the line. */
export const lineDiscountAmount = (listAmount: Soles, mode: DiscountMode, text: string): Soles =>
  centsToSoles(discountCentsFromText(toCentsOrZero(listAmount), mode, text));

/** The share that each line takes of a discount on the whole ticket. */
export function spreadTicketDiscount(
  listAmounts: readonly Soles[],
  mode: DiscountMode,
  text: string,
): Soles[] {
  if (listAmounts.length === 0) return [];
  const amounts = listAmounts.map(toCentsOrZero);
  const discount = discountCentsFromText(sumCents(amounts), mode, text);
  return allocateCents(discount, amounts).map(centsToSoles);
}

/** What is wrong with a discount as typed; a percentage may have three decimals. */
export const discountTextError = (mode: DiscountMode, text: string): string | undefined =>
  mode === "AMOUNT" ? commaThousandsError(text) : undefined;

export function discountCentsFromText(base: Cents, mode: DiscountMode, text: string): Cents {
  const typed = mode === "PERCENT" ? parseNumberOrZero(text) : parseAmountInput(text);
  if (typed <= 0) return 0;
  const discount =
    mode === "PERCENT"
      ? percentOfCents(base, Math.min(typed, maxDiscountPercent))
      : toCentsOrZero(typed);
  return Math.min(discount, base);
}

export const sumLineDiscounts = (lines: readonly { readonly discount?: Soles }[]): Soles =>
  sumSoles(lines.map(({ discount = 0 }) => discount));

interface CostedLine {
  readonly listAmount: Soles;
  readonly discount: Soles;
  readonly cost: Soles;
}

/** The lines that their discount takes below what the shop paid for them, and how much is lost on each. */
export function belowCostLines(
  lines: readonly CostedLine[],
): { readonly index: number; readonly loss: Soles }[] {
  return lines.flatMap(({ listAmount, discount, cost }, index) => {
    if (cost <= 0 || discount <= 0) return [];
    const loss = subtractSoles(cost, subtractSoles(listAmount, discount));
    return loss > 0 ? [{ index, loss }] : [];
  });
}

import type { Soles } from "#core/db/money/cents";
import { divideRounded, multiplyRounded } from "#core/db/money/numbers";
import { formatSoles, subtractSoles, sumSoles } from "#core/db/money/soles";
import { type CartLine, cartLineKey, lineCost, lineListAmount } from "#pos/sales/cartRules";
import {
  belowCostLines,
  type DiscountMode,
  discountTextError,
  lineDiscountAmount,
  spreadTicketDiscount,
} from "#pos/sales/discountRules";

/** The discounts while they are being typed in. */
export interface TicketDiscount {
  readonly mode: DiscountMode;
  readonly textByKey: ReadonlyMap<string, string>;
  /** One discount for the whole ticket, until a single line is changed. */
  readonly generalText: string;
}

export interface DiscountRow {
  readonly key: string;
  readonly line: CartLine;
  readonly listAmount: Soles;
  readonly text: string;
  /** Why the text takes nothing off. */
  readonly error: string | undefined;
  readonly discount: Soles;
  readonly finalAmount: Soles;
  /** How far the line would be sold below what it cost. */
  readonly loss: Soles;
}

/** Begins with what the lines have now. */
export const currentDiscounts = (lines: readonly CartLine[]): TicketDiscount => ({
  mode: "AMOUNT",
  textByKey: new Map(
    lines.map((line) => [cartLineKey(line), line.discount ? formatSoles(line.discount) : ""]),
  ),
  generalText: "",
});

/** Something would be lost with the dialog. */
export function isDiscountTyped(lines: readonly CartLine[], { textByKey }: TicketDiscount) {
  const opened = currentDiscounts(lines).textByKey;
  return [...textByKey].some(([key, text]) => text !== opened.get(key));
}

export function discountRows(lines: readonly CartLine[], typed: TicketDiscount): DiscountRow[] {
  const rows = lines.map((line) => {
    const key = cartLineKey(line);
    const listAmount = lineListAmount(line);
    const text = typed.textByKey.get(key) ?? "";
    const discount = lineDiscountAmount(listAmount, typed.mode, text);
    const finalAmount = subtractSoles(listAmount, discount);
    const error = discountTextError(typed.mode, text);
    return { key, line, listAmount, text, error, discount, finalAmount, cost: lineCost(line) };
  });
  const lossByIndex = new Map(belowCostLines(rows).map(({ index, loss }) => [index, loss]));
  return rows.map(({ cost: _cost, ...row }, index) => ({
    ...row,
    loss: lossByIndex.get(index) ?? 0,
  }));
}

export const discountTotals = (rows: readonly DiscountRow[]) => {
  const listTotal = sumSoles(rows.map(({ listAmount }) => listAmount));
  const discount = sumSoles(rows.map((row) => row.discount));
  return { listTotal, discount, finalTotal: subtractSoles(listTotal, discount) };
};

/** What the discount must not bring to nothing, or null. */
export function freeThroughDiscount(
  rows: readonly DiscountRow[],
  blocksFreeLines: boolean,
): "una línea" | "el ticket" | null {
  if (blocksFreeLines && rows.some(({ finalAmount }) => finalAmount <= 0)) return "una línea";
  return rows.length > 0 && discountTotals(rows).finalTotal <= 0 ? "el ticket" : null;
}

export const freeThroughDiscountText = (what: string): string =>
  `El descuento no puede dejar ${what} en S/ 0.00. Baja el descuento para poder aplicarlo.`;

/** The same discounts, written in the other way. */
export function changeDiscountMode(
  lines: readonly CartLine[],
  typed: TicketDiscount,
  mode: DiscountMode,
): TicketDiscount {
  if (mode === typed.mode) return typed;
  const textByKey = new Map(
    discountRows(lines, typed).map((row) => [row.key, discountText(row, mode)]),
  );
  return { mode, textByKey, generalText: "" };
}

function discountText({ discount, listAmount }: DiscountRow, mode: DiscountMode): string {
  if (discount <= 0) return "";
  return mode === "AMOUNT"
    ? formatSoles(discount)
    : String(divideRounded(multiplyRounded(discount, 100, 2), listAmount, 4));
}

/** A percentage is taken off each line by itself; an amount is spread over them. */
export function typeGeneralDiscount(
  lines: readonly CartLine[],
  { mode }: TicketDiscount,
  text: string,
): TicketDiscount {
  const shares = spreadTicketDiscount(lines.map(lineListAmount), mode, text);
  const shareText = (share: Soles | undefined) => (share ? formatSoles(share) : "");
  const textByKey = new Map(
    lines.map((line, index) => [
      cartLineKey(line),
      mode === "PERCENT" ? text : shareText(shares[index]),
    ]),
  );
  return { mode, textByKey, generalText: text };
}

export const typeLineDiscount = (
  typed: TicketDiscount,
  key: string,
  text: string,
): TicketDiscount => ({
  ...typed,
  textByKey: new Map(typed.textByKey).set(key, text),
  generalText: "",
});

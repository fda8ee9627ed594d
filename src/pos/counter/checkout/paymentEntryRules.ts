import {
  centsDifference,
  formatSoles,
  parseAmountInput,
  subtractSoles,
  sumSoles,
} from "#core/db/money/soles";
import type { SalePayment } from "#core/db/records/sale";

// All amounts here are in the currency of the checkout.

export type CheckoutMethod = "CASH" | "YAPE" | "CARD";

export interface PaymentLine extends SalePayment {
  readonly method: CheckoutMethod;
}

/** The payment while it is being typed in. There is always a line, and never two of one method. */
export interface PaymentEntry {
  readonly lines: readonly PaymentLine[];
  /** The line that the keys write into. */
  readonly activeId: string;
  /** The amount as typed so far. */
  readonly buffer: string;
  /** The next digit begins a new amount. */
  readonly replaces: boolean;
  /** The line whose amount nobody typed: the checkout filled in what was missing. */
  readonly autoFilledId: string | null;
}

export const newPaymentEntry = (id: string): PaymentEntry => ({
  lines: [{ id, method: "CASH", amount: 0 }],
  activeId: id,
  buffer: "0",
  replaces: true,
  autoFilledId: null,
});

export const paidAmount = (lines: readonly SalePayment[]): number =>
  sumSoles(lines.map(({ amount }) => amount));

export const activePayment = ({ lines, activeId }: PaymentEntry): PaymentLine | undefined =>
  lines.find(({ id }) => id === activeId) ?? lines[0];

/** What is still owed, leaving out the given line. */
function missingAmount(entry: PaymentEntry, total: number, withoutId?: string): number {
  const others = entry.lines.filter(({ id }) => id !== withoutId);
  return Math.max(0, subtractSoles(total, paidAmount(others)));
}

/** A digit, ".", "BACK", or "EXACT" for what is missing. */
export function applyNumpadKey(entry: PaymentEntry, key: string, total: number): PaymentEntry {
  if (key === "EXACT") {
    const missing = missingAmount(entry, total, entry.activeId);
    const filled = writeAmount(entry, missing, formatSoles(missing));
    return { ...filled, replaces: true, autoFilledId: entry.activeId };
  }
  const buffer = key === "BACK" ? entry.buffer.slice(0, -1) || "0" : typedBuffer(entry, key);
  return writeAmount(entry, parseAmountInput(buffer), buffer);
}

function typedBuffer({ buffer, replaces }: PaymentEntry, key: string): string {
  const startsAnew = replaces || buffer === "0" || buffer === "";
  if (key === ".") {
    if (startsAnew) return "0.";
    return buffer.includes(".") ? buffer : `${buffer}.`;
  }
  if (startsAnew) return key;
  return /\.\d\d$/.test(buffer) ? buffer : buffer + key;
}

/** Adds to what was typed. An amount that the checkout filled in was handed over by nobody: it begins anew. */
export function addQuickAmount(entry: PaymentEntry, amount: number): PaymentEntry {
  const isFilledIn = entry.autoFilledId === entry.activeId;
  const sum = sumSoles([isFilledIn ? 0 : parseAmountInput(entry.buffer), amount]);
  return writeAmount(entry, sum, String(sum));
}

const writeAmount = (entry: PaymentEntry, amount: number, buffer: string): PaymentEntry => ({
  ...entry,
  lines: entry.lines.map((line) => (line.id === entry.activeId ? { ...line, amount } : line)),
  buffer,
  replaces: false,
  autoFilledId: null,
});

/**
 * Goes on with another method: with its line if there is one, in place of an empty line, or else with a new line. Once
 * all is paid there is nothing to add: the customer pays with it instead. Its amount is what is missing, except for
 * cash alone: there the cashier types what was handed over.
 */
export function selectPaymentMethod(
  entry: PaymentEntry,
  method: CheckoutMethod,
  total: number,
  newLineId: string,
): PaymentEntry {
  const existing = entry.lines.find((line) => line.method === method);
  if (existing) return selectPaymentLine(entry, existing.id);

  const active = activePayment(entry);
  const isFree = active && (active.amount === 0 || missingAmount(entry, total) === 0);
  const id = isFree ? active.id : newLineId;
  const isOnlyCash = method === "CASH" && isFree && entry.lines.length === 1;
  const amount = isOnlyCash ? 0 : missingAmount(entry, total, id);
  const line = { id, method, amount };
  return {
    lines: isFree
      ? entry.lines.map((other) => (other.id === id ? line : other))
      : [...entry.lines, line],
    activeId: id,
    buffer: String(amount),
    replaces: true,
    autoFilledId: amount > 0 ? id : null,
  };
}

export function selectPaymentLine(entry: PaymentEntry, id: string): PaymentEntry {
  const amount = entry.lines.find((line) => line.id === id)?.amount ?? 0;
  return { ...entry, activeId: id, buffer: String(amount), replaces: true };
}

/** The only line stays, empty. */
export function removePaymentLine(entry: PaymentEntry, id: string): PaymentEntry {
  const rest = entry.lines.filter((line) => line.id !== id);
  const last = rest.at(-1);
  if (!last) {
    const lines = entry.lines.map((line) => ({ ...line, amount: 0 }));
    return selectPaymentLine({ ...entry, lines, autoFilledId: null }, id);
  }
  const autoFilledId = entry.autoFilledId === id ? null : entry.autoFilledId;
  const activeId = entry.activeId === id ? last.id : entry.activeId;
  return selectPaymentLine({ ...entry, lines: rest, autoFilledId }, activeId);
}

export const isPaidInFull = (paid: number, total: number): boolean =>
  centsDifference(paid, total) >= 0;

export const changeOf = (paid: number, total: number): number =>
  Math.max(0, subtractSoles(paid, total));

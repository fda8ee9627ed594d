import { type Cents, parseAmountCents } from "#core/db/money/cents";

/** An amount as typed; null for what is none, or has more than two decimals. */
export function typedCents(text: string): Cents | null {
  try {
    return parseAmountCents(text.trim());
  } catch {
    return null;
  }
}

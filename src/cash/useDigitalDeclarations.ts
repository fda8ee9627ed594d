import { useKeptState } from "#app/widgets/keptState";
import type { Soles } from "#core/db/money/cents";
import {
  formatSoles,
  parseAmountInput,
  subtractSoles,
  typedAmountError,
} from "#core/db/money/soles";
import {
  type DeclaredTotals,
  type DigitalKind,
  eachDigital,
  type ShiftFigures,
} from "./shiftFigureRules";

export interface Declaration {
  readonly text: string;
  readonly setText: (text: string) => void;
  /** What the text says, and how far that is from what the system expects; null while nobody has looked. */
  readonly amount: Soles | null;
  readonly difference: Soles | null;
}

export type Declarations = Readonly<Record<DigitalKind, Declaration>>;

export const declaredTotals = (declarations: Declarations): DeclaredTotals =>
  eachDigital((kind) => declarations[kind].amount);

/** A total that somebody typed, and what stood there and was expected before. */
interface TypedTotal {
  readonly text: string;
  readonly over: string;
}

const nothingTyped: Partial<Record<DigitalKind, TypedTotal>> = {};

/**
 * The totals as the cashier types them, from those that were declared before. They are still there when she comes back
 * from another screen. Each starts anew when an amount that it starts with changes.
 */
export function useDigitalDeclarations(
  keptAs: string,
  digital: ShiftFigures["digital"],
  declared: DeclaredTotals | null = null,
): Declarations {
  const [typed, setTyped] = useKeptState(keptAs, nothingTyped);
  return eachDigital((kind) => {
    const { expected } = digital[kind];
    const start = startText(expected, declared?.[kind]);
    const over = `${expected} ${start}`;
    const last = typed[kind];
    const text = last?.over === over ? last.text : start;
    const isRead = text.trim() !== "" && !typedAmountError(text);
    const amount = isRead ? parseAmountInput(text) : null;
    return {
      text,
      setText: (next) => setTyped((all) => ({ ...all, [kind]: { text: next, over } })),
      amount,
      difference: amount === null ? null : subtractSoles(amount, expected),
    };
  });
}

/** Where money is expected somebody has to look: nothing is typed in advance. */
function startText(expected: Soles, declared: Soles | null = null): string {
  if (declared !== null) return formatSoles(declared);
  return expected === 0 ? formatSoles(0) : "";
}

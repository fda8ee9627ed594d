import { scanGapMs, scanMinLength } from "#catalog/scanBuffer";

/** What a key does by itself where the focus is. */
export type KeyPlace =
  /** Nothing: the ticket or the payment gets it. */
  | "till"
  /** Enter and the space bar press the button that somebody reached with Tab. */
  | "button"
  /** It writes into a field. */
  | "field"
  /** The same, and long numbers are at home there: a phone, an identity card. */
  | "text";

export interface KeyPress<Before> {
  readonly key: string;
  /** In milliseconds. */
  readonly time: number;
  readonly place: KeyPlace;
  /** How things stand before the key does anything. */
  readonly before: Before;
}

export type KeyMeaning<Before> =
  /** An Enter ended a code. What its keys have changed must be put back. */
  | { readonly kind: "code"; readonly code: string; readonly before: Before }
  /** For the ticket or the payment: a digit, ".", "Backspace" or "Enter". */
  | { readonly kind: "till"; readonly key: string }
  /** A letter or a sign, or it belongs to what has the focus. */
  | { readonly kind: "other" };

/** So many digits are a code, however slowly they come: nobody sells or pays that much. */
export const slowCodeMinLength = 8;
/** Longer than a weak reader waits between two keys, and shorter than people take to reach for it. */
const weakReaderGapMs = 200;

interface TypedKey<Before> {
  /** Nothing for keys such as Shift. */
  readonly text: string;
  readonly time: number;
  readonly before: Before;
}

/**
 * Says what each key means at a till, where codes and quantities arrive as the same digits. Enter presses a button only
 * when nothing was typed since the focus came there: otherwise it ends what was typed. `isShortCode` tells which texts
 * below eight digits are codes too, however slowly they come.
 */
export function createTillKeys<Before>(isShortCode: (text: string) => boolean = () => false) {
  const isSlowCode = (text: string) =>
    isLongNumber(text) || (text.length >= scanMinLength && isShortCode(text));
  let typed: readonly TypedKey<Before>[] = [];

  return {
    read({ key, time, place, before }: KeyPress<Before>): KeyMeaning<Before> {
      if (key === "Enter") {
        const ended = typed;
        typed = [];
        const code = codeIn(ended, time, place, isSlowCode);
        if (code) return code;
        const isLeft = isWrittenTo(place) || (place === "button" && textOf(ended) === "");
        return isLeft ? { kind: "other" } : { kind: "till", key };
      }
      if (key === "Backspace" || key === "Delete") {
        typed = typed.slice(0, -1);
        return isWrittenTo(place) ? { kind: "other" } : { kind: "till", key: "Backspace" };
      }
      if (modifiers.includes(key)) {
        typed = [...typed, { text: "", time, before }];
        return { kind: "other" };
      }
      if (key.length > 1 || (key === " " && place === "button")) {
        typed = [];
        return { kind: "other" };
      }
      typed = [...typed, { text: key, time, before }];
      const isForTill = !isWrittenTo(place) && /[\d.,]/.test(key);
      return isForTill ? { kind: "till", key: key.replace(",", ".") } : { kind: "other" };
    },

    /** Something else was pressed, or the focus moved: what comes now begins anew. */
    forget() {
      typed = [];
    },
  };
}

const isWrittenTo = (place: KeyPlace): boolean => place === "field" || place === "text";

const modifiers: readonly string[] = ["Shift", "CapsLock", "NumLock"];

const isLongNumber = (text: string): boolean =>
  text.length >= slowCodeMinLength && /^\d+$/.test(text);

/** The code that an Enter at the given time ends. */
function codeIn<Before>(
  typed: readonly TypedKey<Before>[],
  enteredAt: number,
  place: KeyPlace,
  isSlowCode: (text: string) => boolean,
) {
  const fromReader = lastStretch(typed, scanGapMs, enteredAt);
  const candidates =
    place === "text"
      ? [{ keys: fromReader, isCode: isLongNumber }] // a name may be typed as fast
      : [
          { keys: lastStretch(typed, weakReaderGapMs), isCode: isSlowCode },
          { keys: fromReader, isCode: (text: string) => text.length >= scanMinLength },
          { keys: typed, isCode: isSlowCode },
        ];
  const keys = candidates.find((candidate) => candidate.isCode(textOf(candidate.keys)))?.keys;
  const first = keys?.[0];
  return keys && first && { kind: "code" as const, code: textOf(keys), before: first.before };
}

const textOf = (keys: readonly TypedKey<unknown>[]): string =>
  keys
    .map(({ text }) => text)
    .join("")
    .trim();

/** The keys at the end that came without a longer pause between them. */
function lastStretch<Before>(
  typed: readonly TypedKey<Before>[],
  longestPause: number,
  until = typed.at(-1)?.time ?? 0,
): readonly TypedKey<Before>[] {
  const nextTime = (index: number) => typed[index + 1]?.time ?? until;
  const pause = typed.findLastIndex(({ time }, index) => nextTime(index) - time > longestPause);
  return typed.slice(pause + 1);
}

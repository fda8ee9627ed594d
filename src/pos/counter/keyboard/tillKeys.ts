/** What a key does by itself where the focus is. */
export type KeyPlace =
  /** Nothing: the ticket or the payment gets it. */
  | "till"
  /** Enter and the space bar press the button that somebody reached with Tab. */
  | "button"
  /** It writes into a field, such as an amount. */
  | "field"
  /** The same, and long numbers are at home there: a phone, an identity card. */
  | "text"
  /** The same, and what a reader finds on a customer's card is looked for there. */
  | "search";

export interface KeyPress<Before> {
  readonly key: string;
  /** In milliseconds. */
  readonly time: number;
  readonly place: KeyPlace;
  /** How things stand before the key does anything. */
  readonly before: Before;
  /** Which codes are welcome here: the ticket's can also be typed by hand, however short; a form's are only read. */
  readonly codes?: "TYPED" | "READ" | undefined;
  /** The longest number that makes sense here. */
  readonly maxDigits?: number | undefined;
}

export type KeyMeaning<Before> =
  /** A code has ended. What its keys have changed must be put back. */
  | { readonly kind: "code"; readonly code: string; readonly before: Before }
  /** The Enter of a code that was over before it came. It does nothing. */
  | { readonly kind: "late" }
  /** For the ticket or the payment: a digit, ".", "Backspace" or "Enter". */
  | { readonly kind: "till"; readonly key: string }
  /** A letter or a sign, or it belongs to what has the focus. */
  | { readonly kind: "other" };

/** The longest pause between two keys of a reader. People are slower. */
const scanGapMs = 60;
const scanMinLength = 4;
/** Longer than a reader waits between two keys, and too short for a person to notice. */
export const pauseMs = 80;
/** A number with more digits is a code, however slowly it comes: nobody sells or pays that much. */
export const longestNumber = 6;
/** Longer than a weak reader waits between two keys, and shorter than people take to reach for it. */
const weakReaderGapMs = 200;
/** The slower the keys of a product's code come, the longer it is if a reader sends it and not a quick person. */
const readPaces = [
  { gapMs: scanGapMs, minLength: scanMinLength },
  { gapMs: 120, minLength: 5 },
  { gapMs: weakReaderGapMs, minLength: longestNumber + 1 },
];
/** So long after a code its Enter may come, or its other half: readers stumble, and busy devices hand keys on late. */
const lateMs = 1000;

interface TypedKey<Before> {
  /** Nothing for keys such as Shift. */
  readonly text: string;
  readonly time: number;
  readonly before: Before;
}

/**
 * Says what each key means at a till, where codes and quantities arrive as the same digits. Enter presses a button only
 * when nothing was typed since the focus came there: otherwise it ends what was typed. `isProductCode` knows the store's
 * codes, also those that are as short as an amount.
 */
export function createTillKeys<Before>(isProductCode: (text: string) => boolean) {
  let typed: readonly TypedKey<Before>[] = [];
  let last: KeyPress<Before> | undefined;
  let endedAt = Number.NEGATIVE_INFINITY;
  /** What a pause has ended, though it names no product: the rest may still come. */
  let half: readonly TypedKey<Before>[] = [];

  return {
    read(press: KeyPress<Before>): KeyMeaning<Before> {
      const { key, time, place, before } = press;
      last = press;
      if (typed.length === 0 && time - endedAt > lateMs) half = [];
      if (key === "Enter") {
        const ended = typed;
        const whole = [...half, ...ended];
        typed = [];
        half = [];
        if (ended.length === 0 && time - endedAt < lateMs) return { kind: "late" };
        const code = codeIn(ended, whole, press, isProductCode);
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

    /** No key has come for a while. A reader that sends no Enter is through with its code, if it was one. */
    pause(): Code<Before> | undefined {
      if (!last) return;
      const code = unendedCodeIn(typed, last, isProductCode);
      if (!code) return;
      half = isProductCode(code.code) ? [] : typed;
      typed = [];
      endedAt = last.time;
      return code;
    },

    /** Something else was pressed, or the focus moved: what comes now begins anew. */
    forget() {
      typed = [];
      half = [];
      endedAt = Number.NEGATIVE_INFINITY;
    },
  };
}

type Code<Before> = Extract<KeyMeaning<Before>, { kind: "code" }>;

const isWrittenTo = (place: KeyPlace): boolean => place !== "till" && place !== "button";

const modifiers: readonly string[] = ["Shift", "CapsLock", "NumLock"];

/** What may be a code, and how to tell. */
interface Candidate<Before> {
  readonly keys: readonly TypedKey<Before>[];
  readonly isCode: (text: string) => boolean;
}

/** The code that an Enter ends. `whole` also has the half that a pause has ended before. */
function codeIn<Before>(
  typed: readonly TypedKey<Before>[],
  whole: readonly TypedKey<Before>[],
  press: KeyPress<Before>,
  isProductCode: (text: string) => boolean,
): Code<Before> | undefined {
  const { time, place, codes } = press;
  const isLong = isLongerThan(press.maxDigits);
  const isRead = (text: string) => isLongEnough(text, place);
  const isKnown = (text: string) => isRead(text) && isProductCode(text);
  const isSlowCode = (text: string) => isLong(text) || (codes === "TYPED" && isKnown(text));
  const fromReader = lastStretch(typed, scanGapMs, time);
  const known = readPaces.map(({ gapMs, minLength }) => ({
    keys: lastStretch(typed, gapMs),
    isCode: (text: string) => text.length >= minLength && isProductCode(text),
  }));
  if (place === "search") return firstCode(known);
  if (place === "text") {
    const isCode = codes === "READ" ? isRead : isLong; // a name may be typed as fast
    return firstCode([...known, { keys: fromReader, isCode }]);
  }
  const stretch = lastStretch(typed, weakReaderGapMs);
  const overPauses = stretchOverPauses(whole, time);
  return firstCode([
    ...[...endsFrom(whole, stretch), ...endsAfterPauses(stretch)].map((keys) => ({
      keys,
      isCode: (text: string) => isLong(text) && isProductCode(text),
    })),
    { keys: overPauses.length > stretch.length ? overPauses : stretch, isCode: isSlowCode },
    ...known,
    { keys: fromReader, isCode: isRead },
    { keys: typed, isCode: isSlowCode },
    // The digits before the first letter are a quantity.
    { keys: typed.slice(typed.findIndex(({ text }) => /[a-z]/i.test(text))), isCode: isSlowCode },
  ]);
}

/** The code that a reader has left without an Enter. */
function unendedCodeIn<Before>(
  typed: readonly TypedKey<Before>[],
  { place, maxDigits }: KeyPress<Before>,
  isProductCode: (text: string) => boolean,
): Code<Before> | undefined {
  const isLong = isLongerThan(maxDigits);
  const isCode = (text: string) =>
    (place !== "search" && isLong(text)) || (isLongEnough(text, place) && isProductCode(text));
  return firstCode([{ keys: lastStretch(typed, scanGapMs), isCode }]);
}

/** Few digits are a quantity, and a few letters a name that is looked for. "AR5" at the ticket is neither. */
const isLongEnough = (text: string, place: KeyPlace): boolean =>
  text.length >= scanMinLength ||
  (text.length > 1 && /[a-z]/i.test(text) && place !== "text" && place !== "search");

function firstCode<Before>(candidates: readonly Candidate<Before>[]): Code<Before> | undefined {
  const keys = candidates.find((candidate) => candidate.isCode(textOf(candidate.keys)))?.keys;
  const first = keys?.[0];
  return keys && first && { kind: "code", code: textOf(keys), before: first.before };
}

const isLongerThan =
  (maxDigits = longestNumber) =>
  (text: string): boolean =>
    text.length > maxDigits && /^\d+$/.test(text);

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

/** The last stretch, then one key more of what came before it, and so on: a quantity's last zero may fit a code too. */
const endsFrom = <Key>(
  typed: readonly Key[],
  stretch: readonly Key[],
): readonly (readonly Key[])[] =>
  typed
    .slice(0, typed.length - stretch.length + 1)
    .map((_, start) => typed.slice(start))
    .reverse();

/** A quick person types a quantity and the next code at one pace. */
const endsAfterPauses = <Before>(
  typed: readonly TypedKey<Before>[],
): readonly (readonly TypedKey<Before>[])[] =>
  typed
    .flatMap(({ time }, start) =>
      time - (typed[start - 1]?.time ?? time) > pauseMs ? [typed.slice(start)] : [],
    )
    .reverse();

/** What a reader has sent at the end, together with what it had sent before it stumbled. */
function stretchOverPauses<Before>(
  typed: readonly TypedKey<Before>[],
  until?: number,
): readonly TypedKey<Before>[] {
  const keys = lastStretch(typed, scanGapMs, until);
  const before = typed.slice(0, typed.length - keys.length);
  const pause = (keys[0]?.time ?? 0) - (before.at(-1)?.time ?? 0);
  const isRead = [keys, lastStretch(before, scanGapMs)].every(
    (part) => part.length >= scanMinLength,
  );
  return isRead && pause <= lateMs ? [...stretchOverPauses(before), ...keys] : keys;
}

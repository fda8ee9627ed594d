/*
 * Plays scripted key presses into `createTillKeys` and checks what the last of them means.
 * `meaningOf` turns runs of keys into calls of `read` and `pause` on a new instance, with a clock
 * that it counts up itself, so that no test waits. The tables below go from single keys over Enter
 * to codes that Enter ends, and then to codes that only a pause ends. Pace, place and known codes
 * decide together, so many rows differ from another in just one of them.
 */
import { expect, test } from "vitest";
import { createTillKeys, type KeyPlace } from "./tillKeys";

/**
 * Above the 200 ms allowed to a weak reader: at this pace each key is a stretch of its own, and
 * only the number's length or a welcome for typed codes can make it a code.
 */
const person = 250; // milliseconds from key to key
const reader = 10;
/**
 * Over the 60 ms of a good reader but within 120 ms, where a known code needs five characters.
 */
const weakReader = 90;
const ean = "7751234567892";
/**
 * Missing from the lookup in `meaningOf`, so only its length and pace can show that it is a code.
 */
const unknown = "7759990000011";
/**
 * After the quantity 10 both "036000291452" and "0036000291452" are known. The shorter end is
 * tried first, so the quantity keeps its zero.
 */
const upc = "036000291452"; // also known with a zero in front

/**
 * Six digits are not more than `longestNumber`, so length alone doesn't make this a code: the
 * lookup must know it.
 */
const ownCode = "775001";
const plu = "1500"; // a code as short as an amount
/**
 * Below the four characters a reader's code needs; its letters let it through, except in a text or
 * a search.
 */
const short = "AR5";

/**
 * Keys that share one pace. The pace also passes before the first key, so a pause of 900 ms within
 * a code needs a run of its own that starts with the key after it.
 */
interface Typing {
  /**
   * A string is split into characters. A key with a longer name needs the list: "Tab" as a string
   * would be three letters.
   */
  readonly keys: string | readonly string[];
  readonly pace: number;
  readonly place?: KeyPlace;
  readonly codes?: "TYPED" | "READ";
  readonly maxDigits?: number;
}

/** What the last key means after all others, each with its pace. "<" is Backspace, "⏎" is Enter, "…" a pause. */
function meaningOf(...typings: readonly Typing[]) {
  // The number of the key stands for the state to go back to, so a result shows where the code was
  // thought to begin.
  const tillKeys = createTillKeys<number>((text) =>
    [ownCode, plu, short, ean, upc, `0${upc}`].includes(text),
  );
  const names: Readonly<Record<string, string>> = { "<": "Backspace", "⏎": "Enter" };
  // The start is arbitrary, as only differences between times count. Clock and counter run on
  // through all typings of one call.
  let time = 1000;
  let count = 0;
  const meanings = typings.flatMap(({ keys, pace, place = "till", ...expected }) =>
    [...keys].map((key) => {
      time += pace;
      // A pause is counted too: after 13 digits and "…", the next code begins at key 15.
      count += 1;
      // The call itself ends the stretch, however little the clock moves. It gives undefined when
      // the keys were no code.
      if (key === "…") return tillKeys.pause();
      return tillKeys.read({ key: names[key] ?? key, time, place, before: count, ...expected });
    }),
  );
  return meanings.at(-1);
}

/**
 * `firstKey` is the first key to be undone. With 3, the two digits of a quantity such as 12 stay.
 */
const code = (text: string, firstKey = 1) => ({ kind: "code", code: text, before: firstKey });
const till = (key: string) => ({ kind: "till", key });
const other = { kind: "other" };

// In the type, `unknown` is TypeScript's own, not the constant above.
test.each<[string, Typing[], unknown]>([
  ["a digit", [{ keys: "3", pace: person }], till("3")],
  ["a decimal comma", [{ keys: ",", pace: person }], till(".")],
  ["a letter", [{ keys: "a", pace: person }], other],
  ["a digit in a field", [{ keys: "3", pace: person, place: "field" }], other],
  ["Backspace", [{ keys: "13<", pace: person }], till("Backspace")],
  ["Backspace in a field", [{ keys: "13<", pace: person, place: "text" }], other],
])("%s", (_case, typings, meaning) => {
  expect(meaningOf(...typings)).toEqual(meaning);
});

// Enter empties what was typed. In "12⏎⏎" the first one therefore ends the 12, and the second
// finds nothing and is left to the button.
test.each<[string, Typing[], unknown]>([
  ["confirms or ends what was typed", [{ keys: "12⏎", pace: person }], till("Enter")],
  ["presses the button that Tab led to", [{ keys: "⏎", pace: person, place: "button" }], other],
  [
    "but not once something was typed",
    [{ keys: "12⏎", pace: person, place: "button" }],
    till("Enter"),
  ],
  ["and again after that", [{ keys: "12⏎⏎", pace: person, place: "button" }], other],
  [
    "presses a button reached after typing",
    [
      { keys: "12", pace: person },
      { keys: ["Tab"], pace: person },
      { keys: "⏎", pace: person, place: "button" },
    ],
    other,
  ],
  ["sends the form of a field", [{ keys: "12⏎", pace: person, place: "field" }], other],
])("Enter %s", (_case, typings, meaning) => {
  expect(meaningOf(...typings)).toEqual(meaning);
});

// A quantity must stay out of the code. In the row of the unknown code with a stop, the parts have
// 1, 5 and 8 keys: the last two join over 400 ms, as both have at least four keys, and the single
// "2" stays outside.
test.each<[string, Typing[], unknown]>([
  ["of a reader", [{ keys: `${ean}⏎`, pace: reader }], code(ean)],
  ["with letters", [{ keys: "AB12⏎", pace: reader }], code("AB12")],
  ["too short for a number, with a letter", [{ keys: "XY7⏎", pace: reader }], code("XY7")],
  [
    "as short, after a quantity",
    [
      { keys: "12", pace: person },
      { keys: short.slice(0, 1), pace: 900 },
      { keys: `${short.slice(1)}⏎`, pace: reader },
    ],
    code(short, 3),
  ],
  ["as short, without Enter", [{ keys: `${short}…`, pace: reader }], code(short)],
  ["as short, typed by hand", [{ keys: `${short}⏎`, pace: 700, codes: "TYPED" }], code(short)],
  [
    "as short, typed after a quantity",
    [{ keys: `12${short}⏎`, pace: person, codes: "TYPED" }],
    code(short, 3),
  ],
  ["of a weak reader", [{ keys: `${ean}⏎`, pace: weakReader }], code(ean)],
  [
    "of a reader that stumbles",
    [
      { keys: ean.slice(0, 7), pace: weakReader },
      { keys: `${ean.slice(7)}⏎`, pace: reader },
    ],
    code(ean),
  ],
  [
    "of a weak reader after a quantity",
    [
      { keys: "12", pace: person },
      { keys: ean.slice(0, 1), pace: 900 },
      { keys: `${ean.slice(1)}⏎`, pace: weakReader },
    ],
    code(ean, 3),
  ],
  ["after a quantity, typed by a quick person", [{ keys: `12${ean}⏎`, pace: 110 }], code(ean, 3)],
  [
    "after a quantity that ends as the code could begin",
    [
      { keys: "10", pace: person },
      { keys: upc.slice(0, 1), pace: 900 },
      { keys: `${upc.slice(1)}⏎`, pace: reader },
    ],
    code(upc, 3),
  ],
  [
    "whose reader stops on the way",
    [
      { keys: ean.slice(0, 2), pace: reader },
      { keys: ean.slice(2, 3), pace: 400 },
      { keys: `${ean.slice(3)}⏎`, pace: reader },
    ],
    code(ean),
  ],
  [
    "that nobody knows, whose reader stops on the way",
    [
      { keys: "2", pace: person },
      { keys: unknown.slice(0, 1), pace: 900 },
      { keys: unknown.slice(1, 5), pace: reader },
      { keys: unknown.slice(5, 6), pace: 400 },
      { keys: `${unknown.slice(6)}⏎`, pace: reader },
    ],
    code(unknown, 2),
  ],
  [
    "whose other half comes after it seemed to be over",
    [{ keys: `${ean.slice(0, 9)}…${ean.slice(9)}⏎`, pace: reader }],
    code(ean),
  ],
  [
    "that nobody knows, in two halves",
    [{ keys: `${unknown.slice(0, 9)}…${unknown.slice(9)}⏎`, pace: reader }],
    code(unknown),
  ],
  [
    "right after one without Enter",
    [{ keys: `${ean}…${unknown}⏎`, pace: reader }],
    code(unknown, 15),
  ],
  [
    "right after one that nobody knows",
    [{ keys: `${unknown}…${ean}⏎`, pace: reader }],
    code(ean, 15),
  ],
  ["typed by a person", [{ keys: `${ean}⏎`, pace: 700 }], code(ean)],
  ["and corrected", [{ keys: `77513<${ean.slice(4)}⏎`, pace: person }], code(ean)],
  ["of seven digits", [{ keys: "7750005⏎", pace: person }], code("7750005")],
  ["of the store", [{ keys: `${ownCode}⏎`, pace: weakReader }], code(ownCode)],
  ["typed for the ticket", [{ keys: `${plu}⏎`, pace: person, codes: "TYPED" }], code(plu)],
  ["that is no weight", [{ keys: "7750⏎", pace: person, maxDigits: 3 }], code("7750")],
  [
    "read over a button",
    [{ keys: `${ownCode}⏎`, pace: weakReader, place: "button" }],
    code(ownCode),
  ],
  ["of a reader, in an amount", [{ keys: `${ean}⏎`, pace: reader, place: "field" }], code(ean)],
  ["typed into an amount", [{ keys: "12345678⏎", pace: person, place: "field" }], code("12345678")],
  ["of a reader, in a text", [{ keys: `${ean}⏎`, pace: reader, place: "text" }], code(ean)],
  [
    "of the store, in a text",
    [{ keys: `${ownCode}⏎`, pace: weakReader, place: "text" }],
    code(ownCode),
  ],
  [
    "for a form that asks for one",
    [{ keys: "AB-12⏎", pace: reader, place: "text", codes: "READ" }],
    code("AB-12"),
  ],
  [
    "no: a price like a code",
    [{ keys: `${plu}⏎`, pace: person, place: "field", codes: "READ" }],
    other,
  ],
  ["of a product, in a search", [{ keys: `${ean}⏎`, pace: reader, place: "search" }], code(ean)],
  ["no: a customer's card", [{ keys: "45678912⏎", pace: reader, place: "search" }], other],
  ["no: a name in a hurry", [{ keys: "Andina⏎", pace: 40, place: "text" }], other],
  ["no: a phone number", [{ keys: "987654321⏎", pace: person, place: "text" }], other],
  ["no: a phone of seven digits", [{ keys: "7750005⏎", pace: 100, place: "text" }], other],
  ["no: a phone like a code", [{ keys: `${ownCode}⏎`, pace: person, place: "text" }], other],
  ["no: a secret number in a hurry", [{ keys: `${plu}⏎`, pace: 70, place: "text" }], other],
  ["no: an amount in a hurry", [{ keys: `${plu}⏎`, pace: 70 }], till("Enter")],
  ["no: an amount like a code", [{ keys: `${ownCode}⏎`, pace: person, place: "field" }], other],
  ["no: an amount", [{ keys: "12345.67⏎", pace: person }], till("Enter")],
  [
    "no: a quantity after one that nobody knows",
    [
      { keys: `${unknown}…`, pace: reader },
      { keys: "12⏎", pace: person },
    ],
    till("Enter"),
  ],
  ["no: three quick digits", [{ keys: "150⏎", pace: reader }], till("Enter")],
])("a code %s", (_case, typings, meaning) => {
  expect(meaningOf(...typings)).toEqual(meaning);
});

// Without Enter only keys at most 60 ms apart count together. Of "7750005" at a person's pace just
// the last 5 is looked at. A late Enter is swallowed within 1000 ms of the code's last key: here
// it comes after 20 ms, and in the next row after more than 2000.
test.each<[string, Typing[], unknown]>([
  ["is a code", [{ keys: `${ean}…`, pace: reader, place: "field" }], code(ean)],
  ["of the store, too", [{ keys: `${ownCode}…`, pace: reader, place: "text" }], code(ownCode)],
  ["and its late Enter does nothing", [{ keys: `${ean}…⏎`, pace: reader }], { kind: "late" }],
  [
    "but the next one counts",
    [
      { keys: `${ean}…`, pace: reader },
      { keys: "⏎", pace: 2000 },
    ],
    till("Enter"),
  ],
  ["no: an amount", [{ keys: "250…", pace: reader, place: "field" }], undefined],
  ["no: a person who thinks", [{ keys: "7750005…", pace: person }], undefined],
])("what a reader leaves without Enter %s", (_case, typings, meaning) => {
  expect(meaningOf(...typings)).toEqual(meaning);
});

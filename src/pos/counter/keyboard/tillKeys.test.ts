import { expect, test } from "vitest";
import { createTillKeys, type KeyPlace } from "./tillKeys";

const person = 250; // milliseconds from key to key
const reader = 10;
const weakReader = 90;
const ean = "7751234567892";

interface Typing {
  readonly keys: string | readonly string[];
  readonly pace: number;
  readonly place?: KeyPlace;
}

/** What the last key means after all others, each with its pace. "<" is Backspace, "⏎" is Enter. */
function meaningOf(...typings: readonly Typing[]) {
  const tillKeys = createTillKeys<number>((text) => text === "7750001");
  const names: Readonly<Record<string, string>> = { "<": "Backspace", "⏎": "Enter" };
  let time = 1000;
  let count = 0;
  const meanings = typings.flatMap(({ keys, pace, place = "till" }) =>
    [...keys].map((key) => {
      time += pace;
      count += 1;
      return tillKeys.read({ key: names[key] ?? key, time, place, before: count });
    }),
  );
  return meanings.at(-1);
}

const code = (text: string, firstKey = 1) => ({ kind: "code", code: text, before: firstKey });
const till = (key: string) => ({ kind: "till", key });
const other = { kind: "other" };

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

test.each<[string, Typing[], unknown]>([
  ["of a reader", [{ keys: `${ean}⏎`, pace: reader }], code(ean)],
  ["with letters", [{ keys: "AB12⏎", pace: reader }], code("AB12")],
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
  ["typed by a person", [{ keys: `${ean}⏎`, pace: 700 }], code(ean)],
  ["and corrected", [{ keys: `77513<${ean.slice(4)}⏎`, pace: person }], code(ean)],
  ["that is short, but known", [{ keys: "7750001⏎", pace: weakReader }], code("7750001")],
  ["of a reader, in an amount", [{ keys: `${ean}⏎`, pace: reader, place: "field" }], code(ean)],
  ["typed into an amount", [{ keys: "12345678⏎", pace: person, place: "field" }], code("12345678")],
  ["of a reader, in a text", [{ keys: `${ean}⏎`, pace: reader, place: "text" }], code(ean)],
  ["no: a name in a hurry", [{ keys: "Andina⏎", pace: 40, place: "text" }], other],
  ["no: a phone number", [{ keys: "987654321⏎", pace: person, place: "text" }], other],
  ["no: seven digits", [{ keys: "1234567⏎", pace: person }], till("Enter")],
  ["no: an amount", [{ keys: "12345.67⏎", pace: person }], till("Enter")],
  ["no: three quick digits", [{ keys: "150⏎", pace: reader }], till("Enter")],
])("a code %s", (_case, typings, meaning) => {
  expect(meaningOf(...typings)).toEqual(meaning);
});

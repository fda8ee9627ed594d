import { expect, test } from "vitest";
import { parseDelimitedText } from "./sheetRules";

test.each<[string, string, string[][]]>([
  ["as many semicolons as commas", "a;b,c", [["a", "b,c"]]],
  ["more commas than semicolons", "a,b,c;d", [["a", "b", "c;d"]]],
  ["neither semicolon nor tab", "a b,c", [["a b", "c"]]],
  [
    "an empty first cell between tabs",
    "Código\tNombre\n\tAzúcar\n",
    [
      ["Código", "Nombre"],
      ["", "Azúcar"],
    ],
  ],
  ["blank lines and every kind of line end", "\r\na\r \t \rb\n\n", [["a"], ["b"]]],
  ["a separator between quotes", '"Arroz, 1 kg" ,4', [["Arroz, 1 kg", "4"]]],
  ["a quote between quotes", '"Tubo 1/2"" Pavco",5', [['Tubo 1/2" Pavco', "5"]]],
  ["a quote that stands alone", 'Tubo 1/2" Pavco,5', [['Tubo 1/2" Pavco', "5"]]],
])("splits a text with %s", (_case, text, rows) => {
  expect(parseDelimitedText(text).map(({ cells }) => cells)).toEqual(rows);
});

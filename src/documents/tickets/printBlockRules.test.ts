import { expect, test } from "vitest";
import { layoutColumns, wrapTicketText } from "./printBlockRules";

test.each<[string, string, string[]]>([
  ["words stay whole", "  pan   de yema grande ", ["pan de", "yema", "grande"]],
  ["a word as wide as the paper", "a 12345678 b", ["a", "12345678", "b"]],
  ["a word wider than the paper", "a 1234567890 b", ["a", "12345678", "90 b"]],
  ["line breaks hold", "uno\r\n\ndos", ["uno", "", "dos"]],
  ["nothing but blanks", " \t ", [""]],
])("wraps at 8: %s", (_case, text, lines) => {
  expect(wrapTicketText(text, 8)).toEqual(lines);
});

test.each<[string, string, string, string[]]>([
  ["both fit with one space", "  cuatro", "3.50", ["  cuatro 3.50"]],
  ["no room for the space", "cuatro más", "3.50", ["cuatro más", "         3.50"]],
  ["a value wider than the paper", "RUC:", "12345678901234", ["RUC:", "1234567890123"]],
])("two columns of 13: %s", (_case, left, right, lines) => {
  expect(layoutColumns(left, right, 13)).toEqual(lines);
});

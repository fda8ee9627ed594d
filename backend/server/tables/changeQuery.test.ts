import { expect, test } from "vitest";
import { type ChangeMethod, parseChange } from "./changeQuery";

const columns = new Map([
  ["id", "text"],
  ["price", "numeric"],
]);

const parse = (method: ChangeMethod, address: string, fields: readonly string[] = []) =>
  parseChange("items", columns, {
    method,
    parameters: new URLSearchParams(address),
    body: "{}",
    fields,
    wantsRows: true,
  });

test("values are bound, and the filter stands beside them", () => {
  expect(parse("PATCH", "id=eq.a&select=id", ["price"])).toEqual({
    statement:
      'update public."items" set ("price") = (select "price" from json_to_record($1::json) as given ("price" numeric)) where "id" = $2::text::text returning "id"',
    values: ["{}", "a"],
  });
});

test.each<[string, ChangeMethod, string, string[]?]>([
  ["an update of the whole table", "PATCH", "select=id", ["price"]],
  ["a deletion of the whole table", "DELETE", ""],
  ["an update of a page", "PATCH", "id=eq.a&limit=1", ["price"]],
  ["an update of nothing", "PATCH", "id=eq.a"],
  ["a new row for a filter", "POST", "id=eq.a", ["id"]],
  ["an unknown column to fill", "POST", "", ["id", "secret) --"]],
  ["an unknown column to give back", "DELETE", "id=eq.a&select=secret"],
])("refuses %s", (_case, method, address, fields) => {
  expect(() => parse(method, address, fields)).toThrow();
});

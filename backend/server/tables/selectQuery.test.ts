import { expect, test } from "vitest";
import { parseSelect } from "./selectQuery";

const columns = new Map([
  ["id", "text"],
  ["updated_at", "timestamp with time zone"],
  ["deleted_at", "timestamp with time zone"],
  ["data", "jsonb"],
]);
const parse = (query: string) => parseSelect("records", columns, new URLSearchParams(query));

test.each<[query: string, where: string, values: string[]]>([
  ["id=eq.a.b", 'where "id" = $1::text::text', ["a.b"]],
  ["deleted_at=is.null", 'where "deleted_at" is null', []],
  [
    'id=in.(a,"b,c","d\\"e")',
    'where "id" in ($1::text::text, $2::text::text, $3::text::text)',
    ["a", "b,c", 'd"e'],
  ],
  ["id=in.()", "where false", []],
  [
    "or=(id.eq.a,deleted_at.is.null)",
    'where ("id" = $1::text::text or "deleted_at" is null)',
    ["a"],
  ],
  [
    "updated_at=gt.2026-07-01T13:00:00.123456%2B00:00",
    'where "updated_at" > $1::text::timestamp with time zone',
    ["2026-07-01T13:00:00.123456+00:00"],
  ],
  ["id=eq.'; drop table records --", 'where "id" = $1::text::text', ["'; drop table records --"]],
])("filters %s", (query, where, values) => {
  const { matches, values: bound } = parse(query);
  expect(matches.replace('select 1 from public."records" ', "")).toBe(where);
  expect(bound).toEqual(values);
});

test.each([
  ["an unknown column", "secret=eq.1"],
  ["an unknown column to show", "select=id,secret"],
  ["an expression to show", "select=id,count()"],
  ["another table's columns", "select=id,terminals(*)"],
  ["an expression to order by", "order=random().asc"],
  ["an unknown direction", "order=id.asc;drop"],
  ["a limit that is no number", "limit=1;drop"],
  ["a filter that it doesn't know", "id=like.*a*"],
  ["a column over and over", "select=id,data,data"],
  ["an order by one column over and over", "order=id.asc,id.desc"],
  ["an order by whole records", "order=data"],
  ["a comparison of whole records", "data=neq.{}"],
  ["hundreds of filters", Array(100).fill("id=neq.a").join("&")],
  ["a filter inside a filter", "or=(and(id.eq.a,id.eq.b),id.eq.c)"],
])("refuses %s", (_case, query) => {
  expect(() => parse(query)).toThrow();
});

test("thousands of open brackets are refused at once", () => {
  const started = process.cpuUsage();
  for (const open of ["a(", '\\"']) {
    for (let times = 0; times < 20; times++) {
      expect(() => parse(`id=in.("${open.repeat(7500)})`)).toThrow();
      expect(() => parse(`id=in.(${open.repeat(7500)})`)).toThrow();
    }
  }
  expect(process.cpuUsage(started).user / 1000).toBeLessThan(1000); // it was a quarter of a second for each
});

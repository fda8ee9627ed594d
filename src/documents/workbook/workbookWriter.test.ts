/*
 * Writes whole workbooks and reads them back with outside tools, so that the tests judge the
 * finished file and not the XML. `readSheet` wraps one sheet in a workbook and goes through
 * `read`, which builds the bytes and opens them. The last test calls `buildWorkbookParts` instead,
 * because there the writer has to throw before any file exists. Expected dates hold only in the
 * time zone set below.
 */
import { beforeAll, expect, test } from "vitest";
import { ensureWorkbookTools, readWorkbook } from "../../../testing/workbooks/workbookTools";
import type { ChartSpec } from "./chartRules";
import type { CellValue, ColumnSpec, SheetSpec, WorkbookSpec } from "./workbookRules";
import { buildWorkbookBytes, buildWorkbookParts } from "./workbookWriter";

// Lima is five hours behind UTC the whole year, so a mistaken UTC reading moves a date to another
// day and shows up in the tests.
process.env.TZ = "America/Lima"; // a till in Peru

beforeAll(ensureWorkbookTools);

const read = async (workbook: WorkbookSpec) => readWorkbook(await buildWorkbookBytes(workbook));

async function readSheet(sheet: Omit<SheetSpec, "name">) {
  const { sheets } = await read({ sheets: [{ name: "Hoja", ...sheet }] });
  return sheets[0];
}

/**
 * Still the evening before in Lima: 07/03/2025 20:05.
 */
const generatedAt = new Date("2025-03-08T01:05:00Z");

// The second and third headers differ only in case and spaces, the fourth is empty, and the
// formula is written with an equals sign and with spaces inside the braces. All of these have to
// come out tidy.
test("titles, header, rows and totals that follow the filter", async () => {
  const sheet = await readSheet({
    title: {
      business: "Pan & Café",
      report: "Ventas",
      store: "Centro",
      period: "MARZO",
      generatedAt,
    },
    columns: [
      { key: "name", header: "Nombre", kind: "text" },
      { key: "cash", header: "Total", kind: "money" },
      { key: "card", header: " total ", kind: "money" },
      { key: "sum", header: "", kind: "formula", formula: "={cash}+{ card }" },
      { key: "units", header: "Unidades", kind: "quantity", total: "average" },
    ],
    rows: [
      { name: "Ana", cash: 0.1, card: 10.005, sum: 10.11, units: 1.23456 },
      { name: "", cash: 0.2, card: Number.NaN, sum: 0.2, units: null },
    ],
  });
  // Five title lines and a blank one put the header in row 7 and the data in rows 8 and 9. 10.005
  // is rounded to 10.01 and 1.23456 to 1.235, while NaN and the empty name leave their cells
  // empty. SUBTOTAL with 109 adds and with 101 averages, both only over the rows that a filter
  // leaves visible.
  expect(sheet?.rows).toEqual([
    ["Pan & Café", null, null, null, null],
    ["Ventas", null, null, null, null],
    ["Tienda: Centro", null, null, null, null],
    ["Periodo: MARZO", null, null, null, null],
    ["Generado el 07/03/2025 20:05", null, null, null, null],
    [null, null, null, null, null],
    ["Nombre", "Total", "total 2", "Columna 4", "Unidades"],
    ["Ana", 0.1, 10.01, "=B8+C8", 1.235],
    [null, 0.2, null, "=B9+C9", null],
    [
      "Total",
      "=SUBTOTAL(109,B8:B9)",
      "=SUBTOTAL(109,C8:C9)",
      "=SUBTOTAL(109,D8:D9)",
      "=SUBTOTAL(101,E8:E9)",
    ],
  ]);
  // The results stored beside the formulas, for programs that don't calculate. `slice(7)` skips
  // the titles, the blank line and the header. The sum of 0.1 and 0.2 has to be 0.3 without the
  // binary remainder; the average is stored without a result.
  expect(sheet?.results.slice(7)).toEqual([
    ["Ana", 0.1, 10.01, 10.11, 1.235],
    [null, 0.2, null, 0.2, null],
    ["Total", 0.3, 10.01, 10.31, null],
  ]);
  // A formula column that names no result counts as money, and its total too.
  expect(sheet?.formats.D10).toBe('"S/ "#,##0.00;-"S/ "#,##0.00');
  expect(sheet?.firstScrollingCell).toBe("A8");
  const columns = ["Nombre", "Total", "total 2", "Columna 4", "Unidades"];
  // The table ends at row 9, so the totals in row 10 are neither filtered nor sorted with the
  // data.
  expect(sheet?.tables).toEqual([{ range: "A7:E9", filters: "A7:E9", columns }]);
});

// The column has a dropdown, yet no list may be written, since there is no row to offer it in.
test("a sheet without rows says so, and has no table to filter", async () => {
  const columns = [{ key: "a", header: "A", kind: "money", dropdown: "Listas!$A$2" }] as const;
  const sheet = await readSheet({ columns, rows: [] });
  expect(sheet).toMatchObject({ rows: [["A"], ["Sin movimientos"]], tables: [], lists: [] });
});

/**
 * What the case shows, the kind of the column, the value given and the value read back. The long
 * text has its emoji across the limit of 32,767 characters: only half of it would fit, so it goes
 * altogether and 32,766 remain.
 */
const cells: [string, ColumnSpec["kind"], CellValue, CellValue][] = [
  ["a day is that day, not the evening before", "date", "2025-03-01", "2025-03-01T00:00:00"],
  ["late on the last of February", "datetime", "2025-03-01T04:30:00Z", "2025-02-28T23:30:00"],
  ["a date in a column of text", "text", new Date(2025, 2, 1), "2025-03-01T00:00:00"],
  ["what is no date", "date", "Pan 2", "Pan 2"],
  ["no day of the calendar", "date", "2025-02-30", "2025-02-30"],
  ["an unreadable moment", "datetime", new Date("?"), null],
  ["a number in a column of text", "text", 12, 12],
  [
    "a name that looks like a formula",
    "text",
    '=1+1 & <Cía> "Ñandú" 🥖',
    '=1+1 & <Cía> "Ñandú" 🥖',
  ],
  ["control characters", "text", "a\u0000b\nc ", "ab\nc "],
  ["a text too long for a cell", "text", `${"x".repeat(32_766)}🥖…`, "x".repeat(32_766)],
];
// Each case gets a sheet of its own, named after it. Without a title the header is row 0, so the
// value stands in `rows[1]`. The name is compared along with it so that a failure tells which case
// it was.
test("cells hold what a person expects to read", async () => {
  const { sheets } = await read({
    sheets: cells.map(([name, kind, value]) => ({
      name,
      columns: [
        { key: "value", header: "Valor", kind },
        { key: "other", header: "Otro", kind: "text" },
      ],
      rows: [{ value, other: "." }],
    })),
  });
  expect(sheets.map(({ rows }, index) => [cells[index]?.[0], rows[1]?.[0]])).toEqual(
    cells.map(([name, , , expected]) => [name, expected]),
  );
});

// "[]" has nothing left once the refused characters are gone, and "history" is reserved. The last
// name is cut at 31 characters, right after its apostrophe, and then loses the apostrophe and the
// space before it.
test("sheets get names that no program refuses, and tables of their own", async () => {
  const columns = [{ key: "a", header: "A", kind: "text" }] as const;
  const names = ["Ventas", "ventas", "[]", "history", "a/b", `${"Caja ".repeat(6)}' x`];
  const { title, sheets } = await read({
    sheets: names.map((name, index) => ({
      name,
      columns,
      rows: index % 2 === 0 ? [{ a: name }] : [],
      hidden: index === 2,
    })),
  });
  // No title is given for the workbook or its first sheet, so the sheet's name serves.
  expect(title).toBe("Ventas");
  expect(sheets.map(({ name }) => name)).toEqual([
    "Ventas",
    "ventas (2)",
    "Hoja",
    "history (2)",
    "a b",
    "Caja Caja Caja Caja Caja Caja",
  ]);
  // Only the sheets with rows have a table, so the numbers of tables and sheets drift apart: the
  // third sheet holds the second table.
  expect(sheets.map(({ tables }) => tables.length)).toEqual([1, 0, 1, 0, 1, 0]);
  expect(sheets.map(({ isHidden }) => isHidden).indexOf(true)).toBe(2);
});

test("a column offers the values of a list", async () => {
  const columns = [{ key: "a", header: "A", kind: "text", dropdown: "Listas!$A$2:$A$3" }] as const;
  const sheet = await readSheet({ columns, rows: [{}, {}] });
  expect(sheet?.lists).toEqual([["A2:A3", "Listas!$A$2:$A$3"]]);
});

const categories = Array.from({ length: 10 }, (_, index) => `Categoría ${index}`);
const bars: ChartSpec = {
  kind: "bar",
  title: "Barras",
  categoryHeader: "Categoría",
  categories,
  series: [{ name: "Total", values: categories.map((_, index) => index + 0.1) }],
};
/**
 * Bears the name that the chart sheet wants, which forces that one to become "GRAFICOS (2)".
 */
const dataSheet = {
  name: "GRAFICOS",
  columns: [{ key: "a", header: "A", kind: "text" }],
  rows: [],
};

test("each chart draws the numbers beside it, and a pie gathers what is small", async () => {
  const second = { name: "Otro", values: categories.map(() => 1) };
  const { sheets } = await read({
    sheets: [dataSheet as SheetSpec],
    charts: [
      bars,
      { ...bars, kind: "line", title: "Líneas", series: [...bars.series, second] },
      {
        ...bars,
        kind: "pie",
        title: "Pastel",
        categories: [],
        series: [{ name: "a", values: [] }],
      },
      { ...bars, kind: "doughnut", title: "Anillo" },
    ],
  });
  const charts = sheets[1];
  expect(charts?.name).toBe("GRAFICOS (2)");
  // Four charts go in and three are drawn, because the pie has no categories. A legend appears
  // with several series or with slices, not with a single series of bars.
  expect(charts?.charts.map(({ kind, legend }) => [kind, legend])).toEqual([
    ["BarChart", null],
    ["LineChart", "b"],
    ["DoughnutChart", "r"],
  ]);
  // Header, categories and values of the second series. The quotes are needed because the sheet's
  // name has a space and parentheses.
  expect(charts?.charts[1]?.series[1]).toEqual([
    "'GRAFICOS (2)'!$C$22",
    "'GRAFICOS (2)'!$A$23:$A$32",
    "'GRAFICOS (2)'!$C$23:$C$32",
  ]);
  expect(charts?.rows[42]?.[0]).toBe("Sin movimientos");
  // Ten categories become nine slices, the largest first: eight keep their own, from 9.1 down to
  // 2.1, and the rest are added up.
  const slices = charts?.rows.slice(62, 71).map(([category, value]) => [category, value]);
  expect(slices?.[0]).toEqual(["Categoría 9", 9.1]);
  expect(slices?.at(-1)).toEqual(["Otros", 1.2]); // 0.1 and 1.1
});

const column = { key: "a", header: "A", kind: "money" } as const;
const formula = { key: "b", header: "B", kind: "formula" } as const;

// Each message with the part of a sound workbook that is replaced to provoke it.
test.each<[string, Partial<WorkbookSpec> & { columns?: readonly ColumnSpec[] }]>([
  ["El libro de Excel no tiene hojas", { sheets: [] }],
  ['La hoja "Hoja" no tiene columnas', { columns: [] }],
  ['La hoja "Hoja" repite una clave de columna', { columns: [column, column] }],
  ['La columna "B" es formula pero no tiene formula', { columns: [formula] }],
  ["Formula con una columna que no existe: c", { columns: [{ ...formula, formula: "{c}+1" }] }],
  ['El grafico "Barras" no tiene series', { charts: [{ ...bars, series: [] }] }],
  [
    'El grafico "Barras" tiene mas de 8 series',
    { charts: [{ ...bars, series: Array.from({ length: 9 }, () => bars.series).flat() }] },
  ],
  [
    'La serie "Total" del grafico "Barras" no tiene un valor por categoria',
    { charts: [{ ...bars, categories: ["Una"] }] },
  ],
])("no workbook at all: %s", (message, { columns = [column], ...workbook }) => {
  // The other fields are spread after `sheets`, so the case with an empty list replaces this one.
  const sheets = [{ name: "Hoja", columns, rows: [] }];
  expect(() => buildWorkbookParts({ sheets, ...workbook })).toThrow(message);
});

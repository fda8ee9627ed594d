/*
 * Builds whole workbooks from five payments and compares their sheets, summary rows, progress and
 * chart values. One definition with a summary and two charts serves all the tests; they vary the
 * period, or add the snapshot settings and take the other builder.
 */
import { expect, test } from "vitest";
import { categoryMoneyChart, periodTimelineChart } from "./exportChartRules";
import type { ExportDefinition } from "./exportDefinitionRules";
import { buildPeriodWorkbook, buildSnapshotWorkbook } from "./exportWorkbook";

process.env.TZ = "America/Lima"; // a till in Peru

interface Payment {
  readonly paidAt: string | null;
  readonly method: string;
  readonly cents: number;
}

/**
 * The first payment is in March by UTC but belongs to February in Lima. The last has no date, so
 * no month takes it.
 */
const payments: readonly Payment[] = [
  { paidAt: "2025-03-01T04:30:00.000Z", method: "Yape", cents: 10 }, // 23:30 on 28 February in Lima
  { paidAt: "2025-03-01", method: "Tarjeta", cents: 20 },
  { paidAt: "2025-03-07T15:00:00.000Z", method: "Efectivo", cents: 30 },
  { paidAt: "2025-03-07T16:00:00.000Z", method: "Yape", cents: 10 },
  { paidAt: null, method: "Sin fecha", cents: 1 },
];

const definition: ExportDefinition<Payment> = {
  report: "Pagos",
  filePrefix: "pagos",
  columns: [{ key: "monto", header: "Monto", kind: "money" }],
  dateOf: ({ paidAt }) => paidAt,
  toRows: (records) => records.map(({ cents }) => ({ monto: cents / 100 })),
  summary: {
    columns: [{ key: "mes", header: "Mes", kind: "text" }],
    row: ({ name }, records) => ({ mes: `${name} ${records.length}` }),
  },
  charts: [
    {
      id: "time",
      label: "Por día",
      kinds: ["line"],
      build: (records, kind, context) =>
        periodTimelineChart(
          records,
          kind,
          context,
          { monthTitle: "Por mes", dayTitle: "Por día", seriesName: "Pagado" },
          ({ paidAt }) => paidAt,
          ({ cents }) => cents,
        ),
    },
    {
      id: "method",
      label: "Por medio",
      kinds: ["pie"],
      build: (records, kind) =>
        categoryMoneyChart(
          records,
          kind,
          { title: "Por medio", categoryHeader: "Medio", seriesName: "Pagado" },
          ({ method }) => method,
          ({ cents }) => cents,
        ),
    },
  ],
};

/**
 * The charts are chosen in the opposite order to the definition's, and the results still follow
 * the definition. The moment is 20:00 on 7 March in Lima, when it is already 8 March in UTC.
 */
const options = {
  business: "Panadería",
  storeLabel: "Centro",
  charts: new Map([
    ["method", "pie"],
    ["time", "line"],
  ] as const),
  now: new Date("2025-03-07T20:00:00-05:00"),
};

test("a year has a summary and a sheet for each month that has begun", async () => {
  const progress: number[] = [];
  const { title, sheets, charts } = await buildPeriodWorkbook(definition, payments, {
    ...options,
    period: { kind: "YEAR", year: 2025 },
    onProgress: (part) => progress.push(part),
  });
  expect(title).toBe("Pagos AÑO 2025");
  expect(sheets.map(({ name, title, rows }) => [name, title?.period, rows.length])).toEqual([
    ["RESUMEN", "AÑO 2025", 3],
    ["ENERO", "ENERO 2025", 0],
    ["FEBRERO", "FEBRERO 2025", 1],
    ["MARZO", "MARZO 2025", 3],
  ]);
  expect(sheets[0]?.rows.map(({ mes }) => mes)).toEqual(["ENERO 0", "FEBRERO 1", "MARZO 3"]);
  // The summary, three months and the charts together make five steps, each worth a fifth.
  expect(progress).toEqual([0.2, 0.4, 0.6, 0.8, 1]);
  // Charts of a year draw on all its months: Yape adds 10 cents of February to 10 of March and
  // gets 0.2.
  expect(charts).toMatchObject([
    {
      title: "Por mes",
      categories: ["ENERO", "FEBRERO", "MARZO"],
      series: [{ values: [0, 0.1, 0.6] }],
    },
    { categories: ["Efectivo", "Tarjeta", "Yape"], series: [{ values: [0.3, 0.2, 0.2] }] },
  ]);
});

// After the name come the month counted from 0, the number of days expected and the amount of each
// day. In March, day 1 has 20 cents and day 7 has 30 + 10, which gives 0.4 at the end.
test.each([
  ["the running month ends today", 2, 7, [0.2, 0, 0, 0, 0, 0, 0.4]],
  ["a month of the past is whole", 1, 28, [...Array(27).fill(0), 0.1]],
  ["a month without records has no days", 0, 0, []],
])("day by day: %s", async (_case, month, days, values) => {
  const period = { kind: "MONTH", year: 2025, month } as const;
  const { sheets, charts } = await buildPeriodWorkbook(definition, payments, {
    ...options,
    period,
  });
  expect(sheets).toHaveLength(1);
  expect(charts?.[0]?.categories).toHaveLength(days);
  expect(charts?.[0]?.series[0]?.values).toEqual(values);
});

test("records as they are now are on one sheet, with or without a date", async () => {
  const snapshot = { ...definition, snapshot: { emptyMessage: "Sin pagos" } };
  const { title, sheets } = await buildSnapshotWorkbook(snapshot, payments, options);
  expect(title).toBe("Pagos Al día de hoy");
  expect(sheets).toMatchObject([
    { name: "PAGOS", title: { period: "Al día de hoy" }, emptyMessage: "Sin pagos" },
  ]);
  // All five payments are there, because a snapshot doesn't sort them into months.
  expect(sheets[0]?.rows).toHaveLength(5);
});

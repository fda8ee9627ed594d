/*
 * Checks the card that is worked out from movements and the stock on the shelf: balances reckoned
 * back from today, costs carried forward, the limits of months, and the workbook made from the
 * rows. Most cases turn the rows into short texts of kind, entry, exit, balance, unit cost and
 * value in cents. Those that need a row's time or a whole year call buildKardexRows themselves.
 */
import { expect, test } from "vitest";
import { buildPeriodWorkbook } from "#documents/excelExport/exportWorkbook";
import { kardexExportDefinition } from "./kardexExport";
import { buildKardexRows, type KardexMovement, monthRange } from "./kardexRules";

// Local dates such as new Date(2026, 0, 1) depend on this zone, in which a day begins at 05:00
// UTC.
process.env.TZ = "America/Lima"; // a till in Peru

/**
 * 15:00 UTC is 10:00 in Lima, so the day given is the same in both. Without a cost the key is left
 * out altogether.
 */
const move = (
  day: string,
  kind: KardexMovement["kind"],
  quantity: number,
  unitCost?: number,
): KardexMovement => ({
  at: `2026-${day}T15:00:00.000Z`,
  kind,
  document: `${kind} ${day}`,
  quantity,
  ...(unitCost !== undefined && { unitCost }),
});

const shelf = { currentStock: 20, costPrice: 2.5, unit: "UND" } as const;
/**
 * Listed newest first, so the expected rows also rely on the sorting. From 20 on the shelf, 20 + 4
 * - 10 - 10 leaves 4 before the first movement.
 */
const spring = [
  move("05-10", "SALE", -4),
  move("05-03", "PURCHASE", 10, 3),
  move("04-02", "PURCHASE", 10, 2),
];

function rowsOf(
  month: string,
  movements: readonly KardexMovement[],
  product: Parameters<typeof buildKardexRows>[1] = shelf,
) {
  const range = monthRange(month);
  // An unreadable month gives no rows, just as a month without any would.
  if (!range) return [];
  return buildKardexRows(movements, product, range).map(
    ({ kind, entry, exit, balance, unitCost, valueCents }) =>
      `${kind} +${entry} -${exit} = ${balance} a ${unitCost}: ${valueCents}`,
  );
}

// In the first case 14 at 2 and 10 at 3 make 58 / 24, rounded to 2.42 before it is multiplied,
// hence 5808 and not 5800. In the last one the stock stands at -5 when 25 come in at 3: the
// shortage has no weight, so the cost becomes 3.
test.each<[string, string, KardexMovement[], string[]]>([
  [
    "purchases average with what was there",
    "2026-05",
    spring,
    [
      "OPENING +0 -0 = 14 a 2: 2800",
      "PURCHASE +10 -0 = 24 a 2.42: 5808",
      "SALE +0 -4 = 20 a 2.42: 4840",
    ],
  ],
  ["before every movement", "2026-01", spring, ["OPENING +0 -0 = 4 a 2: 800"]],
  ["after the last one", "2026-08", spring, ["OPENING +0 -0 = 20 a 2.42: 4840"]],
  ["nothing ever moved", "2026-05", [], ["OPENING +0 -0 = 20 a 2.5: 5000"]],
  ["no month", "mayo", spring, []],
  ["no month of the calendar", "2026-13", spring, []],
  [
    "what comes in without a cost leaves the average",
    "2026-05",
    [move("05-01", "PURCHASE", 10, 2), move("05-02", "COUNT", 3), move("05-03", "SALE_CANCEL", 1)],
    [
      "OPENING +0 -0 = 6 a 2: 1200",
      "PURCHASE +10 -0 = 16 a 2: 3200",
      "COUNT +3 -0 = 19 a 2: 3800",
      "SALE_CANCEL +1 -0 = 20 a 2: 4000",
    ],
  ],
  [
    "what was owed to the shelf weighs nothing",
    "2026-05",
    [
      move("05-01", "PRODUCTION", 1, 9),
      move("05-02", "SALE", -6),
      move("05-03", "PURCHASE", 25, 3),
    ],
    [
      "OPENING +0 -0 = 0 a 9: 0",
      "PRODUCTION +1 -0 = 1 a 9: 900",
      "SALE +0 -6 = -5 a 9: -4500",
      "PURCHASE +25 -0 = 20 a 3: 6000",
    ],
  ],
])("a month's card: %s", (_case, month, movements, expected) => {
  expect(rowsOf(month, movements)).toEqual(expected);
});

test.each<[string, Partial<KardexMovement>, string]>([
  ["a purchase is averaged", {}, "= 8 a 24: 19200"],
  ["a batch sets the cost", { setsCost: true }, "= 8 a 30: 24000"],
])("what comes in later leaves a closed month as it was: %s", (_case, how, afterwards) => {
  // openingCost goes before the 30 of the first purchase and the costPrice of 99, neither of which
  // may show up in April. Averaged, 4.8 at 20 and 3.2 at 30 make 192 / 8 = 24.
  const cake = { currentStock: 8, costPrice: 99, openingCost: 20, unit: "UND" } as const;
  const movements = [move("04-20", "SALE", -1), { ...move("05-02", "PURCHASE", 3.2, 30), ...how }];
  const before = ["OPENING +0 -0 = 5.8 a 20: 11600", "SALE +0 -1 = 4.8 a 20: 9600"];
  // The same April is asked for twice, once as it stood before the purchase, with 4.8 on the
  // shelf, and once with the purchase known and 8 there.
  expect(rowsOf("2026-04", movements.slice(0, 1), { ...cake, currentStock: 4.8 })).toEqual(before);
  expect(rowsOf("2026-04", movements, cake)).toEqual(before);
  expect(rowsOf("2026-05", movements, cake)[1]).toBe(`PURCHASE +3.2 -0 ${afterwards}`);
});

test("a corrected cost is a line of its own, and no cost of the months before it", () => {
  const movements = [
    move("04-20", "SALE", -1),
    { ...move("05-02", "COST", 0, 3), setsCost: true as const },
    move("05-03", "PURCHASE", 2, 2.5),
  ];
  // The opening cost is that of the first goods to come in, 2.5, since the COST line has no
  // quantity. From 3 on, the purchase averages to (4 * 3 + 2 * 2.5) / 6 = 2.83.
  expect(rowsOf("2026-05", movements, { currentStock: 6, costPrice: 3 })).toEqual([
    "OPENING +0 -0 = 4 a 2.5: 1000",
    "COST +0 -0 = 4 a 3: 1200",
    "PURCHASE +2 -0 = 6 a 2.83: 1698",
  ]);
});

test("a product that was imported on the 25th has its opening stock from then on", () => {
  const imported = { ...shelf, createdAt: "2026-04-25T15:00:00.000Z" };
  const movements = [move("05-10", "SALE", -4)];
  const range = monthRange("2026-04");
  const [opening, ...others] = range ? buildKardexRows(movements, imported, range) : [];
  expect([opening, others]).toMatchObject([{ at: imported.createdAt, balance: 24 }, []]);
  // March ended before the product was created, so it has no opening either. A movement older than
  // the record moves that limit back to its own time, which gives March an opening and the sale.
  expect(rowsOf("2026-03", movements, imported)).toEqual([]);
  expect(rowsOf("2026-05", movements, imported)[0]).toBe("OPENING +0 -0 = 24 a 2.5: 6000");
  // What moved before is known from another device: the record came later.
  expect(rowsOf("2026-03", [move("03-02", "SALE", -1)], imported)).toHaveLength(2);
});

test("the month begins at midnight in the shop, and its opening comes before what happened then", () => {
  const at = (time: string) => ({ ...move("05-01", "SALE", -1), at: time });
  const midnight = "2026-05-01T05:00:00.000Z";
  // Three sales put 23 before the first of them. That one falls in the last millisecond of April,
  // so May opens with 22; the one at midnight is May's, and the one at the start of June is out,
  // as the end of a range doesn't belong to it.
  const movements = [at("2026-05-01T04:59:59.999Z"), at(midnight), at("2026-06-01T05:00:00.000Z")];
  expect(rowsOf("2026-05", movements)).toEqual([
    "OPENING +0 -0 = 22 a 2.5: 5500",
    "SALE +0 -1 = 21 a 2.5: 5250",
  ]);
});

test("a gram that costs less than a centimo isn't free", () => {
  // The cost keeps its 0.004, and only the total is rounded to cents: 500 * 0.004 = 2 soles, or
  // 200.
  const pepper = { currentStock: 500, costPrice: 0, unit: "GR" } as const;
  expect(rowsOf("2026-05", [move("05-02", "PURCHASE", 500, 0.004)], pepper)).toEqual([
    "OPENING +0 -0 = 0 a 0.004: 0",
    "PURCHASE +500 -0 = 500 a 0.004: 200",
  ]);
});

test("a year of weighed quantities ends with the shelf, in the workbook too", async () => {
  const movements = Array.from({ length: 300 }, (_, index) => [
    move(`0${1 + (index % 9)}-11`, "PURCHASE", 0.3335, 17),
    move(`0${1 + (index % 9)}-12`, "SALE", -0.1),
  ]).flat();
  // In ten-thousandths each pair adds 3335 - 1000 = 2335, and 300 pairs add 700500, so the card
  // starts at -63.6995 and must end at exactly 6.3505. Adding the fractions themselves could
  // drift.
  const product = { currentStock: 6.3505, costPrice: 17, unit: "KG" } as const;
  const from = new Date(2026, 0, 1);
  const rows = buildKardexRows(movements, product, { from, to: new Date(2027, 0, 1) });
  expect(rows.filter(({ kind }) => kind === "OPENING")).toHaveLength(12);

  // Months count from 0 here, so now is 30 September. The rows hold twelve openings, but nine
  // sheets are expected, each beginning with its own.
  const { sheets } = await buildPeriodWorkbook(kardexExportDefinition("Queso"), rows, {
    business: "Panadería",
    storeLabel: "Centro",
    charts: new Map(),
    now: new Date(2026, 8, 30),
    period: { kind: "YEAR", year: 2026 },
  });
  expect(sheets.map(({ rows: [first] }) => first?.movimiento)).toEqual(
    Array(9).fill("Saldo inicial"),
  );
  expect(sheets.at(-1)?.rows.at(-1)).toMatchObject({ movimiento: "Venta", saldo: 6.3505 });
});

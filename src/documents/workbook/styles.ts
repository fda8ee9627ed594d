/*
 * Builds the styles part of a workbook and gives the numbers by which cells refer to it. Nearly
 * everything here goes by position: a cell format names its font, fill and border by their places
 * in the lists, a cell names its format by its place in `cellFormats`, and the table style names
 * its two looks by their places in `dxfs`. `stylesXml` writes the lists and `styleOf` looks up a
 * place in the same object, so the two agree. Moving an entry within a list changes what the
 * numbers elsewhere point at.
 */
import { element, namespaces, xmlDeclaration } from "./xml";

/**
 * The part after the semicolon is for negative amounts, so -5 reads "-S/ 5.00", with the sign
 * before the currency.
 */
export const moneyFormat = '"S/ "#,##0.00;-"S/ "#,##0.00';

/** Screws and grams cost less than a centimo. */
const costFormat = '"S/ "#,##0.00##';

const ink = "FF1E293B";
const white = "FFFFFFFF";
const headerFill = "FF4F46E5";

// Formats above 163 are our own, the others belong to every spreadsheet program.
const numberFormats = {
  money: 164,
  date: 165,
  datetime: 166,
  integer: 3,
  percent: 10,
  text: 49,
  cost: 167,
};
/**
 * A number of our own needs its pattern here, or cells would refer to a format that the file
 * doesn't define.
 */
const ownFormats = [
  [numberFormats.money, moneyFormat],
  [numberFormats.date, "dd/mm/yyyy"],
  [numberFormats.datetime, "dd/mm/yyyy hh:mm"],
  [numberFormats.cost, costFormat],
] as const;

/**
 * Counted from 0. A cell format that names no font gets the first one.
 */
const fonts = [
  { size: 11, color: ink },
  { size: 14, color: ink, isBold: true },
  { size: 12, color: ink, isBold: true },
  { size: 10, color: "FF64748B" },
  { size: 11, color: white, isBold: true },
  { size: 11, color: ink, isBold: true },
];

interface CellFormat {
  readonly number?: number;
  /** Places in the lists of fonts, fills and borders. */
  readonly font?: number;
  /**
   * Places 0 and 1 are taken by the two fills that the file format reserves, so the header's own
   * fill is 2.
   */
  readonly fill?: number;
  readonly border?: number;
  readonly wraps?: true;
}

/**
 * The bold font at place 5, and the border at place 1, which is the one with a line on top.
 */
const total = { font: 5, border: 1 };

/** Cells name their format by its place in this list. */
const cellFormats = {
  default: {},
  title: { font: 1 },
  heading: { font: 2 },
  meta: { font: 3 },
  header: { font: 4, fill: 2, wraps: true },
  text: {},
  money: { number: numberFormats.money },
  cost: { number: numberFormats.cost },
  integer: { number: numberFormats.integer },
  quantity: {},
  date: { number: numberFormats.date },
  datetime: { number: numberFormats.datetime },
  percent: { number: numberFormats.percent },
  totalLabel: total,
  totalMoney: { ...total, number: numberFormats.money },
  totalInteger: { ...total, number: numberFormats.integer },
  totalQuantity: total,
  totalPercent: { ...total, number: numberFormats.percent },
  textInput: { number: numberFormats.text },
} satisfies Record<string, CellFormat>;

export type StyleName = keyof typeof cellFormats;

/**
 * Keys come in the order in which they are written above, and so do the values that `stylesXml`
 * lists: `totalMoney` is 14 in both.
 */
const places = new Map(Object.keys(cellFormats).map((name, place) => [name, place]));

export const styleOf = (name: StyleName): number => places.get(name) ?? 0;

export function stylesXml(): string {
  return (
    xmlDeclaration +
    element(
      "styleSheet",
      { xmlns: namespaces.spreadsheet },
      list(
        "numFmts",
        ownFormats.map(([numFmtId, formatCode]) => element("numFmt", { numFmtId, formatCode })),
      ),
      list("fonts", fonts.map(fontXml)),
      list("fills", [
        element("fill", {}, element("patternFill", { patternType: "none" })),
        element("fill", {}, element("patternFill", { patternType: "gray125" })),
        solidFill(headerFill, element("bgColor", { indexed: 64 })),
      ]),
      list("borders", [borderXml(), borderXml("FF94A3B8")]),
      list("cellStyleXfs", [element("xf", { numFmtId: 0, fontId: 0, fillId: 0, borderId: 0 })]),
      list("cellXfs", Object.values(cellFormats).map(cellFormatXml)),
      list("cellStyles", [element("cellStyle", { name: "Normal", xfId: 0, builtinId: 0 })]),
      list("dxfs", [
        element(
          "dxf",
          {},
          element("font", {}, element("b", {}), element("color", { rgb: white })),
          solidFill(headerFill, element("bgColor", { rgb: headerFill })),
        ),
        element("dxf", {}, solidFill("FFF1F5F9", element("bgColor", { rgb: "FFF1F5F9" }))),
      ]),
      tableStylesXml(),
    )
  );
}

/**
 * The count is taken from the items, so it can't differ from what is written.
 */
const list = (name: string, items: readonly string[]): string =>
  element(name, { count: items.length }, ...items);

const fontXml = ({ size, color, isBold }: (typeof fonts)[number]): string =>
  element(
    "font",
    {},
    isBold ? element("b", {}) : "",
    element("sz", { val: size }),
    element("color", { rgb: color }),
    element("name", { val: "Calibri" }),
    element("family", { val: 2 }),
  );

/**
 * A cell's solid fill shows its foreground, but a table's `dxf` shows the background. That is why
 * the table looks pass their colour twice.
 */
const solidFill = (rgb: string, background: string): string =>
  element(
    "fill",
    {},
    element("patternFill", { patternType: "solid" }, element("fgColor", { rgb }), background),
  );

function borderXml(topColor?: string): string {
  const top = topColor
    ? element("top", { style: "thin" }, element("color", { rgb: topColor }))
    : element("top", {});
  const [left, right, bottom, diagonal] = ["left", "right", "bottom", "diagonal"].map((side) =>
    element(side, {}),
  );
  // The schema fixes this order of the sides, with the top after the right.
  return `<border>${left}${right}${top}${bottom}${diagonal}</border>`;
}

/**
 * What a format doesn't name falls to place 0. Its `apply` mark is then undefined and `element`
 * leaves it out: `money` is written with numFmtId 164 and applyNumberFormat 1, but without
 * applyFont.
 */
function cellFormatXml({ number, font, fill, border, wraps }: CellFormat): string {
  const attributes = {
    numFmtId: number ?? 0,
    fontId: font ?? 0,
    fillId: fill ?? 0,
    borderId: border ?? 0,
    xfId: 0,
    applyNumberFormat: number && 1,
    applyFont: font && 1,
    applyFill: fill && 1,
    applyBorder: border && 1,
    applyAlignment: wraps && 1,
  };
  return wraps
    ? element("xf", attributes, element("alignment", { vertical: "center", wrapText: 1 }))
    : element("xf", attributes);
}

/** The look of every table, under the name that the tables give. */
export const tableStyleName = "Zelto";

/**
 * The two `dxfId` are places in the `dxfs` list of `stylesXml`: 0 is white bold text on the
 * header's colour, 1 the pale stripe.
 */
const tableStylesXml = (): string =>
  element(
    "tableStyles",
    {
      count: 1,
      defaultTableStyle: "TableStyleMedium2",
      defaultPivotStyle: "PivotStyleLight16",
    },
    element(
      "tableStyle",
      { name: tableStyleName, pivot: 0, count: 2 },
      element("tableStyleElement", { type: "headerRow", dxfId: 0 }),
      element("tableStyleElement", { type: "firstRowStripe", dxfId: 1 }),
    ),
  );

import { element } from "./xml";

// Colours, lines and letters of every chart.

const palette = [
  "4F46E5",
  "38BDF8",
  "6B21A8",
  "818CF8",
  "0369A1",
  "C084FC",
  "4338CA",
  "0EA5E9",
] as const;
export const colors = {
  others: "A8A29E",
  ink: "334155",
  muted: "64748B",
  grid: "E2E8F0",
  axis: "CBD5E1",
  surface: "FFFFFF",
};

export const paletteColor = (index: number): string =>
  palette[index % palette.length] ?? palette[0];

// In English Metric Units, 12,700 to a point
export const thin = 9525;
export const thick = 19_050;

export const shape = (inside: string, edge: string): string => element("c:spPr", {}, inside, edge);

export const noFill = element("a:noFill", {});
export const noLine = element("a:ln", {}, noFill);

export const fill = (color: string): string =>
  element("a:solidFill", {}, element("a:srgbClr", { val: color }));

export const line = (width: number, color: string): string =>
  element("a:ln", { w: width, cap: "rnd" }, fill(color), element("a:round", {}));

/** Sizes are hundredths of a point. */
export const textLook = (size: number, color: string): string =>
  element(
    "c:txPr",
    {},
    element("a:bodyPr", {}),
    element("a:lstStyle", {}),
    element(
      "a:p",
      {},
      element("a:pPr", {}, letters("a:defRPr", { sz: size, b: 0 }, color)),
      element("a:endParaRPr", { lang: "es-PE" }),
    ),
  );

export const letters = (
  name: string,
  attributes: Readonly<Record<string, string | number>>,
  color: string,
): string => element(name, attributes, fill(color), element("a:latin", { typeface: "Calibri" }));

// Text in the two typefaces that every PDF reader brings along, Helvetica and Helvetica-Bold.

/** Widths of the characters from the blank to "~", in thousandths of the font's size. */
const regularWidths = [
  278, 278, 355, 556, 556, 889, 667, 191, 333, 333, 389, 584, 278, 333, 278, 278, 556, 556, 556,
  556, 556, 556, 556, 556, 556, 556, 278, 278, 584, 584, 584, 556, 1015, 667, 667, 722, 722, 667,
  611, 778, 722, 278, 500, 667, 556, 833, 722, 778, 667, 778, 722, 667, 611, 722, 667, 944, 667,
  667, 611, 278, 278, 278, 469, 556, 333, 556, 556, 500, 556, 556, 278, 556, 556, 222, 222, 500,
  222, 833, 556, 556, 556, 556, 333, 500, 278, 556, 500, 722, 500, 500, 500, 334, 260, 334, 584,
];
const boldWidths = [
  278, 333, 474, 556, 556, 889, 722, 238, 333, 333, 389, 584, 278, 333, 278, 278, 556, 556, 556,
  556, 556, 556, 556, 556, 556, 556, 333, 333, 584, 584, 584, 611, 975, 722, 722, 722, 722, 667,
  611, 778, 722, 278, 556, 722, 611, 833, 722, 778, 667, 778, 722, 667, 611, 722, 667, 944, 667,
  667, 611, 333, 278, 333, 584, 556, 333, 556, 611, 556, 611, 556, 333, 611, 611, 278, 278, 556,
  278, 889, 611, 611, 611, 611, 389, 556, 333, 611, 556, 778, 556, 556, 500, 389, 280, 389, 584,
];
const otherWidths: Readonly<Record<string, number>> = {
  "¿": 611,
  "¡": 333,
  "°": 400,
  º: 365,
  ª: 370,
  "—": 1000,
};
const usualWidth = 556;

/** How wide a text is in points. */
export function pdfTextWidth(text: string, size: number, bold = false): number {
  const widths = bold ? boldWidths : regularWidths;
  let width = 0;
  for (const character of text.normalize("NFC")) {
    // An accent makes no letter wider.
    const base = character.normalize("NFD").charCodeAt(0) - 32;
    width += otherWidths[character] ?? widths[base] ?? usualWidth;
  }
  return (width * size) / 1000;
}

/** The text, or as much of its beginning as fits, and "...". */
export function ellipsizePdfText(
  text: string,
  maxWidth: number,
  size: number,
  bold = false,
): string {
  if (pdfTextWidth(text, size, bold) <= maxWidth) return text;
  const kept = Array.from(text);
  while (kept.length > 0 && pdfTextWidth(`${kept.join("")}...`, size, bold) > maxWidth) kept.pop();
  return `${kept.join("").trimEnd()}...`;
}

/** At least one line. What doesn't fit on the last of `maxLines` is cut off with "...". */
export function wrapPdfText(
  text: string,
  maxWidth: number,
  size: number,
  bold = false,
  maxLines = Number.POSITIVE_INFINITY,
): string[] {
  const fits = (part: string) => pdfTextWidth(part, size, bold) <= maxWidth;
  const shorten = (part: string) => ellipsizePdfText(part, maxWidth, size, bold);
  const lines: string[] = [];
  let line = "";
  for (const word of text.trim().split(/\s+/)) {
    const longer = line ? `${line} ${word}` : word;
    if (fits(longer)) {
      line = longer;
      continue;
    }
    if (line) lines.push(line);
    line = fits(word) ? word : "";
    if (!line) lines.push(shorten(word));
  }
  if (line || lines.length === 0) lines.push(line);
  if (lines.length <= maxLines) return lines;

  const rest = lines.slice(maxLines - 1, maxLines + 1).join(" ");
  return [...lines.slice(0, maxLines - 1), shorten(rest)];
}

const codesAboveLatin: Readonly<Record<string, number>> = {
  "€": 128,
  "‘": 145,
  "’": 146,
  "“": 147,
  "”": 148,
  "•": 149,
  "–": 150,
  "—": 151,
};

/** The text as a PDF writes it between parentheses, one character for each byte. */
export const pdfString = (text: string): string =>
  Array.from(text.normalize("NFC").replace(/[\n\r\t]+/g, " "), pdfCharacter).join("");

function pdfCharacter(character: string): string {
  if (/^[()\\]$/.test(character)) return `\\${character}`;
  if (/^[ -~\u00a0-\u00ff]$/.test(character)) return character;
  return String.fromCharCode(codesAboveLatin[character] ?? 63);
}

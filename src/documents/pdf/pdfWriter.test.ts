/*
 * Writes small PDFs and reads them back through the helpers of pdfTools, which have to be ready
 * before the first test. Wrapping and shortening are compared directly, without a PDF.
 */
import { readFileSync } from "node:fs";
import { beforeAll, expect, test } from "vitest";
import {
  checkPdf,
  ensurePdfTools,
  pdfPicture,
  pdfText,
  wordEdges,
} from "../../../testing/receipts/pdfTools";
import { ellipsizePdfText, pdfTextWidth, wrapPdfText } from "./pdfTextRules";
import { PdfDocument } from "./pdfWriter";

beforeAll(ensurePdfTools);

test("a strict reader finds the texts of every page", () => {
  const document = new PdfDocument(300, 200, "Señor (1)");
  // Parentheses and the backslash need escaping, the line break becomes a blank, and the check
  // mark, which has no code in the encoding, becomes a question mark.
  document.addPage().text(10, 20, "Total (S/) \\ Ñandú “año” – €\n✓ fin");
  document.addPage().text(10, 20, "Página 2");
  const pdf = document.toBytes();
  expect(checkPdf(pdf)).toBe("");
  expect(pdfText(pdf).split("\f")).toEqual([
    expect.stringContaining("Total (S/) \\ Ñandú “año” – € ? fin"),
    expect.stringContaining("Página 2"),
    "",
  ]);
  // A document without pages must still come out as a valid file.
  expect(checkPdf(new PdfDocument().toBytes())).toBe("");
});

test("pictures, areas and lines stand where they were put", () => {
  const jpeg = readFileSync(new URL("../../../testing/receipts/red.jpg", import.meta.url));
  const document = new PdfDocument(40, 20);
  const picture = document.addJpeg({ jpeg, width: 16, height: 16 });
  const page = document.addPage();
  page.image(picture, 0, 0, 10, 10);
  page.rect(20, 10, 10, 5, [0, 0, 0]);
  page.line(35, 0, 35, 20, 2, [0, 0, 0]);
  document.addPage().image(picture, 30, 10, 10, 10);

  const pdf = document.toBytes();
  expect(checkPdf(pdf)).toBe("");
  // At 72 pixels to the inch a pixel is a point, so the places looked up below are those used for
  // drawing.
  const { width, pixels } = pdfPicture(pdf, 72);
  const isDark = (x: number, y: number) => Number(pixels[y * width + x]) < 128;
  const found = [isDark(5, 5), isDark(5, 15), isDark(25, 12), isDark(25, 17), isDark(35, 19)];
  expect(found).toEqual([true, false, true, false, true]);
});

test("texts end at their right edge, or lie around their centre", () => {
  const document = new PdfDocument(200, 50);
  const page = document.addPage();
  page.textRight(190, 20, "Mañana", { bold: true });
  page.textCenter(100, 40, "Ñandú", { size: 13 });
  const [name, bird] = wordEdges(document.toBytes());
  expect(name?.right).toBeCloseTo(190, 1);
  expect((Number(bird?.left) + Number(bird?.right)) / 2).toBeCloseTo(100, 1);
});

test.each([false, true])("measures like a reader that has the typefaces (bold: %s)", (bold) => {
  const letters = Array.from({ length: 94 }, (_, index) => String.fromCharCode(33 + index));
  // Ten of each letter make an error in its width ten times as large, and so easier to notice.
  const words = [...letters, "¿", "¡", "ñ", "É", "º"].map((letter) => letter.repeat(10));
  const document = new PdfDocument(200, 20 * words.length + 20);
  const page = document.addPage();
  words.forEach((word, index) => void page.text(5, 20 * (index + 1), word, { size: 10, bold }));

  const measured = wordEdges(document.toBytes()).map(({ left, right }) => right - left);
  expect(measured).toHaveLength(words.length);
  words.forEach((word, index) => {
    expect([word, measured[index]]).toEqual([
      word,
      expect.closeTo(pdfTextWidth(word, 10, bold), 1),
    ]);
  });
});

// Three W and the dots take 28.32 + 8.34 = 36.66 points; a fourth W would go beyond 40.
test.each<[string, string, number, string[]]>([
  ["nothing", " ", 9, [""]],
  ["room for two words", " uno dos\ttres ", 9, ["uno dos", "tres"]],
  ["one line allowed", "uno dos tres", 1, ["uno do..."]],
  ["a word too long for any line", "a WWWWWWWWWW i", 9, ["a", "WWW...", "i"]],
])("wraps at 40 points: %s", (_case, text, maxLines, lines) => {
  expect(wrapPdfText(text, 40, 10, false, maxLines)).toEqual(lines);
});

test("cuts a text that is too long, never inside a character", () => {
  // With one loaf and the dots the text takes 34.47 points, with two 40.03, just too many.
  expect(ellipsizePdfText("Pan 🍞🍞🍞🍞🍞", 40, 10)).toBe("Pan 🍞...");
  // The dots stay even where they are wider than the room.
  expect(ellipsizePdfText("Pan francés", 5, 10)).toBe("...");
});

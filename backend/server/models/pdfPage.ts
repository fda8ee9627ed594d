import { openApart } from "../openApart";

/** A JPEG in base64, or why the file gives none. */
type DrawnPage = { readonly jpeg: string } | { readonly problem: "FILE" | "PAGES" };

let last: Promise<unknown> = Promise.resolve();

/** Draws the only page of a PDF: models take pictures. One at a time: every till waits for the same processors. */
export function drawPdfPage(pdf: Buffer): Promise<DrawnPage> {
  const input = { file: pdf.toString("base64") };
  const drawn = last.then(() => openApart("backend/server/models/drawPdfPage.mjs", input));
  last = drawn;
  return drawn.then((page) => (page as DrawnPage | null) ?? { problem: "FILE" });
}

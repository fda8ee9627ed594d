// Draws the only page of a PDF as a JPEG: a process of its own, because such a file says itself how long that takes. Gets
// the file as JSON, and answers the picture, or what is wrong.
import { readFileSync } from "node:fs";
import { PDFiumLibrary } from "@hyzyla/pdfium";
import jpeg from "jpeg-js";

const longestSide = 1600;
const quality = 80;

const { file } = JSON.parse(readFileSync(0, "utf8"));
process.stdout.write(JSON.stringify(await draw()));

async function draw() {
  const library = await PDFiumLibrary.init();
  let document;
  try {
    document = await library.loadDocument(Buffer.from(file, "base64"));
  } catch {
    return { problem: "FILE" };
  }
  if (document.getPageCount() !== 1) return { problem: "PAGES" };
  const page = document.getPage(0);
  const { originalWidth, originalHeight } = page.getOriginalSize();
  const { data } = await page.render({
    scale: longestSide / Math.max(originalWidth, originalHeight),
    render: async (bitmap) => jpeg.encode(bitmap, quality).data,
  });
  return { jpeg: Buffer.from(data).toString("base64") };
}

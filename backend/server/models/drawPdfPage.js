// A worker of its own, in plain JavaScript: neither the built server nor the tests can start one in TypeScript. It gets
// a stranger's PDF and answers its page as a JPEG, or why there is none.
import { parentPort, workerData } from "node:worker_threads";
import { PDFiumLibrary } from "@hyzyla/pdfium";
import jpeg from "jpeg-js";

const { pdf, longestSide } = workerData;
parentPort.postMessage(await drawPage().catch(() => ({ problem: "BAD_FILE" })));

async function drawPage() {
  const library = await PDFiumLibrary.init();
  const document = await library.loadDocument(pdf);
  if (document.getPageCount() !== 1) return { problem: "PDF_PAGES" };
  const page = document.getPage(0);
  const { originalWidth, originalHeight } = page.getOriginalSize();
  const scale = longestSide / Math.max(originalWidth, originalHeight);
  const { data, width, height } = await page.render({
    width: Math.max(1, Math.round(originalWidth * scale)),
    height: Math.max(1, Math.round(originalHeight * scale)),
    render: "bitmap",
  });
  return { picture: jpeg.encode({ data, width, height }, 85).data };
}

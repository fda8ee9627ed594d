import type { Page } from "@playwright/test";
import { wordEdges } from "./pdfTools";

const millimetresPerInch = 25.4;

/** What the browser's print dialog puts on a roll, with the margins it proposes: `page.pdf()` leaves them out. */
export async function printOnRoll(page: Page, paper: "58mm" | "80mm"): Promise<Buffer> {
  const browser = await page.context().newCDPSession(page);
  const { data } = await browser.send("Page.printToPDF", {
    paperWidth: Number.parseInt(paper, 10) / millimetresPerInch,
    paperHeight: 297 / millimetresPerInch,
  });
  return Buffer.from(data, "base64");
}

/** Between which millimetres of the paper its text stands. Shrunk text doesn't fill what it could. */
export function textEdges(pdf: Uint8Array): number[] {
  const words = wordEdges(pdf);
  const left = Math.min(...words.map((word) => word.left));
  const right = Math.max(...words.map((word) => word.right));
  return [left, right].map((points) => Math.round((points / 72) * millimetresPerInch));
}

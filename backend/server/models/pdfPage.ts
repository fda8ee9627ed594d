import { join } from "node:path";
import { Worker } from "node:worker_threads";
import type { ScanFailureCode } from "#purchasing/scan/reading/scanFailureRules";
import { projectFolder } from "../projectFolder";

/** A JPEG, or why the file gives none. */
type DrawnPage =
  | { readonly picture: Uint8Array }
  | { readonly problem: Extract<ScanFailureCode, "BAD_FILE" | "PDF_PAGES"> };

const workerFile = join(projectFolder, "backend/server/models/drawPdfPage.js");
const longestSide = 1600;

let last: Promise<unknown> = Promise.resolve();

/**
 * Draws the only page of a PDF: models take pictures. The file is a stranger's, and this process carries the sync of
 * every till: a thread of its own draws it, one at a time, and is ended when that takes too long.
 */
export function drawPdfPage(pdf: Uint8Array, patienceMs = 10_000): Promise<DrawnPage> {
  const drawn = last.then(() => drawInThread(pdf, patienceMs));
  last = drawn;
  return drawn;
}

async function drawInThread(pdf: Uint8Array, patienceMs: number): Promise<DrawnPage> {
  const worker = new Worker(workerFile, { workerData: { pdf, longestSide }, stderr: true });
  const answer = new Promise<DrawnPage>((resolve) => {
    const giveUp = () => resolve({ problem: "BAD_FILE" });
    worker.once("message", resolve);
    worker.once("error", giveUp);
    worker.once("exit", giveUp);
    setTimeout(giveUp, patienceMs).unref();
  });
  try {
    return await answer;
  } finally {
    await worker.terminate();
  }
}

import { spawnSync } from "node:child_process";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { installDebianPackages } from "../debianPackages";

// Other people's programs read our PDFs: what they see is what a customer sees.

/** Takes a while on a machine that hasn't got them yet: call it before the tests, with time to spare. */
export function ensurePdfTools(): void {
  if (hasTools() || installDebianPackages("qpdf", "poppler-utils")) return;
  throw new Error("Install qpdf and poppler-utils: the tests read PDFs with them.");
}

const hasTools = () =>
  ["qpdf", "pdftotext"].every((program) => !spawnSync(program, ["--version"]).error);

/** What a strict reader has to say: nothing, when the file is sound. */
export const checkPdf = (pdf: Uint8Array): string => {
  const { status, output } = run(pdf, "qpdf", ["--check"]);
  return status === 0 ? "" : output;
};

/** The text as it stands on the page. */
export const pdfText = (pdf: Uint8Array): string => run(pdf, "pdftotext", ["-layout"], "-").output;

export const pdfInfo = (pdf: Uint8Array): string => run(pdf, "pdfinfo").output;

/** From where to where each word reaches, in points, by the reader's own copy of the typefaces. */
export const wordEdges = (pdf: Uint8Array): { left: number; right: number }[] => {
  const { output } = run(pdf, "pdftotext", ["-bbox"], "-");
  const boxes = output.matchAll(/xMin="([\d.]+)" yMin="[\d.]+" xMax="([\d.]+)"/g);
  return Array.from(boxes, ([, left, right]) => ({ left: Number(left), right: Number(right) }));
};

/** The first page in shades of grey, row by row. */
export function pdfPicture(pdf: Uint8Array, dotsPerInch: number) {
  const { bytes } = run(pdf, "pdftoppm", ["-gray", "-singlefile", "-r", String(dotsPerInch)]);
  const header = bytes.subarray(0, 40).toString("latin1");
  const [start = "", width, height] = /^P5\s+(\d+)\s+(\d+)\s+255\s/.exec(header) ?? [];
  return {
    width: Number(width),
    height: Number(height),
    pixels: new Uint8ClampedArray(bytes.subarray(start.length)),
  };
}

function run(pdf: Uint8Array, program: string, options: string[] = [], ...after: string[]) {
  const folder = mkdtempSync(join(tmpdir(), "zelto-pdf-"));
  const file = join(folder, "file.pdf");
  writeFileSync(file, pdf);
  const { status, stdout, stderr, error } = spawnSync(program, [...options, file, ...after], {
    maxBuffer: 100_000_000,
  });
  rmSync(folder, { recursive: true });
  if (error) throw error;
  return { status, bytes: stdout, output: stdout.toString() + stderr.toString() };
}

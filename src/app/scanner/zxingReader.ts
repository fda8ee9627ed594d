import { BrowserMultiFormatReader } from "@zxing/browser";
import { BarcodeFormat, DecodeHintType } from "@zxing/library";
import type { BarcodeEngine, BarcodeReading } from "./barcodeEngine";
import type { ScanFormat } from "./scanRules";

/** The code that a camera's last pictures showed. */
interface Sight {
  readonly video: HTMLVideoElement;
  readonly readings: readonly BarcodeReading[];
}

/** So many pictures in a row may be blurred while a code stays in view. */
const toleratedMisses = 2;

/**
 * Reads barcodes where the web view has no detector of its own. A code that it found counts as there until it is really
 * gone: after a gap it would be taken for another piece of the same product.
 */
export function createZxingReader(formats: readonly ScanFormat[]): BarcodeEngine {
  const possibleFormats = formats.map(
    (format) => BarcodeFormat[format.toUpperCase() as Uppercase<ScanFormat>],
  );
  const reader = new BrowserMultiFormatReader(
    new Map([[DecodeHintType.POSSIBLE_FORMATS, possibleFormats]]),
  );
  const canvas = document.createElement("canvas");
  let isTurned = false;
  let inView: Sight | null = null;
  let misses = 0;

  return {
    async detect(video) {
      drawFrame(video, canvas, isTurned);
      const readings = readCanvas(reader, canvas);
      if (readings.length > 0) {
        inView = { video, readings };
        misses = 0;
        return readings;
      }
      misses += 1;
      if (inView?.video === video && misses <= toleratedMisses) return inView.readings;
      inView = null;
      isTurned = !isTurned; // bars are only read from left to right: the next picture is looked at from the side
      return [];
    },
  };
}

function readCanvas(
  reader: BrowserMultiFormatReader,
  canvas: HTMLCanvasElement,
): readonly BarcodeReading[] {
  try {
    const result = reader.decodeFromCanvas(canvas);
    const format = BarcodeFormat[result.getBarcodeFormat()].toLowerCase();
    return [{ rawValue: result.getText(), format }];
  } catch {
    return []; // its way of saying that the frame shows no code
  }
}

function drawFrame(video: HTMLVideoElement, canvas: HTMLCanvasElement, isTurned: boolean): void {
  const { videoWidth: width, videoHeight: height } = video;
  canvas.width = isTurned ? height : width;
  canvas.height = isTurned ? width : height;
  const context = canvas.getContext("2d", { willReadFrequently: true });
  if (!context) throw new Error("No canvas to read the camera with");
  if (isTurned) {
    context.translate(height, 0);
    context.rotate(Math.PI / 2);
  }
  context.drawImage(video, 0, 0);
}

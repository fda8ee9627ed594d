import { BrowserMultiFormatReader } from "@zxing/browser";
import { BarcodeFormat, DecodeHintType } from "@zxing/library";
import type { BarcodeEngine, BarcodeReading } from "./barcodeEngine";
import type { ScanFormat } from "./scanRules";

/** Reads barcodes where the web view has no detector of its own. */
export function createZxingReader(formats: readonly ScanFormat[]): BarcodeEngine {
  const possibleFormats = formats.map(
    (format) => BarcodeFormat[format.toUpperCase() as Uppercase<ScanFormat>],
  );
  const reader = new BrowserMultiFormatReader(
    new Map([[DecodeHintType.POSSIBLE_FORMATS, possibleFormats]]),
  );
  const canvas = document.createElement("canvas");
  let isTurned = false;

  return {
    async detect(video) {
      drawFrame(video, canvas, isTurned);
      const readings = readCanvas(reader, canvas);
      // Bars are only read from left to right: where there was no code, the next frame is looked at from the side. A
      // code that was found must be found in every frame until it goes: after a gap it would count as shown again.
      if (readings.length === 0) isTurned = !isTurned;
      return readings;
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

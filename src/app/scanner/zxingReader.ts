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
      // Bars are only read from left to right. The side from which a code was last seen comes first, so that one
      // which stays in view is found in every frame: a gap would count it as shown again.
      for (const turned of [isTurned, !isTurned]) {
        drawFrame(video, canvas, turned);
        const readings = readCanvas(reader, canvas);
        if (readings.length === 0) continue;
        isTurned = turned;
        return readings;
      }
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

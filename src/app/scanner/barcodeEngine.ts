/*
 * Supplies one barcode decoder: the web view's own if it reads the required formats, otherwise
 * ZXing. The first call starts the choice and later calls share its promise, so simultaneous
 * callers don't prepare two decoders.
 */
import { requiredScanFormats, type ScanFormat, scanFormats } from "./scanRules";

export interface BarcodeReading {
  readonly rawValue: string;
  readonly format: string;
}

export interface BarcodeEngine {
  detect(video: HTMLVideoElement): Promise<readonly BarcodeReading[]>;
}

/** The web view's own detector, where it has one. */
interface BarcodeDetectorClass {
  new (options: { formats: readonly string[] }): BarcodeEngine;
  getSupportedFormats(): Promise<readonly string[]>;
}

let engine: Promise<BarcodeEngine> | undefined;

/** The page's one decoder. When it can't be prepared, the next call tries again. */
export function getBarcodeEngine(): Promise<BarcodeEngine> {
  engine ??= prepareEngine().catch((error: unknown) => {
    // Cleared before the error is passed on: those already waiting get the error, and a later call
    // starts afresh.
    engine = undefined;
    throw error;
  });
  return engine;
}

async function prepareEngine(): Promise<BarcodeEngine> {
  return (await ownDetector()) ?? (await zxingReader());
}

async function ownDetector(): Promise<BarcodeEngine | null> {
  const { BarcodeDetector } = globalThis as { BarcodeDetector?: BarcodeDetectorClass };
  if (!BarcodeDetector) return null;
  try {
    const supported = await BarcodeDetector.getSupportedFormats();
    const canRead = (format: ScanFormat) => supported.includes(format);
    if (!requiredScanFormats.every(canRead)) return null;
    return new BarcodeDetector({ formats: scanFormats.filter(canRead) });
  } catch {
    // A detector that throws counts as missing, so ZXing gets its turn.
    return null;
  }
}

async function zxingReader(): Promise<BarcodeEngine> {
  // Loaded on demand: a web view with a suitable detector never runs this import.
  const { createZxingReader } = await import("./zxingReader");
  return createZxingReader(scanFormats);
}

/** The kinds of barcode that a shop meets, by the names of the web standard. */
export const scanFormats = [
  "ean_13",
  "ean_8",
  "upc_a",
  "upc_e",
  "code_128",
  "code_39",
  "itf",
  "qr_code",
] as const;

export type ScanFormat = (typeof scanFormats)[number];

/** A web view's own detector that lacks one of these is no use at a counter. */
export const requiredScanFormats: readonly ScanFormat[] = ["ean_13", "code_128"];

/** SINGLE fills one field; CONTINUOUS adds item after item. */
export type ScanMode = "SINGLE" | "CONTINUOUS";
export type CameraStatus = "STARTING" | "READY" | "DENIED" | "UNAVAILABLE";
export type DecoderStatus = "LOADING" | "READY" | "FAILED";

/** What a screen answers to a code. */
export interface ScanResult {
  readonly ok: boolean;
  readonly message: string;
  /** Close the scanner now, whatever its mode. */
  readonly close?: boolean;
}

export interface SeenCode {
  readonly code: string;
  readonly at: number;
  readonly inView: boolean;
  /** The camera was closed to deal with it, and opened again over it. */
  readonly isFromBefore?: boolean;
}

const repeatGapMs = 700;
/** Longer than a camera that has just opened needs to see sharply, and than a shaking hand blurs a code. */
const leftViewMs = 2000;

/** The article that was dealt with while the camera was closed still lies there: it is no new reading. */
export const codeFromBefore = (code: string, now: number): SeenCode => ({
  code,
  at: now,
  inView: false,
  isFromBefore: true,
});

/** Is the code in this frame a new reading, or the product that is still lying there? */
export function lookAtFrame(
  last: SeenCode | null,
  code: string | null,
  now: number,
): { readonly seen: SeenCode | null; readonly isNew: boolean } {
  if (code === null) return { seen: last && { ...last, inView: false }, isNew: false };
  const patienceMs = last?.isFromBefore ? leftViewMs : repeatGapMs;
  if (last?.code === code && (last.inView || now - last.at < patienceMs)) {
    const at = last.isFromBefore ? now : last.at;
    return { seen: { ...last, at, inView: true }, isNew: false };
  }
  return { seen: { code, at: now, inView: true }, isNew: true };
}

export function closesScanner(result: ScanResult, mode: ScanMode): boolean {
  return result.close === true || (result.ok && mode === "SINGLE");
}

export function cameraErrorText(camera: CameraStatus, decoder: DecoderStatus): string | null {
  if (camera === "DENIED") {
    return "Zelto no tiene permiso para usar la cámara. Actívalo en los ajustes del equipo o usa el lector o el teclado.";
  }
  if (camera === "UNAVAILABLE") {
    return "No se pudo abrir la cámara. Usa el lector o escribe el código.";
  }
  if (decoder === "FAILED") {
    return "No se pudo preparar el lector de códigos. Cierra y vuelve a intentar, o escribe el código.";
  }
  return null;
}

export function doneLabel(readings: number): string {
  if (readings === 0) return "Listo";
  return `Listo (${readings} ${readings === 1 ? "lectura" : "lecturas"})`;
}

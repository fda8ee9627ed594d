import type { SunatQrData } from "#core/db/records/invoiceScan";
import { parseSunatQr } from "./sunatQrRules";

/** The web view's own detector, where it has one. */
interface QrDetectorClass {
  new (options: {
    formats: readonly string[];
  }): {
    detect(picture: ImageBitmapSource): Promise<readonly { readonly rawValue: string }[]>;
  };
  getSupportedFormats?(): Promise<readonly string[]>;
}

/** The QR code of an electronic document in a photo; null where there is none, or nothing to read it with. */
export async function readQrFromImage(photo: Blob): Promise<SunatQrData | null> {
  const { BarcodeDetector } = globalThis as { BarcodeDetector?: QrDetectorClass };
  if (!BarcodeDetector) return null;
  try {
    const formats = await BarcodeDetector.getSupportedFormats?.().catch(() => undefined);
    if (formats && !formats.includes("qr_code")) return null;
    const codes = await new BarcodeDetector({ formats: ["qr_code"] }).detect(photo);
    return codes.map(({ rawValue }) => parseSunatQr(rawValue)).find(Boolean) ?? null;
  } catch {
    return null;
  }
}

/*
 * Turns a chosen photo or PDF into the Base64 text that is sent for reading. classifyInvoiceFile
 * decides first: a refused kind ends at once, a PDF is encoded untouched, and a photo passes
 * through smallJpeg before base64Of. A refusal, or a picture that can't be decoded, comes back as
 * an Answer with its reason.
 */
import { browserImageCodec, type ImageCodec } from "#catalog/photos/browserImageCodec";
import {
  fitWithinLongSide,
  initialJpegQuality,
  nextJpegQuality,
} from "#catalog/photos/pictureSizeRules";
import { type Answer, failed } from "#core/answer";
import { classifyInvoiceFile, type FileRefusal, fileRefusalTexts } from "./invoiceFileRules";
import { largestInvoiceFile } from "./invoiceScanRules";

export interface PreparedInvoiceFile {
  readonly mimeType: "image/jpeg" | "application/pdf";
  /** Base64, without a prefix. */
  readonly data: string;
}

type Preparation = Answer<PreparedInvoiceFile, { readonly reason: FileRefusal }>;

const longestSide = 1600;

/** Makes a photo small enough to be sent. A PDF goes as it is. */
export async function prepareInvoiceFile(
  file: Blob,
  codec: ImageCodec = browserImageCodec,
): Promise<Preparation> {
  const kind = classifyInvoiceFile(file.type, file.size);
  if (kind === "TYPE" || kind === "SIZE") return refused(kind);
  try {
    if (kind === "PDF") return prepared("application/pdf", file);
    const jpeg = await smallJpeg(file, codec);
    return jpeg ? prepared("image/jpeg", jpeg) : refused("SIZE");
  } catch (error) {
    console.warn("[factura]", error);
    return refused("DECODE");
  }
}

async function smallJpeg(file: Blob, codec: ImageCodec): Promise<Blob | null> {
  // Decoded once for all tries. The finally below closes the picture after a success, after the
  // last quality and after an error in encoding.
  const { size, source, close } = await codec.decode(file);
  try {
    const target = fitWithinLongSide(size, longestSide);
    let quality: number | null = initialJpegQuality;
    // Only the quality falls, while the target size stays. A JPEG of 5 MB at the first quality is
    // over the 4 MB limit, so the next one is tried until nextJpegQuality gives null.
    for (; quality !== null; quality = nextJpegQuality(quality)) {
      const jpeg = await codec.encodeJpeg(source, target, quality);
      if (jpeg.size <= largestInvoiceFile) return jpeg;
    }
    return null;
  } finally {
    close();
  }
}

const refused = (reason: FileRefusal) => ({ ...failed(fileRefusalTexts[reason]), reason });

const prepared = async (mimeType: PreparedInvoiceFile["mimeType"], file: Blob) =>
  ({ ok: true, value: { mimeType, data: await base64Of(file) } }) as const;

/** In slices: a call takes only so many arguments. */
async function base64Of(file: Blob): Promise<string> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  const slices: string[] = [];
  // The slices are joined before btoa. 32,768 is no multiple of three, so encoding them one by one
  // would put padding in the middle of the text.
  for (let start = 0; start < bytes.length; start += sliceLength) {
    slices.push(String.fromCharCode(...bytes.subarray(start, start + sliceLength)));
  }
  return btoa(slices.join(""));
}

const sliceLength = 32_768;

/*
 * Turns a logo address into JPEG bytes with their size, by drawing the picture on a canvas.
 * Failure and delay both end in undefined, so a caller needs no error handling.
 */
import { decodePicture, drawingSurface } from "#catalog/photos/pictureDrawing";
import { fitPicture } from "#catalog/photos/pictureSizeRules";
import type { PdfImage } from "#documents/pdf/pdfWriter";

const patienceMs = 4000;
const longestSide = { width: 400, height: 400 };

/** The business's logo as a PDF takes it. A document goes out without one rather than not at all. */
export async function loadLogoJpeg(address: string | undefined): Promise<PdfImage | undefined> {
  if (!address || typeof Image === "undefined") return undefined;
  const patience = new Promise<undefined>((resolve) => setTimeout(resolve, patienceMs));
  // The race doesn't stop a slow drawing; its late result is just dropped. The catch stands
  // inside, so a failed load answers at once.
  return Promise.race([drawLogo(address).catch(() => undefined), patience]);
}

async function drawLogo(address: string): Promise<PdfImage | undefined> {
  const picture = await decodePicture(address);
  const { naturalWidth: width, naturalHeight: height } = picture;
  const size = fitPicture({ width, height }, longestSide);
  const surface = drawingSurface(size);
  if (!surface) return undefined;
  surface.fillStyle = "white"; // a JPEG has no transparency
  surface.fillRect(0, 0, size.width, size.height);
  surface.drawImage(picture, 0, 0, size.width, size.height);
  // A data URL is a header, a comma and base64 text; only the text is kept. atob then gives one
  // character per byte.
  const [, content = ""] = surface.canvas.toDataURL("image/jpeg", 0.9).split(",");
  const jpeg = Uint8Array.from(atob(content), (character) => character.charCodeAt(0));
  return { jpeg, ...size };
}

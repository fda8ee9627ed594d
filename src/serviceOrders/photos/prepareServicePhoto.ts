/*
 * Turns a picked file into a JPEG within the limits for order photos: check, decode, shrink, then
 * lower the quality until it fits.
 */
import type { ImageCodec } from "#catalog/photos/browserImageCodec";
import {
  fitWithinLongSide,
  initialJpegQuality,
  nextJpegQuality,
} from "#catalog/photos/pictureSizeRules";
import { maxPhotoBytes, maxPhotoEdgePx } from "./servicePhotoRules";

const acceptedTypes = ["image/jpeg", "image/png", "image/webp", "image/heic", "image/heif"];
const heaviestPicture = 30 * 1024 * 1024;

/** A picture of the camera, small enough to travel. Fails with a sentence for whoever took it. */
export async function prepareServicePhoto(file: Blob, codec: ImageCodec): Promise<Blob> {
  // A file without a type passes; decoding then shows whether it is a picture.
  if (file.type && !acceptedTypes.includes(file.type)) {
    throw new Error("Elige una foto (JPEG, PNG o WebP).");
  }
  if (file.size > heaviestPicture) throw new Error("La foto es muy pesada. Toma otra.");
  // The cause goes to the console, and the caller gets a sentence it can show.
  const photo = await encodeSmall(file, codec).catch((cause: unknown) => {
    console.error("[fotos]", cause);
    throw new Error("No se pudo abrir la foto. Prueba con otra.");
  });
  if (photo) return photo;
  throw new Error("La foto sigue muy pesada. Toma otra con menos detalle.");
}

/** Null when it stays too heavy at the lowest quality. */
async function encodeSmall(file: Blob, codec: ImageCodec): Promise<Blob | null> {
  const picture = await codec.decode(file);
  try {
    const size = fitWithinLongSide(picture.size, maxPhotoEdgePx);
    let quality: number | null = initialJpegQuality;
    // Ends with the first result that fits, or when nextJpegQuality has no lower step.
    while (quality !== null) {
      const photo = await codec.encodeJpeg(picture.source, size, quality);
      if (photo.size <= maxPhotoBytes) return photo;
      quality = nextJpegQuality(quality);
    }
    return null;
  } finally {
    // Runs after success and failure alike, so the decoded picture is released.
    picture.close();
  }
}

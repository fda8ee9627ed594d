import { decodePicture, drawingSurface } from "./pictureDrawing";
import { dataUrlSizeKb, fitPicture, type PictureSize } from "./pictureSizeRules";

/** A picture as records keep it. */
export interface CompressedImage extends PictureSize {
  readonly dataUrl: string;
  readonly sizeKb: number;
  /** JPEG where the web view can't write WebP. */
  readonly format: "image/webp" | "image/jpeg";
}

/** Makes a picture of any kind small enough for a record. */
export async function compressImageFile(
  file: Blob,
  maxWidth = 400,
  maxHeight = 400,
  quality = 0.8,
): Promise<CompressedImage> {
  const address = URL.createObjectURL(file);
  try {
    return await compressAt(address, { width: maxWidth, height: maxHeight }, quality);
  } finally {
    URL.revokeObjectURL(address);
  }
}

/** The same for a picture on the web, or one that is a data URL already. */
export async function compressImageUrl(
  address: string,
  maxWidth = 400,
  maxHeight = 400,
  quality = 0.8,
): Promise<CompressedImage> {
  try {
    const response = await fetch(address);
    if (!response.ok) throw new Error(`HTTP ${response.status}`);
    return await compressImageFile(await response.blob(), maxWidth, maxHeight, quality);
  } catch {
    // Some sites let their pictures be shown but not fetched.
  }
  try {
    return await compressAt(address, { width: maxWidth, height: maxHeight }, quality);
  } catch {
    throw new Error(
      "No se pudo cargar ni procesar la imagen desde la dirección web proporcionada.",
    );
  }
}

async function compressAt(
  address: string,
  box: PictureSize,
  quality: number,
): Promise<CompressedImage> {
  const picture = await decodePicture(address).catch((cause) => {
    throw new Error(`No se pudo decodificar la imagen: ${cause}`, { cause });
  });
  const size = fitPicture({ width: picture.naturalWidth, height: picture.naturalHeight }, box);
  const surface = drawingSurface(size);
  if (!surface) throw new Error("No se pudo inicializar el contexto 2D del Canvas.");
  surface.drawImage(picture, 0, 0, size.width, size.height);

  const webp = surface.canvas.toDataURL("image/webp", quality);
  if (webp.startsWith("data:image/webp")) return describe(webp, size, "image/webp");
  // JPEG knows no transparency: what shows through would turn black.
  surface.globalCompositeOperation = "destination-over";
  surface.fillStyle = "#ffffff";
  surface.fillRect(0, 0, size.width, size.height);
  return describe(surface.canvas.toDataURL("image/jpeg", quality), size, "image/jpeg");
}

const describe = (
  dataUrl: string,
  size: PictureSize,
  format: CompressedImage["format"],
): CompressedImage => ({ dataUrl, sizeKb: dataUrlSizeKb(dataUrl), ...size, format });

import { decodePicture, drawingSurface } from "./pictureDrawing";
import type { PictureSize } from "./pictureSizeRules";

export interface DecodedImage {
  readonly size: PictureSize;
  readonly source: CanvasImageSource;
  /** Gives its memory back. */
  readonly close: () => void;
}

/** Opens photos and writes them smaller. */
export interface ImageCodec {
  /** Turned the way it was taken. */
  decode(file: Blob): Promise<DecodedImage>;
  /** What the picture leaves open is white. */
  encodeJpeg(source: CanvasImageSource, size: PictureSize, quality: number): Promise<Blob>;
}

export const browserImageCodec: ImageCodec = {
  async decode(file) {
    const address = URL.createObjectURL(file);
    const close = () => URL.revokeObjectURL(address);
    try {
      const source = await decodePicture(address);
      return { size: { width: source.naturalWidth, height: source.naturalHeight }, source, close };
    } catch (error) {
      close();
      throw error;
    }
  },

  async encodeJpeg(source, size, quality) {
    const surface = drawingSurface(size);
    if (!surface) throw new Error("Sin canvas 2d");
    surface.fillStyle = "#ffffff";
    surface.fillRect(0, 0, size.width, size.height);
    surface.drawImage(source, 0, 0, size.width, size.height);
    return new Promise((resolve, reject) => {
      surface.canvas.toBlob(
        (jpeg) => (jpeg ? resolve(jpeg) : reject(new Error("Sin JPEG"))),
        "image/jpeg",
        quality,
      );
    });
  },
};

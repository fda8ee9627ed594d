import { type Crop, cropOutputGeometry } from "./cropRules";
import { decodePicture, drawingSurface } from "./pictureDrawing";

/** Cuts the picture as the frame shows it. What the picture leaves open is white. */
export async function renderCrop(source: Blob, crop: Crop): Promise<Blob> {
  const address = URL.createObjectURL(source);
  try {
    const picture = await decodePicture(address).catch((cause) => {
      throw new Error("No se pudo leer la foto para recortarla.", { cause });
    });
    const { size, drawn } = cropOutputGeometry(crop);
    const surface = drawingSurface(size);
    if (!surface) throw new Error("No se pudo inicializar el recorte.");
    surface.fillStyle = "#ffffff";
    surface.fillRect(0, 0, size.width, size.height);
    surface.drawImage(picture, drawn.x, drawn.y, drawn.width, drawn.height);
    return await pngOf(surface.canvas);
  } finally {
    URL.revokeObjectURL(address);
  }
}

const pngOf = (canvas: HTMLCanvasElement): Promise<Blob> =>
  new Promise((resolve, reject) => {
    canvas.toBlob(
      (png) => (png ? resolve(png) : reject(new Error("No se pudo generar el recorte."))),
      "image/png",
    );
  });

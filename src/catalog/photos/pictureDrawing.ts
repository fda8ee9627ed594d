import type { PictureSize } from "./pictureSizeRules";

/** The picture behind an address, turned the way it was taken. */
export async function decodePicture(address: string): Promise<HTMLImageElement> {
  const picture = new Image();
  picture.crossOrigin = "anonymous"; // what another site sent may otherwise be shown, but not drawn and read back
  picture.src = address;
  await picture.decode();
  return picture;
}

/** Null where the web view has no memory left for one. */
export function drawingSurface(size: PictureSize): CanvasRenderingContext2D | null {
  const canvas = document.createElement("canvas");
  canvas.width = size.width;
  canvas.height = size.height;
  const surface = canvas.getContext("2d");
  if (surface) surface.imageSmoothingQuality = "high";
  return surface;
}

import { type CompressedImage, compressImageFile } from "../photos/compressImage";

/** As many pictures of a pack travel at once, none is longer, its "data:" included. */
const packImageMaxChars = 56_000;

const steps: readonly (readonly [side: number, quality: number])[] = [
  [400, 0.8],
  [320, 0.7],
  [260, 0.6],
];

/** The best version of a picture that the base catalogue takes. `compress` gives it in a box and a quality. */
export async function shrinkPackImage(
  compress: (side: number, quality: number) => Promise<Pick<CompressedImage, "dataUrl">>,
): Promise<string> {
  for (const [side, quality] of steps) {
    const { dataUrl } = await compress(side, quality);
    if (dataUrl.length <= packImageMaxChars) return dataUrl;
  }
  throw new Error("La imagen sigue siendo muy pesada. Pruebe con otra foto.");
}

export async function shrinkPackImageFromUrl(address: string): Promise<string> {
  const picture = await (await fetch(address)).blob();
  return shrinkPackImage((side, quality) => compressImageFile(picture, side, side, quality));
}

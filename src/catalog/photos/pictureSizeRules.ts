import { divideRounded } from "#core/db/money/numbers";

export interface PictureSize {
  readonly width: number;
  readonly height: number;
}

/** The size of a picture whose longer side fits into the box. It is never enlarged, and no side vanishes. */
export function fitPicture({ width, height }: PictureSize, box: PictureSize): PictureSize {
  if (width > height && width > box.width) {
    return { width: box.width, height: scaled(height, box.width / width) };
  }
  if (height >= width && height > box.height) {
    return { width: scaled(width, box.height / height), height: box.height };
  }
  return { width, height };
}

/** The same for a box with equal sides. */
export function fitWithinLongSide({ width, height }: PictureSize, limit: number): PictureSize {
  if (!(width > 0 && height > 0)) throw new Error(`Medidas invalidas: ${width}x${height}`);
  return fitPicture({ width, height }, { width: limit, height: limit });
}

/** From fine to coarse: a picture that is still too heavy is written with the next one. */
const jpegQualityLadder = [0.8, 0.65, 0.5];

export const initialJpegQuality = 0.8;

export function nextJpegQuality(quality: number): number | null {
  const step = jpegQualityLadder.indexOf(quality);
  return step < 0 ? null : (jpegQualityLadder[step + 1] ?? null);
}

const scaled = (side: number, factor: number): number => Math.max(1, Math.round(side * factor));

/** What a picture weighs that is written as a data URL, with one decimal. */
export function dataUrlSizeKb(dataUrl: string): number {
  const content = dataUrl.slice(dataUrl.indexOf(",") + 1);
  const padding = /=*$/.exec(content)?.[0].length ?? 0;
  return divideRounded(content.length * 0.75 - padding, 1024, 1);
}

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

const scaled = (side: number, factor: number): number => Math.max(1, Math.round(side * factor));

/** What a picture weighs that is written as a data URL, with one decimal. */
export function dataUrlSizeKb(dataUrl: string): number {
  const content = dataUrl.slice(dataUrl.indexOf(",") + 1);
  const padding = /=*$/.exec(content)?.[0].length ?? 0;
  return divideRounded(content.length * 0.75 - padding, 1024, 1);
}

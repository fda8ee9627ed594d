import type { PictureSize } from "./pictureSizeRules";

/** The form that a photo is cut to. */
export type CropShape = "HORIZONTAL" | "SQUARE" | "VERTICAL";

export const cropShapes: readonly {
  readonly shape: CropShape;
  readonly label: string;
}[] = [
  { shape: "HORIZONTAL", label: "Horizontal" },
  { shape: "SQUARE", label: "Cuadrada" },
  { shape: "VERTICAL", label: "Vertical" },
];

/** The frame of each form on the screen, in pixels. */
export const cropFrames: Readonly<Record<CropShape, PictureSize>> = {
  HORIZONTAL: { width: 282, height: 188 },
  SQUARE: { width: 280, height: 280 },
  VERTICAL: { width: 188, height: 282 },
};

export const maxCropZoom = 4;

/** A picture behind a frame. */
export interface Crop {
  readonly picture: PictureSize;
  readonly frame: PictureSize;
  /** At 1 the picture just covers the frame. */
  readonly zoom: number;
  /** Where the upper left corner of the picture lies, seen from that of the frame. */
  readonly x: number;
  readonly y: number;
}

interface Rectangle extends PictureSize {
  readonly x: number;
  readonly y: number;
}

/** The picture covers the frame, its middle in the middle. */
export function startCrop(picture: PictureSize, shape: CropShape): Crop {
  const crop = { picture, frame: cropFrames[shape], zoom: 1, x: 0, y: 0 };
  const { width, height } = shownPicture(crop);
  return { ...crop, x: (crop.frame.width - width) / 2, y: (crop.frame.height - height) / 2 };
}

/** Here the whole picture is seen. */
export const minCropZoom = ({ picture, frame }: Pick<Crop, "picture" | "frame">): number =>
  Math.min(...sideRatios(picture, frame)) / Math.max(...sideRatios(picture, frame));

/** Where and how large the picture is seen behind the frame. */
export function shownPicture({ picture, frame, zoom, x, y }: Crop): Rectangle {
  const scale = Math.max(...sideRatios(picture, frame)) * zoom;
  return { x, y, width: picture.width * scale, height: picture.height * scale };
}

const sideRatios = (picture: PictureSize, frame: PictureSize): [number, number] => [
  frame.width / picture.width,
  frame.height / picture.height,
];

/** What was in the middle of the frame stays there. */
export function zoomCrop(crop: Crop, zoom: number): Crop {
  const { frame, x, y } = crop;
  const growth = zoom / crop.zoom;
  const middle = { x: frame.width / 2, y: frame.height / 2 };
  return moveCrop(
    { ...crop, zoom },
    middle.x - (middle.x - x) * growth,
    middle.y - (middle.y - y) * growth,
  );
}

/** Puts the picture's corner there, or as near as it gets without leaving the frame. */
export function moveCrop(crop: Crop, x: number, y: number): Crop {
  const { width, height } = shownPicture(crop);
  return {
    ...crop,
    x: clampOffset(x, width, crop.frame.width),
    y: clampOffset(y, height, crop.frame.height),
  };
}

const clampOffset = (offset: number, shown: number, frame: number): number =>
  shown <= frame ? (frame - shown) / 2 : Math.min(0, Math.max(frame - shown, offset));

const longestOutputSide = 800;

/** The size of the cut picture, and where the whole one is drawn on it. */
export function cropOutputGeometry(crop: Crop): {
  readonly size: PictureSize;
  readonly drawn: Rectangle;
} {
  const { frame } = crop;
  const factor = longestOutputSide / Math.max(frame.width, frame.height);
  const { x, y, width, height } = shownPicture(crop);
  return {
    size: { width: Math.round(frame.width * factor), height: Math.round(frame.height * factor) },
    drawn: { x: x * factor, y: y * factor, width: width * factor, height: height * factor },
  };
}

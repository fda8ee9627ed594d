export type FormFactor = "PHONE" | "TABLET" | "DESKTOP";
export type Orientation = "LANDSCAPE" | "PORTRAIT";
export type DevicePlatform = "DESKTOP" | "ANDROID" | "WEB";

export interface ViewportSize {
  readonly widthPx: number;
  readonly heightPx: number;
}

const smallestTabletPx = 600;

export function formFactorOf(
  size: ViewportSize,
  platform: DevicePlatform,
  isPointerCoarse: boolean,
): FormFactor {
  if (platform === "DESKTOP") return "DESKTOP";
  if (!isPointerCoarse && platform !== "ANDROID") return "DESKTOP";
  if (!isLength(size.widthPx) || !isLength(size.heightPx)) return "TABLET";
  return Math.min(size.widthPx, size.heightPx) < smallestTabletPx ? "PHONE" : "TABLET";
}

export function orientationOf({ widthPx, heightPx }: ViewportSize): Orientation {
  return widthPx > heightPx ? "LANDSCAPE" : "PORTRAIT";
}

const isLength = (value: number) => Number.isFinite(value) && value > 0;

import { useSyncExternalStore } from "react";
import { devicePlatform } from "#app/host/nativeHost";
import {
  type FormFactor,
  formFactorOf,
  type Orientation,
  orientationOf,
  type ViewportSize,
} from "./formFactorRules";

interface ScreenShape {
  readonly formFactor: FormFactor;
  readonly orientation: Orientation;
  /** The on-screen keyboard takes a part of the window. */
  readonly isKeyboardUp: boolean;
}

/** Browsers' own bars come and go, too, and are lower. */
const lowestKeyboardPx = 120;

/** How long a window has to stay lower with no field in use: a keyboard that goes away needs its time. */
const settlingMs = 1000;

/** The kind of device the window stands for; follows resizing and turning. */
export function useFormFactor(): ScreenShape {
  return useSyncExternalStore(subscribe, currentShape);
}

/** DESKTOP where there is no window. */
export function currentFormFactor(): FormFactor {
  return typeof window === "undefined" ? "DESKTOP" : currentShape().formFactor;
}

/** The size of the window; the on-screen keyboard does not count as making it smaller. */
function viewportSize(previous: ViewportSize | null): ViewportSize {
  const widthPx = window.innerWidth;
  const heightPx = window.innerHeight;
  if (widthPx === previous?.widthPx && heightPx < previous.heightPx) {
    if (isEditing()) lowerSince = null;
    else lowerSince ??= performance.now();
    const isSettled = lowerSince !== null && performance.now() - lowerSince >= settlingMs;
    return isSettled ? { widthPx, heightPx } : previous;
  }
  lowerSince = null;
  if (!previous || widthPx === previous.widthPx || !isEditing()) return { widthPx, heightPx };
  // Turned with the keyboard up: a tablet must not become a phone while someone types.
  const fillsScreen = widthPx === window.screen.width;
  return { widthPx, heightPx: fillsScreen ? window.screen.height : heightPx };
}

// One measurement for all: a dialog that opens with the keyboard up has no earlier one of its own.
let lastSize: ViewportSize | null = null;
let lowerSince: number | null = null;
let lastShape: ScreenShape = {
  formFactor: "DESKTOP",
  orientation: "LANDSCAPE",
  isKeyboardUp: false,
};

function currentShape(): ScreenShape {
  lastSize = viewportSize(lastSize);
  const isPointerCoarse = window.matchMedia("(pointer: coarse)").matches;
  const formFactor = formFactorOf(lastSize, devicePlatform(), isPointerCoarse);
  const orientation = orientationOf(lastSize);
  const isKeyboardUp = lastSize.heightPx - window.innerHeight >= lowestKeyboardPx;
  if (
    formFactor !== lastShape.formFactor ||
    orientation !== lastShape.orientation ||
    isKeyboardUp !== lastShape.isKeyboardUp
  ) {
    lastShape = { formFactor, orientation, isKeyboardUp };
  }
  return lastShape;
}

function subscribe(onChange: () => void) {
  const over = new AbortController();
  let settling: ReturnType<typeof setTimeout> | undefined;
  const measure = () => {
    onChange();
    clearTimeout(settling);
    settling = setTimeout(onChange, settlingMs + 50);
  };
  for (const change of ["resize", "orientationchange", "focusout"]) {
    window.addEventListener(change, measure, over);
  }
  return () => {
    clearTimeout(settling);
    over.abort();
  };
}

function isEditing(): boolean {
  const editable = "input, textarea, select, [contenteditable=true]";
  return document.activeElement?.matches(editable) ?? false;
}

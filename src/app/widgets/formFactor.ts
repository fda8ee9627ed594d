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
}

/** The kind of device the window stands for; follows resizing and turning. */
export function useFormFactor(): ScreenShape {
  return useSyncExternalStore(subscribe, currentShape);
}

/** DESKTOP where there is no window. */
export function currentFormFactor(): FormFactor {
  return typeof window === "undefined" ? "DESKTOP" : currentShape().formFactor;
}

/** The size of the window; the on-screen keyboard does not count as making it smaller. */
export function viewportSize(previous: ViewportSize | null): ViewportSize {
  const widthPx = window.innerWidth;
  const heightPx = window.innerHeight;
  if (!previous || !isEditing()) return { widthPx, heightPx };
  if (widthPx === previous.widthPx) {
    return { widthPx, heightPx: Math.max(heightPx, previous.heightPx) };
  }
  // Turned with the keyboard up: a tablet must not become a phone while someone types.
  const fillsScreen = widthPx === window.screen.width;
  return { widthPx, heightPx: fillsScreen ? window.screen.height : heightPx };
}

// One measurement for all: a dialog that opens with the keyboard up has no earlier one of its own.
let lastSize: ViewportSize | null = null;
let lastShape: ScreenShape = { formFactor: "DESKTOP", orientation: "LANDSCAPE" };

function currentShape(): ScreenShape {
  lastSize = viewportSize(lastSize);
  const isPointerCoarse = window.matchMedia("(pointer: coarse)").matches;
  const formFactor = formFactorOf(lastSize, devicePlatform(), isPointerCoarse);
  const orientation = orientationOf(lastSize);
  if (formFactor !== lastShape.formFactor || orientation !== lastShape.orientation) {
    lastShape = { formFactor, orientation };
  }
  return lastShape;
}

function subscribe(onChange: () => void) {
  window.addEventListener("resize", onChange);
  window.addEventListener("orientationchange", onChange);
  return () => {
    window.removeEventListener("resize", onChange);
    window.removeEventListener("orientationchange", onChange);
  };
}

function isEditing(): boolean {
  const editable = "input, textarea, select, [contenteditable=true]";
  return document.activeElement?.matches(editable) ?? false;
}

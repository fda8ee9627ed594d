import { useSyncExternalStore } from "react";
import { readStored, removeStored } from "#core/device/browserStorage";

/** The home of this device: the administration centre, or the classic launcher. */
export type LayoutMode = "nubrel" | "classic";

const storageKey = "vendrix_ui_layout_mode"; // already saved on devices
const changed = "vendrix-ui-prefs-changed";

export const readLayoutMode = (): LayoutMode =>
  readStored("localStorage", storageKey) === "classic" ? "classic" : "nubrel";

/** Fails where the choice can't be kept. */
export function setLayoutMode(mode: LayoutMode): void {
  localStorage.setItem(storageKey, mode);
  window.dispatchEvent(new Event(changed));
}

export const useLayoutMode = (): LayoutMode => useSyncExternalStore(subscribe, readLayoutMode);

function subscribe(onChange: () => void): () => void {
  window.addEventListener(changed, onChange);
  return () => window.removeEventListener(changed, onChange);
}

removeStored("localStorage", "vendrix_ui_theme_mode"); // earlier versions had a dark theme

import { hideKeyboard, setStatusBar } from "#app/host/androidDevice";
import { hideNativeSplash, isAndroidShell } from "#app/host/nativeHost";

let isDone = false;

/** Prepares the page for the Android host. Does nothing elsewhere, and nothing a second time. */
export function initNativeShell(): void {
  if (isDone || !isAndroidShell()) return;
  isDone = true;

  document.documentElement.dataset.shell = "native";
  document.addEventListener("pointerdown", closeKeyboardOutside, { passive: true });
  setStatusBar();
  setTimeout(hideNativeSplash, 3000); // in case the boot splash never mounts
}

/** On-screen keypads carry the attribute so that a tap on them leaves the keyboard open. */
const textEntry = 'input, textarea, select, [contenteditable="true"], [data-keep-keyboard]';

function closeKeyboardOutside(event: PointerEvent): void {
  const focused = document.activeElement;
  if (!(focused instanceof HTMLElement) || !focused.matches(textEntry)) return;
  if (event.target instanceof Element && event.target.closest(textEntry)) return;
  focused.blur();
  hideKeyboard();
}

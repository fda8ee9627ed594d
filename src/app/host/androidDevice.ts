// The Android host's standard services: bars, keyboard, back button, foreground and network.

import { listenInAndroid } from "./androidListeners";
import { isAndroidShell } from "./nativeHost";
import { quietly } from "./quietly";

/** Dark signs on a light status bar. */
export function setStatusBar(color = "#FFFFFF"): void {
  if (!isAndroidShell()) return;
  quietly(async () => {
    const { StatusBar, Style } = await import("@capacitor/status-bar");
    await Promise.allSettled([
      StatusBar.setStyle({ style: Style.Light }),
      StatusBar.setBackgroundColor({ color }),
    ]);
  });
}

export function hideKeyboard(): void {
  if (!isAndroidShell()) return;
  quietly(async () => {
    const { Keyboard } = await import("@capacitor/keyboard");
    await Keyboard.hide();
  });
}

/** Runs the handler on every press of the hardware back button. */
export function onBackButton(handler: () => void): () => void {
  return listenInAndroid<unknown>(async (listener) => {
    const { App } = await import("@capacitor/app");
    return App.addListener("backButton", listener);
  }, handler);
}

/** Sends the application to the background; it never closes itself. */
export function minimizeApp(): void {
  if (!isAndroidShell()) return;
  quietly(async () => {
    const { App } = await import("@capacitor/app");
    await App.minimizeApp();
  });
}

/** Tells the handler true when the application comes to the foreground, false when it leaves it. */
export function onAppActiveChange(handler: (isActive: boolean) => void): () => void {
  return listenInAndroid<{ isActive: boolean }>(
    async (listener) => {
      const { App } = await import("@capacitor/app");
      return App.addListener("appStateChange", listener);
    },
    (state) => handler(state.isActive),
  );
}

/** Is the device connected? Null outside the Android host and when the host can't tell. */
export async function getNetworkConnected(): Promise<boolean | null> {
  if (!isAndroidShell()) return null;
  try {
    const { Network } = await import("@capacitor/network");
    return (await Network.getStatus()).connected;
  } catch {
    return null;
  }
}

export function onNetworkChange(handler: (isConnected: boolean) => void): () => void {
  return listenInAndroid<{ connected: boolean }>(
    async (listener) => {
      const { Network } = await import("@capacitor/network");
      return Network.addListener("networkStatusChange", listener);
    },
    (status) => handler(status.connected),
  );
}

// Which of the three hosts carries the page (browser, desktop shell, Android shell), and the small
// services that any screen may ask of it.

import { runDesktopCommand } from "./desktopCommands";
import { quietly } from "./quietly";

/** The desktop shell puts its bridge on the window before the page loads. */
export function isDesktopShell(): boolean {
  return typeof window !== "undefined" && "__TAURI_INTERNALS__" in window;
}

/** The same mark by which the Android bridge itself reports the platform "android". */
export function isAndroidPlatform(): boolean {
  return typeof window !== "undefined" && "androidBridge" in window;
}

export function isAndroidShell(): boolean {
  return isAndroidPlatform();
}

export function isNativeShell(): boolean {
  return isDesktopShell() || isAndroidShell();
}

/**
 * Whether people who are no managers sign in here: anybody in a program of its own, and waiters on the page of their
 * phones, which says so before the application starts.
 */
export const letsStaffIn = (isWaiter: boolean): boolean =>
  isNativeShell() || (isWaiter && isWaiterPage());

export const isWaiterPage = (): boolean => "zeltoWaiterPage" in globalThis;

export function devicePlatform(): "DESKTOP" | "ANDROID" | "WEB" {
  if (isDesktopShell()) return "DESKTOP";
  return isAndroidShell() ? "ANDROID" : "WEB";
}

/** The address of a path of our own API: the pages of a native host are not served from its origin. */
export function resolveAppUrl(path: string, origin: string = appOrigin()): string {
  if (!isNativeShell() || origin === "") return path;
  return origin.replace(/\/+$/, "") + path;
}

/**
 * The page where a new till or a waiter's phone gets what it needs. Without https only this computer may open it: other
 * browsers keep back the encryption that signing in needs.
 */
export function downloadPage() {
  const { href, protocol } = new URL(resolveAppUrl("/descargar"), location.href);
  return { address: href, isForOthers: protocol === "https:" };
}

/** What the README says about that. */
export const httpsNeededText =
  "Zelto necesita una dirección que empieza con https://. Pregúntale a quien lo instaló: el README explica cómo se pone una, con un ejemplo.";

/** The desktop shell names the shop's server; the Android host's is a setting of the build. */
function appOrigin(): string {
  const named = typeof window === "undefined" ? undefined : (window as HostWindow).zeltoServer;
  return named ?? import.meta.env.VITE_APP_ORIGIN ?? "";
}

type HostWindow = Window & { readonly zeltoServer?: string };

/**
 * In the desktop shell opens the link in the system's browser and answers true: the caller then
 * cancels the page's own navigation. Elsewhere answers false and the link opens the normal way.
 */
export function openExternalLink(url: string): boolean {
  if (!isDesktopShell()) return false;
  // A refused address is answered with true as well, so that the page doesn't navigate there either.
  if (mayOpenOutside(url)) quietly(() => runDesktopCommand("open_external", { url }));
  return true;
}

function mayOpenOutside(url: string): boolean {
  return URL.canParse(url) && /^(https?|mailto|tel):$/.test(new URL(url).protocol);
}

let splashHidden = false;

/** Takes the Android host's start picture away, once per page load. */
export function hideNativeSplash(): void {
  if (splashHidden || !isAndroidShell()) return;
  splashHidden = true;
  quietly(async () => {
    const { SplashScreen } = await import("@capacitor/splash-screen");
    await SplashScreen.hide({ fadeOutDuration: 150 });
  });
}

/** A short vibration in the Android host, nothing elsewhere. */
export function triggerHaptic(kind: "LIGHT" | "SUCCESS" = "LIGHT"): void {
  if (!isAndroidShell()) return;
  quietly(async () => {
    const { Haptics, ImpactStyle, NotificationType } = await import("@capacitor/haptics");
    if (kind === "SUCCESS") await Haptics.notification({ type: NotificationType.Success });
    else await Haptics.impact({ style: ImpactStyle.Light });
  });
}

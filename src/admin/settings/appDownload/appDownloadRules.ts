/** The program that makes a Windows computer a till, as the server offers it. */
export interface Installer {
  readonly version: string;
  readonly url: string;
}

export interface AppDownload {
  readonly label: string;
  /** Missing while there is nothing to download. */
  readonly href: string | null;
  readonly note: string;
}

/** What the server says of its newest release; null while that brings no installer. */
export function parseInstaller(answer: unknown): Installer | null {
  const { version, url } = (answer ?? {}) as Record<string, unknown>;
  if (typeof version !== "string" || typeof url !== "string" || !isWebAddress(url)) return null;
  return { version, url };
}

export const isWebAddress = (text: string): boolean => /^https?:\/\//i.test(text);

/** The one for the browser's own device first. */
export function appDownloadRows(
  installer: Installer | null,
  playStoreUrl: string | null,
  userAgent: string,
): readonly AppDownload[] {
  const windows = {
    label: "Windows",
    href: installer?.url ?? null,
    note: installer
      ? `Version ${installer.version}. Se actualiza sola.`
      : "El instalador aun no esta publicado.",
  };
  const android = {
    label: "Android",
    href: playStoreUrl,
    note: playStoreUrl ? "Se instala desde Google Play." : "Disponible pronto en Google Play.",
  };
  return /android/i.test(userAgent) ? [android, windows] : [windows, android];
}

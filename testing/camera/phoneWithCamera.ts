import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium, type Page } from "@playwright/test";
import { findChromium, findPageBrowser } from "../browser";
import { writeBarcodeFilm, writePictureFilm } from "./barcodeFilm";

interface Phone {
  baseURL: string | undefined;
  /** What its camera sees at first, over and over. */
  codes?: readonly string[];
  /** A JPEG that it sees in place of codes. */
  picture?: Uint8Array;
  secondsEach?: number;
  isTurned?: boolean;
  /** Nobody allowed it to use the camera. */
  isDenied?: boolean;
}

/** What the camera sees from its next opening on. */
type ShowCodes = (codes: readonly string[], secondsEach?: number) => void;

/** Opens a phone of its own: a browser takes the film of its camera only when it starts. */
export async function withCamera(
  phone: Phone,
  use: (page: Page, showCodes: ShowCodes) => Promise<void>,
): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), "zelto-camera-"));
  const path = join(folder, "film.y4m");
  const { isTurned = false } = phone;
  const showCodes: ShowCodes = (codes, secondsEach = 1) =>
    writeBarcodeFilm(path, codes, { secondsEach, isTurned });
  if (phone.picture) writePictureFilm(path, phone.picture);
  else showCodes(phone.codes ?? [], phone.secondsEach);
  const browser = await chromium.launch({
    // Only the whole browser says that the camera is denied.
    executablePath: phone.isDenied ? findChromium() : findPageBrowser(),
    args: [
      "--use-fake-device-for-media-stream",
      `--use-file-for-fake-video-capture=${path}`,
      ...(phone.isDenied ? [] : ["--use-fake-ui-for-media-stream"]),
    ],
  });
  try {
    const page = await browser.newPage({
      baseURL: phone.baseURL ?? "",
      viewport: { width: 390, height: 844 },
      isMobile: true,
      hasTouch: true,
    });
    await use(page, showCodes);
  } finally {
    await browser.close();
    rmSync(folder, { recursive: true, force: true });
  }
}

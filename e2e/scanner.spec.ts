import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium, expect, type Page, test } from "@playwright/test";
import { findChromium } from "../testing/browser";
import { writeBarcodeFilm } from "../testing/camera/barcodeFilm";

const bread = "7751234567892";
const unknown = "7750000000014";

test("a count reads product after product and says what it refuses", async ({ baseURL }) => {
  await withCamera({ baseURL, codes: [bread, unknown] }, async (page) => {
    await page.getByRole("button", { name: "Leer varios" }).tap();

    // The film plays over and over: bread, nothing, an unknown product, nothing.
    const scanner = page.getByRole("dialog", { name: "Escanear con la cámara" });
    const result = scanner.getByRole("status").last();
    await expect(result).toHaveText("Ese producto no existe.");
    await expect(result).toHaveText(`Agregado: ${bread}`);
    await scanner.getByRole("button", { name: /^Listo \(\d+ lecturas?\)$/ }).tap();

    await expect(scanner).toBeHidden();
    await expect(page.getByRole("listitem").first()).toHaveText(bread);
  });
});

test("a product that stays before the camera counts once", async ({ baseURL }) => {
  await withCamera({ baseURL, codes: [bread, unknown], secondsEach: 5 }, async (page) => {
    await page.getByRole("button", { name: "Leer varios" }).tap();
    const result = page.getByRole("dialog").getByRole("status").last();
    await expect(result).toHaveText(`Agregado: ${bread}`);
    await expect(result).toHaveText("Ese producto no existe."); // the next one
    await expect(page.getByRole("button", { name: "Listo (1 lectura)" })).toBeVisible();
  });
});

test("a single reading fills one field and closes the camera, also with the bars upright", async ({
  baseURL,
}) => {
  await withCamera({ baseURL, codes: [bread], isTurned: true }, async (page) => {
    await page.getByRole("button", { name: "Leer uno" }).tap();
    await expect(page.getByRole("listitem")).toHaveText(bread);
    await expect(page.getByRole("dialog")).toBeHidden();
  });
});

test("without permission the scanner says what to do and leads back", async ({ baseURL }) => {
  await withCamera({ baseURL, codes: [bread], isDenied: true }, async (page) => {
    await page.getByRole("button", { name: "Leer uno" }).tap();
    await expect(page.getByRole("alert")).toHaveText(/no tiene permiso para usar la cámara/);
    await page.getByRole("button", { name: "Volver" }).tap();
    await expect(page.getByRole("dialog")).toBeHidden();
  });
});

interface CameraFilm {
  baseURL: string | undefined;
  codes: string[];
  secondsEach?: number;
  isTurned?: boolean;
  isDenied?: boolean;
}

/** A phone of its own: the browser takes the film of its camera only when it starts. */
async function withCamera(film: CameraFilm, use: (page: Page) => Promise<void>): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), "zelto-camera-"));
  const path = join(folder, "film.y4m");
  const { secondsEach = 1, isTurned = false } = film;
  writeBarcodeFilm(path, film.codes, { secondsEach, isTurned });
  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: [
      "--use-fake-device-for-media-stream",
      `--use-file-for-fake-video-capture=${path}`,
      ...(film.isDenied ? [] : ["--use-fake-ui-for-media-stream"]),
    ],
  });
  try {
    const page = await browser.newPage({
      baseURL: film.baseURL ?? "",
      viewport: { width: 390, height: 844 },
      isMobile: true,
      hasTouch: true,
    });
    await page.goto("/testing/pages/cameraPage.html");
    await use(page);
  } finally {
    await browser.close();
    rmSync(folder, { recursive: true, force: true });
  }
}

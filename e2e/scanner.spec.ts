import { expect, test } from "@playwright/test";
import { withCamera } from "../testing/camera/phoneWithCamera";
import { enterWorkplace } from "../testing/host/enterWorkplace";
import { readCodes } from "../testing/readCodes";

const bread = "7751234567892";
const unknown = "7750000000014";
const cameraPage = "/testing/pages/cameraPage.html";

test("a count reads product after product and says what it refuses", async ({ baseURL }) => {
  await withCamera({ baseURL, codes: [bread, unknown] }, async (page) => {
    await page.goto(cameraPage);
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
    await page.goto(cameraPage);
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
    await page.goto(cameraPage);
    await page.getByRole("button", { name: "Leer uno" }).tap();
    await expect(page.getByRole("listitem")).toHaveText(bread);
    await expect(page.getByRole("dialog")).toBeHidden();
  });
});

test("without permission the scanner says what to do and leads back", async ({ baseURL }) => {
  await withCamera({ baseURL, codes: [bread], isDenied: true }, async (page) => {
    await page.goto(cameraPage);
    await page.getByRole("button", { name: "Leer uno" }).tap();
    await expect(page.getByRole("alert")).toHaveText(/no tiene permiso para usar la cámara/);
    await page.getByRole("button", { name: "Volver" }).tap();
    await expect(page.getByRole("dialog")).toBeHidden();
  });
});

test("where the camera shows nothing, the reader takes its place", async ({ baseURL }) => {
  await withCamera({ baseURL, codes: [bread], isDenied: true }, async (page) => {
    await page.setViewportSize({ width: 820, height: 1180 });
    await enterWorkplace(page, "vista=POS&ventas=0&turno");
    await page.getByRole("button", { name: "Escanear con cámara" }).tap();
    const scanner = page.getByRole("dialog", { name: "Escanear productos para la venta" });
    await expect(scanner.getByRole("alert")).toContainText("usa el lector");
    await readCodes(page, [bread, unknown, bread]);
    await expect(scanner.getByRole("status").last()).toHaveText("Agregado: Pan francés");
    await scanner.getByRole("button", { name: "Volver" }).tap();
    await expect(page.getByText("Total:")).toHaveText("Total:S/ 0.60");
  });
});

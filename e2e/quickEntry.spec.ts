import { expect, type Page, test } from "@playwright/test";
import { withCamera } from "../testing/camera/phoneWithCamera";
import { enterWorkplace } from "../testing/host/enterWorkplace";
import { readCodes } from "../testing/readCodes";

const bread = "7751234567892"; // Pan francés, which the store has
const [soap, soda, rice, candle] = [
  "7750000000014",
  "7750000000021",
  "7750000000038",
  "7750000000045",
] as const;

async function openPhoneCatalog(page: Page) {
  await enterWorkplace(page, "rol=ADMIN&tipo=BODEGA");
  await page.getByRole("button", { name: "Omitir" }).tap();
  await page.getByRole("button", { name: "Más", exact: true }).tap();
  await page.getByRole("button", { name: /Productos & Precios/ }).tap();
}

test("a shelf is scanned: three new articles, one that exists, one given up", async ({
  baseURL,
}) => {
  await withCamera({ baseURL, codes: [soap] }, async (page, showCodes) => {
    const sheet = page.getByRole("dialog", { name: "Producto nuevo" });
    const code = sheet.getByLabel("Código de barras");

    async function fillIn(name: string, price: string) {
      await sheet.getByLabel("Nombre *").fill(name);
      await sheet.getByLabel("Precio S/ *").fill(price);
    }

    await openPhoneCatalog(page);
    await page.getByRole("button", { name: "Escanear en ráfaga" }).tap();
    await expect(code).toHaveValue(soap);
    await fillIn("Jabón Bolívar", "3,5");
    // Each article still lies there for a while when the camera opens again.
    showCodes([soap, soda], 2);
    await sheet.getByRole("button", { name: "Guardar y escanear otro" }).tap();

    await expect(code).toHaveValue(soda);
    await fillIn("Inca Kola 500 ml", "3");
    showCodes([soda, bread], 2);
    await sheet.getByRole("button", { name: "Guardar y escanear otro" }).tap();

    const existing = page.getByRole("dialog", { name: "Este código ya está registrado" });
    await expect(existing).toContainText("Pan francés");
    showCodes([bread, candle], 2);
    await existing.getByRole("button", { name: "Seguir escaneando" }).tap();

    await expect(code).toHaveValue(candle);
    showCodes([candle, rice], 2);
    await sheet.getByRole("button", { name: "Cerrar" }).tap();

    await expect(code).toHaveValue(rice);
    await fillIn("Arroz Costeño 1 kg", "S/ 5.20");
    await sheet.getByRole("button", { name: "Guardar", exact: true }).tap();

    await expect(sheet).toBeHidden();
    const products = page.getByRole("list", { name: "Productos" });
    for (const name of ["Jabón Bolívar", "Inca Kola 500 ml", "Arroz Costeño 1 kg"]) {
      await page.getByRole("searchbox").fill(name);
      await expect(products.getByRole("listitem")).toHaveCount(1);
    }
  });
});

test("a code of the base catalogue fills in the rest, and only what is needed of it is read", async ({
  page,
}) => {
  const picture = "data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==";
  const item = {
    id: "PE_RETAIL-1",
    name: "Inca Kola 500 ml",
    category: "Bebidas",
    price: 3,
    cost_price: 2.1,
    barcode: soda,
    barcode_verified: true,
  };
  const readColumns = new Set<string | null>();
  await page.route("**/rest/v1/catalog_pack_items*", (route) => {
    const { searchParams } = new URL(route.request().url());
    readColumns.add(searchParams.get("select"));
    if (searchParams.get("select") === "image")
      return route.fulfill({ json: [{ image: picture }] });
    return route.fulfill({ json: searchParams.get("pack") === "eq.PE_RETAIL" ? [item] : [] });
  });
  await enterWorkplace(page, "vista=POS&ventas=0&turno&tipo=BODEGA&rol=ADMIN");
  await expect(page.getByRole("heading", { name: "Ticket vacio" })).toBeVisible();
  await readCodes(page, [soda]);
  await page.getByRole("button", { name: "Crear producto" }).click();

  const sheet = page.getByRole("dialog", { name: "Agregar rápido" });
  const suggestion = sheet.getByRole("region", { name: "Sugerencia del catalogo base" });
  await expect(suggestion).toContainText("Bebidas · Precio sugerido S/ 3.00");
  await sheet.getByLabel("Precio S/ *").fill("3.50");
  await suggestion.getByRole("button", { name: "Usar" }).click();
  await expect(suggestion).toBeHidden();
  await expect(sheet.getByLabel("Nombre *")).toHaveValue("Inca Kola 500 ml");
  await expect(sheet.getByLabel("Precio S/ *")).toHaveValue("3.50");
  await expect(sheet.getByLabel("Costo S/")).toHaveValue("2.10");
  await expect(sheet.getByAltText("Foto del producto")).toHaveAttribute("src", picture);
  expect([...readColumns]).toEqual([
    "id,name,category,price,cost_price,barcode,barcode_verified",
    "image",
  ]);
});

test("a computer gets a workbook to fill in", async ({ page }) => {
  await enterWorkplace(page, "vista=PRODUCTS&rol=ADMIN&tipo=BODEGA");
  const downloading = page.waitForEvent("download");
  await page.getByRole("button", { name: "Plantilla Excel" }).click();
  expect((await downloading).suggestedFilename()).toBe("plantilla_productos_zelto.xlsx");
});

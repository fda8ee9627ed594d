import { expect, type Locator, type Page, test } from "@playwright/test";
import { enterWorkplace } from "../testing/host/enterWorkplace";

const flat = { width: 1180, height: 820 };
test.use({ viewport: flat, isMobile: true, hasTouch: true });

const press = (page: Page, name: string | RegExp) =>
  page.getByRole("button", { name, exact: true }).last().tap();

/** What stays at the end of a page may lie over a field that the browser takes for a visible one. */
const isOnTop = (field: Locator) =>
  field.evaluate((element) => {
    const { left, top, width, height } = element.getBoundingClientRect();
    return document.elementFromPoint(left + width / 2, top + height / 2) === element;
  });

/** Into a field with the finger: the keyboard takes half of the window. */
async function tapField(page: Page, field: Locator) {
  await field.tap();
  await page.setViewportSize({ ...flat, height: 420 });
  await expect.poll(() => isOnTop(field)).toBe(true);
}

test("whoever types at a tablet's till sees the field, and a slip of the finger loses nothing", async ({
  page,
}) => {
  await enterWorkplace(page, "vista=POS&ventas=0&turno");
  await press(page, /^Empanada de carne/);
  await press(page, /^Pagos/);
  await press(page, "Boleta"); // makes it a factura, which needs a RUC
  const ruc = page.getByLabel("Documento del cliente");
  await tapField(page, ruc);
  await ruc.fill("20100");
  await page.setViewportSize(flat);
  await page.keyboard.press("Escape");
  await press(page, "Seguir editando");
  await expect(ruc).toHaveValue("20100");

  await press(page, "Factura (RUC)");
  await press(page, "Exacto");
  await press(page, "Validar");
  await press(page, "Enviar por WhatsApp");
  await tapField(page, page.getByLabel("Celular del cliente"));
  await expect(page.getByRole("button", { name: "Abrir WhatsApp" })).toBeInViewport({ ratio: 1 });
});

test("coins and bills stay in sight while they are counted on a tablet", async ({ page }) => {
  await enterWorkplace(page, "vista=SHIFT_AUDIT&manana");
  await press(page, "Contar efectivo y cerrar caja");
  await tapField(page, page.getByLabel(/cantidad de S\/ 5.00$/));
});

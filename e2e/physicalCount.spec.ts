/*
 * Checks a stock count from start to finished record, once at a desk while a second tab sells one
 * of the products, and once on a touch screen. The desk test follows one product through the whole
 * path: 12 in the system, 10 counted, one sold meanwhile, 9 left after the adjustment. Its steps
 * share that state, so changing a quantity early on changes the later expectations. Locators are
 * looked up again at each use, which lets the same constants serve after a reload and in the next
 * count.
 */
import { expect, type Page, test } from "@playwright/test";
import { press } from "../testing/host/alikeSales";
import { enterWorkplace } from "../testing/host/enterWorkplace";

const onlyCounts = "rol=ADMIN&turno&ventas=1&vista=PHYSICAL_INVENTORY";

const rowOf = (page: Page, product: string) => page.getByRole("row", { name: product });

test("a shelf is counted while the till sells from it", async ({ page, context }) => {
  await enterWorkplace(page, `${onlyCounts}&productos=60`);
  await expect(page.getByText("No hay inventarios finalizados aún")).toBeVisible();
  await page.getByRole("button", { name: "Nueva auditoría" }).click();
  await page.getByRole("button", { name: "Comenzar Conteo Físico" }).click();

  const finish = page.getByRole("button", { name: "Finalizar y Aplicar Ajustes a Kardex" });
  // Finishing is tried with nothing counted first, and the screen has to refuse it with a message.
  await finish.click();
  await expect(page.getByText(/^Todavía no contaste ningún producto/)).toBeVisible();

  // A reader that is held over a quantity finds its product, and counts nothing.
  const search = page.getByRole("searchbox");
  const cheese = page.getByLabel("Conteo de Queso fresco", { exact: true });
  await search.fill("queso");
  await cheese.click();
  // Keys 5 ms apart and a closing Enter imitate a barcode reader while the focus is in the
  // quantity field. The digits have to end up in the search box, and the totals have to stay at
  // zero.
  await page.keyboard.type("20000002", { delay: 5 });
  await page.keyboard.press("Enter");
  await expect(search).toHaveValue("20000002");
  await expect(page.getByText("0 faltantes / 0 sobrantes")).toBeVisible();

  const pie = page.getByLabel("Conteo de Empanada de carne", { exact: true });
  // The field starts out with the 12 the system expects. Filling in 10 makes a difference of -2.
  await expect(pie).toHaveValue("12");
  await pie.fill("10");
  // A page of the same context shares cookies and local storage with the counting tab, so both
  // work on the same shop.
  const sellingTab = await context.newPage();
  await sellingTab.goto("/");
  await press(sellingTab, /^Punto de Venta/);
  await sellingTab
    .getByRole("button", { name: /^Empanada de carne/ })
    .first()
    .click();
  for (const button of ["Pagos", "Exacto", "Validar"]) await press(sellingTab, button);
  await expect(sellingTab.getByText("Vista previa de impresión")).toBeVisible();
  await sellingTab.close();

  // Two hours of counting outlive a reload.
  await page.reload();
  await expect(page.getByText("1 producto contado")).toBeVisible();
  // This second attempt is refused too: the pie differs from the system and has no reason yet.
  await finish.click();
  await expect(page.getByText(/^Hay 1 artículos con diferencias de conteo/)).toBeVisible();
  await search.fill("20000002");
  await expect(rowOf(page, "Empanada de carne")).toHaveCount(1);
  // Still 10 - 12 = -2 after the sale. The difference belongs to the moment of counting; set
  // against the 11 left by the sale it would read -1.
  await expect(rowOf(page, "Empanada de carne")).toContainText("-2 UND");
  await page.getByLabel(/^Motivo de la diferencia/).selectOption("Vencimiento / Caducidad");
  await finish.click();
  const question = page.getByRole("dialog", { name: "¿Finalizar el conteo?" });
  // 60 products less the one counted. Uncounted products don't block the finish, they are just
  // announced.
  await expect(question).toContainText("Quedan 59 productos sin contar");
  await press(page, "Finalizar conteo");

  const record = page.getByRole("dialog", { name: /^Acta de Conformidad: INV-\d{4}-0001$/ });
  await expect(record.getByText("Detalle de Productos Ajustados (1 de 60)")).toBeVisible();
  // The record shows one product of 60 on screen, and this event makes it lay out the full list.
  // Dispatching it by hand avoids opening a real print dialog.
  await page.evaluate(() => dispatchEvent(new Event("beforeprint")));
  // count() reads once and doesn't wait, so the rows must be in place as soon as the event has
  // been handled. That is 60 products and one row besides.
  expect(await record.getByRole("row").count()).toBe(61); // paper shows all of it
  await expect(record.getByRole("row", { name: "Ciabatta" }).first()).toContainText("Sin contar");
  await page.evaluate(() => dispatchEvent(new Event("afterprint")));
  await record.getByRole("button", { name: "Entendido" }).click();
  await expect(page.getByText("1 auditoría(s) registrada(s)")).toBeVisible();

  await page.getByRole("button", { name: "Conteo en curso" }).click();
  // The -2 is applied to the stock as it is now: 12 - 1 sold - 2 missing = 9. Setting the stock to
  // the counted 10 would have brought the sold pie back.
  await expect(pie).toHaveValue("9"); // 10 on the shelf, and one was sold since
});

test.describe("on a phone", () => {
  // tap() fails in a context without hasTouch, so that setting is needed here and not just the
  // narrow viewport.
  test.use({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true });

  test("products are counted with the thumb", async ({ page }) => {
    await enterWorkplace(page, onlyCounts);
    await page.getByRole("button", { name: "Omitir" }).tap();
    await page.getByRole("button", { name: "Conteo en curso" }).tap();
    const product = (name: string) => page.getByRole("listitem").filter({ hasText: name });

    await product("Ciabatta").getByRole("button", { name: "Contar" }).tap();
    const sheet = page.getByRole("dialog", { name: "Conteo de Ciabatta" });
    await expect(sheet.getByText("42 UND", { exact: true })).toBeVisible();
    // The keys build the number digit by digit: 4, then 0, gives 40, two short of the 42 in the
    // system.
    for (const key of ["4", "0"]) await sheet.getByRole("button", { name: key }).tap();
    await expect(sheet.getByText("Diferencia -2 UND")).toBeVisible();
    await sheet.getByRole("button", { name: "Listo" }).tap();
    await expect(product("Ciabatta")).toContainText("Falta el motivo de la diferencia");

    await product("Gaseosa").getByRole("button", { name: "Contar" }).tap();
    const boxes = page.getByRole("dialog", { name: "Conteo de Gaseosa 500 ml" });
    await boxes.getByLabel("Caja cerrados").fill("0");
    // Loose units may exceed a full box of 24; they are added up as typed and not carried over
    // into boxes.
    await boxes.getByLabel("Sueltas").fill("25");
    await expect(boxes.getByText("0 x24 + 25 = 25 unidades")).toBeVisible();
    await boxes.getByRole("button", { name: "Listo" }).tap();

    await product("Croissant").getByRole("button", { name: "Contar" }).tap();
    // Confirming without typing a number accepts the quantity shown and still counts the product
    // as checked.
    await page.getByRole("button", { name: "Listo" }).tap(); // there are as many as it shows
    await expect(product("Croissant")).toContainText("Conforme");
    await expect(product("Croissant")).not.toContainText("Sin contar");

    // Replaces the 40 counted earlier with the system's 42. The difference disappears, so the
    // missing reason no longer stands in the way of finishing.
    await page.getByRole("button", { name: "Marcar Ciabatta conforme al sistema" }).tap();
    await page.getByRole("button", { name: "Finalizar y aplicar ajustes" }).tap();
    await page.getByRole("button", { name: "Finalizar conteo" }).tap();
    const record = page.getByRole("dialog", { name: /^Acta de Conformidad/ });
    await expect(record.getByRole("list", { name: "Productos ajustados" })).toContainText(
      "Sistema 42 · Físico 42",
    );
  });
});

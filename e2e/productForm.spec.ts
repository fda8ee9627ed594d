/*
 * Tries out the product form in a demo grocery, from the first field to the sale at the till. The
 * longest test creates four products of different kinds through one helper and then sells them, so
 * that the running total proves that prices, codes and sizes were stored as typed. The others look
 * at how number fields react to clicks, at a picture that is refused to anything but an image
 * request, and at categories that change while a form is open. Codes are read as a scanner would
 * send them, into whatever has the focus.
 */
import { expect, type FileChooser, type Locator, type Page, test } from "@playwright/test";
import { enterWorkplace } from "../testing/host/enterWorkplace";
import { readCodes } from "../testing/readCodes";

/** Opens the catalogue of a grocery without internet, whose till is open. */
async function openCatalogue(page: Page) {
  await enterWorkplace(page, "rol=ADMIN&turno&tipo=BODEGA");
  await page.getByRole("button", { name: /^Productos & Precios/ }).click();
}

/** Fills the form for a new product and saves it. */
async function create(page: Page, fill: (form: Locator) => Promise<void>) {
  // The callback gets the open form and must leave it valid, since the form has to close after the
  // last press here. It may press the same button itself before that to see an error, as a refused
  // form stays open.
  await page.getByRole("button", { name: "Nuevo Producto" }).click();
  const form = page.getByRole("dialog", { name: "Nuevo Producto para la Venta" });
  await fill(form);
  await form.getByRole("button", { name: "Crear Producto" }).click();
  await expect(form).toBeHidden();
}

/**
 * Shared by the forms and the till. Two of them are also typed into a second product on purpose,
 * to see them refused.
 */
const codes = {
  biscuit: "7750001000011",
  box: "7750001000028",
  olives: "7750001000035",
  small: "7750001000042",
};

test("new products are sold by touch and by code: with a photo, in a box, by weight, in sizes", async ({
  page,
}) => {
  await openCatalogue(page);
  await create(page, async (form) => {
    // Saving the empty form has to name the missing field and put the focus into it. The rest is
    // filled in afterwards in the same form.
    await form.getByRole("button", { name: "Crear Producto" }).click();
    await expect(form.getByLabel("Nombre del Producto *")).toHaveAccessibleDescription(
      "El nombre del producto es obligatorio.",
    );
    await expect(form.getByLabel("Nombre del Producto *")).toBeFocused();
    await form.getByLabel("Nombre del Producto *").fill("Galleta");
    // The digits must not end up in the name but become the product's code. That they do is seen
    // later: the box is refused this code, and reading it at the till sells a biscuit.
    await readCodes(page, [codes.biscuit]); // while the name has the focus
    await expect(form.getByLabel("Nombre del Producto *")).toHaveValue("Galleta");
    // Typed with a comma. The till later charges 3.00 for two, so it was understood as 1.50.
    await form.getByLabel("Precio Venta (S/) *").fill("1,50");
    await form.getByLabel("Stock inicial (UND)").fill("10");

    const pick = async (file: Parameters<FileChooser["setFiles"]>[0]) => {
      // Waits for the file chooser before the click that opens it, or the event could pass
      // unnoticed.
      const choosing = page.waitForEvent("filechooser");
      await form.getByRole("button", { name: /^Subir archivo/ }).click();
      await (await choosing).setFiles(file);
    };
    const crop = page.getByRole("dialog", { name: "Recortar foto" });
    // A single character that claims to be a picture. It can't be drawn, so the dialog has to say
    // which formats work, and the form must still be usable after it is closed.
    await pick({ name: "foto.heic", mimeType: "image/heic", buffer: Buffer.from("?") });
    await expect(crop.getByRole("alert")).toContainText("Prueba con otra en JPG o PNG");
    await crop.getByRole("button", { name: "Cerrar" }).click();
    await pick("testing/receipts/red.jpg");
    await crop.getByLabel("Vertical").check();
    await crop.getByRole("button", { name: "Usar recorte" }).click();
    const photo = form.getByRole("img", { name: "Vista previa" });
    // The upright crop is two wide and three high: at a height of 400 the width is 266.7, rounded
    // to 267.
    await expect(photo).toHaveJSProperty("naturalHeight", 400);
    await expect(photo).toHaveJSProperty("naturalWidth", 267);
  });
  await create(page, async (form) => {
    await form.getByLabel("Nombre del Producto *").fill("Agua mineral");
    await form.getByLabel("Precio Venta (S/) *").fill("2");
    await form.getByLabel("Costo Estimado (S/)").fill("1.20");
    await form.getByRole("button", { name: "Agregar empaque" }).click();
    const box = form.getByRole("region", { name: "Empaques" });
    await box.getByLabel("Nombre").fill("Caja");
    await box.getByLabel("Unidades").fill("12");
    await box.getByLabel("Precio (S/)").fill("20");
    // Twelve units at 1.20 cost 14.40. Of the price of 20, 5.60 is left, which is 28%.
    await expect(box).toContainText("Costo del empaque: S/ 14.40 · Margen: 28%");
    // The biscuit's code on a box: a code may belong to one thing in the shop, be it a product or
    // a package. The next code is accepted and the form can be saved.
    await box.getByLabel("Código de barras").fill(codes.biscuit);
    await form.getByRole("button", { name: "Crear Producto" }).click();
    await expect(box.getByRole("alert")).toContainText("ya lo usa otro producto de la tienda");
    await box.getByLabel("Código de barras").fill(codes.box);
  });
  await create(page, async (form) => {
    await form.getByLabel("Nombre del Producto *").fill("Aceitunas");
    await form.getByLabel("Kilo").check();
    // The label follows the unit, so the field can be found under this name only after Kilo is
    // chosen.
    await form.getByLabel("Precio por Kilo (S/) *").fill("18");
    await form.getByRole("button", { name: "Opciones avanzadas" }).click();
    await form.getByLabel("Escribir cantidad").check();
    // The same rule from the other side: here a product asks for the code of a package, and the
    // message names the product that the package belongs to.
    await form.getByLabel("Código del producto").fill(codes.box);
    await form.getByRole("button", { name: "Crear Producto" }).click();
    await expect(form.getByRole("alert")).toHaveText('El codigo ya es de "Agua mineral".');
    await form.getByLabel("Código del producto").fill(codes.olives);
  });
  await create(page, async (form) => {
    await form.getByLabel("Nombre del Producto *").fill("Raspadilla");
    await form.getByRole("button", { name: "Opciones avanzadas" }).click();
    await form.getByLabel("Elegir tamaño").check();
    // With sizes, each size has its own price, and the single price must be gone.
    await expect(form.getByLabel("Precio Venta (S/) *")).toBeHidden();
    const sizes = form.getByRole("region", { name: "Tamaños" });
    const addSize = async (name: string, price: string) => {
      await sizes.getByRole("button", { name: "Agregar tamaño" }).click();
      // A new size is added at the end, so the last fields are the ones just opened. An earlier
      // size would be overwritten without this.
      await sizes.getByLabel("Nombre").last().fill(name);
      await sizes.getByLabel("Precio (S/)").last().fill(price);
    };
    await addSize("Grande", "5");
    await addSize("Chica", "3");
    // Still the last row, which is Chica. Reading this code at the till must therefore add 3.00
    // and not 5.00.
    await sizes.getByLabel("Código de barras").last().fill(codes.small);
  });

  await page.getByRole("button", { name: "Editar Galleta" }).click();
  const editing = page.getByRole("dialog", { name: "Editar Producto / Precio" });
  await editing.getByRole("button", { name: "Recortar" }).click(); // reads back what is stored
  await page.getByLabel("Cuadrada").check();
  await page.getByRole("button", { name: "Usar recorte" }).click();
  const photo = editing.getByRole("img", { name: "Vista previa" });
  // The upright crop was 267 wide, so 400 shows that the square one has replaced it.
  await expect(photo).toHaveJSProperty("naturalWidth", 400);
  await editing.getByRole("button", { name: "Guardar Cambios" }).click();
  await expect(editing).toBeHidden();

  await page.getByRole("button", { name: "Área administrativa" }).click();
  await page.getByRole("button", { name: /^Punto de Venta/ }).click();
  const total = page.getByRole("region", { name: "Ticket de Venta" }).getByText("Total:");
  // The exact match counts for plain texts such as "Agregar", which longer names could contain as
  // well. For a pattern it has no effect, and there the ^ does the work. If several buttons fit,
  // the last is taken.
  const touch = (name: string | RegExp) =>
    page.getByRole("button", { name, exact: true }).last().click();
  const biscuit = page.getByRole("button", { name: /^Galleta/ });
  await expect(biscuit.locator("img[src^='data:image/']")).toBeVisible();
  await touch(/^Galleta/);
  await readCodes(page, [codes.biscuit]);
  // One biscuit by touch and one by code: 2 × 1.50.
  await expect(total).toHaveText("Total:S/ 3.00");
  await touch(/^Caja x12/);
  await readCodes(page, [codes.box]);
  // Two boxes at 20.00 on top of 3.00. The box is charged at its own price, not at 12 × 2.00.
  await expect(total).toHaveText("Total:S/ 43.00");
  await touch(/^Aceitunas/);
  await touch("1/2 kg");
  await touch("Agregar");
  // Half a kilo at 18.00 adds 9.00.
  await expect(total).toHaveText("Total:S/ 52.00");
  await readCodes(page, [codes.olives]);
  // By code there is no question about the weight: a whole kilo is added, 18.00.
  await expect(total).toHaveText("Total:S/ 70.00");
  await touch(/^Raspadilla/);
  await page
    .getByRole("dialog")
    .getByRole("button", { name: /^Grande/ })
    .click();
  await readCodes(page, [codes.small]);
  // Grande by touch adds 5.00 and Chica by code 3.00: 70 + 5 + 3.
  await expect(total).toHaveText("Total:S/ 78.00");
});

test("a number is typed over, until a second click places the cursor", async ({ page }) => {
  await openCatalogue(page);
  await page.getByRole("button", { name: "Nuevo Producto" }).click();
  const form = page.getByRole("dialog", { name: "Nuevo Producto para la Venta" });
  const cost = form.getByLabel("Costo Estimado (S/)");
  // The first click selects what is in the field, so the 5 replaces it and is not put beside it.
  await cost.click();
  await readCodes(page, [codes.biscuit]); // its digits are taken out again
  await page.keyboard.type("5");
  await expect(cost).toHaveValue("5");
  // The second click drops the selection and sets the cursor, so ".20" continues the 5. Were the
  // number still selected, only ".20" would be left.
  await cost.click();
  await page.keyboard.type(".20");
  await expect(cost).toHaveValue("5.20");

  const stock = form.getByLabel("Stock inicial (UND)");
  await stock.focus(); // as a dialog does that begins with a number
  // The field already has the focus, yet this is the first click into it and has to select the
  // number all the same.
  await stock.click();
  await page.keyboard.type("12");
  await expect(stock).toHaveValue("12");

  // Who adds a missing digit to a code keeps the others.
  const sunatCode = form.getByLabel("Código de producto SUNAT");
  await sunatCode.fill("5018190");
  // Takes the focus away, so that the next click into the code is a first one again. A code is no
  // number to be typed over: the 5 is added to the seven digits.
  await stock.click();
  await sunatCode.click();
  await page.keyboard.type("5");
  await expect(sunatCode).toHaveValue("50181905");
});

test("a site that gives its pictures to pages alone gives them here, too", async ({ page }) => {
  // Sent with both answers, so that the refusal comes from the status 403 alone and not from a
  // missing permission for other origins.
  const open = { "access-control-allow-origin": "*" };
  await page.route("https://fotos.test/**", (route) =>
    route.request().resourceType() === "image"
      ? route.fulfill({ path: "testing/receipts/red.jpg", headers: open })
      : route.fulfill({ status: 403, headers: open }),
  );
  await openCatalogue(page);
  await page.getByRole("button", { name: "Nuevo Producto" }).click();
  await page.getByRole("button", { name: "Buscar en línea" }).click();
  const search = page.getByRole("dialog", { name: "Buscar Imagen en Google" });
  await search.getByLabel("Enlace de la imagen").fill("https://fotos.test/pan.jpg");
  await search.getByRole("button", { name: "Cargar" }).click();
  // The picture can only have come through an image request, because any other kind is answered
  // with 403.
  await expect(search.getByRole("button", { name: "Asignar esta Foto" })).toBeVisible();
});

test("categories are tidied behind a form that is half filled", async ({ page }) => {
  await openCatalogue(page);
  await page.getByRole("button", { name: "Editar Gaseosa 500 ml" }).click();
  const form = page.getByRole("dialog", { name: "Editar Producto / Precio" });
  // Changed but not saved. The price has to be still there after all that happens in the dialog on
  // top.
  await form.getByLabel("Precio Venta (S/) *").fill("3.80");
  await form.getByRole("button", { name: "Editar categorías" }).click();

  const categories = page.getByRole("dialog", { name: "Categorias" });
  await categories.getByRole("button", { name: "Renombrar Bebidas" }).click();
  const newName = categories.getByLabel("Nuevo nombre para Bebidas");
  // Without capital and accent it is still the same name as "Lácteos". The dialog must see that
  // before anything is renamed.
  await newName.fill("lacteos");
  await expect(newName).toHaveAccessibleDescription(/^Ya existe "Lácteos"/);
  await newName.fill("Refrescos");
  await categories.getByRole("button", { name: "Guardar nombre" }).click();
  await expect(categories.getByRole("status")).toHaveText(
    'Renombrada: 2 productos ahora en "Refrescos".',
  );
  await categories.getByRole("button", { name: "Eliminar Panes" }).click();
  // Panes still has products, so they need a new category before it can go. Snacks, further down,
  // is removed without such a question.
  await categories.getByLabel("Mover productos a").selectOption("Pan Dulce");
  await categories.getByRole("button", { name: "Mover y eliminar" }).click();
  await expect(categories.getByRole("status")).toHaveText(
    'Eliminada: 2 productos ahora en "Pan Dulce".',
  );
  await categories.getByRole("button", { name: "Quitar Snacks" }).click();
  await expect(categories.getByText("Snacks")).toBeHidden();
  await categories.getByRole("button", { name: "Cerrar" }).click();

  await expect(form.getByLabel("Precio Venta (S/) *")).toHaveValue("3.80");
  // The product was in Bebidas. The open form has to follow the new name, or saving it would bring
  // the old one back.
  await expect(form.getByRole("button", { name: "Refrescos" })).toHaveAttribute(
    "aria-pressed",
    "true",
  );
  await expect(form.getByRole("button", { name: "Snacks" })).toBeHidden();
  // Neither the capital nor the last letter is there, and the existing category is offered all the
  // same instead of a near double.
  await form.getByLabel("Categoría", { exact: true }).fill("refresco");
  await expect(form.getByText('Ya existe la categoría "Refrescos".')).toBeVisible();
  await form.getByRole("button", { name: "Usar Refrescos" }).click();
  await form.getByRole("button", { name: "Guardar Cambios" }).click();
  // One row shows both changes: the category renamed from the dialog and the price typed before it
  // was opened.
  await expect(page.getByRole("row", { name: /Gaseosa 500 ml/ })).toContainText(/Refrescos.*3\.80/);
});

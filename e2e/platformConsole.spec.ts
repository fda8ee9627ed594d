/*
 * Drives the console of the platform's owner against a backend made of intercepted requests:
 * businesses, modules, tax rate, closing, base catalogue, activity log and till health. Most tests
 * go through openConsole, which installs the answers, enters the console and hands back the
 * questions the page sent, so a test can check both the screen and the request behind it.
 * Playwright tries the route registered last first, so a test overrides one of these answers by
 * adding its own route after openConsole. Routes needed from the first request on have to be
 * registered before entering.
 */
import { expect, type Page, test } from "@playwright/test";
import { enterWorkplace } from "../testing/host/enterWorkplace";

/**
 * The second entry points to the first through parentTenantId, so the two make one business with
 * two stores and share a row in the list. The module list of the bakery matters to the tests:
 * switching off WASTE has to leave POS and SALES.
 */
const businesses = [
  {
    id: "bakery",
    tradeName: "Panadería Ñaña",
    businessName: "NAÑA SAC",
    taxId: "20100070970",
    businessType: "PANADERIA",
    activeModules: ["POS", "SALES", "WASTE"],
  },
  {
    id: "branch-2",
    parentTenantId: "bakery",
    tradeName: "Panadería Ñaña",
    businessName: "NAÑA SAC",
    storeName: "Tienda Surco",
  },
  { id: "trial", tradeName: "Bodega Ensayo", businessName: "ENSAYO", isSandbox: true },
];

/** The backend of whoever runs the platform. Answers what was asked of it, by procedure. */
async function openConsole(page: Page, answers: Readonly<Record<string, unknown>> = {}) {
  // Holds the body of the latest call for a procedure; a repeated call overwrites the earlier one.
  // The object is returned while still empty or half filled and keeps filling as the page asks.
  const asked: Record<string, unknown> = {};
  // The answers of a test come last and replace the defaults of the same name. A null is an answer
  // too, since the lookup below asks whether the key exists and not what it holds.
  const known: Readonly<Record<string, unknown>> = {
    platform_list_tenants: businesses,
    platform_list_other_businesses: [],
    platform_test_domain: null,
    waiting_devices: [],
    platform_sync_health: { devices: [{ terminalId: "till", pendingSales: 3 }], openAlerts: [] },
    platform_list_audit: [],
    ...answers,
  };
  await page.route("**/rest/v1/rpc/*", (route) => {
    const name = new URL(route.request().url()).pathname.split("/").at(-1) ?? "";
    // A procedure without an entry fails like a broken connection and is not recorded. To read the
    // question sent to a procedure, a test must therefore give it an answer, even if that is null.
    if (!(name in known)) return route.abort();
    asked[name] = route.request().postDataJSON();
    return route.fulfill({ json: known[name] });
  });
  // The till belongs to the branch, not to the main business, and its id matches the terminalId in
  // the sync health above. That match is what links the 3 pending sales to this device.
  const till = { id: "till", tenant_id: "branch-2", device_name: "Caja 1", status: "APPROVED" };
  await page.route("**/rest/v1/terminals?*", (route) => route.fulfill({ json: [till] }));
  // Comes after the routes, so that the requests the console sends on opening already find their
  // answers.
  await enterWorkplace(page, "rol=SUPERADMIN&vista=SUPERADMIN");
  return asked;
}

test("the platform's owner finds a business and decides its modules and its tax rate", async ({
  page,
}) => {
  // Serves twice: as the backend's reply to saving and as the schedule the page is expected to
  // send. A null validUntil is a period left open at the end.
  const schedule = [{ validFrom: "2026-07-01", validUntil: null, rate: "10.5" }];
  const asked = await openConsole(page, {
    platform_set_modules: null,
    platform_set_igv_schedule: schedule,
  });
  // Typed without capitals, accent or tilde, and it still has to find Panadería Ñaña.
  await page.getByRole("searchbox").fill("panaderia nana");
  const row = page.getByRole("row", { name: /Panadería Ñaña/ });
  await expect(row).toContainText("2 tiendas");
  // Opened from the keyboard, the menu must move the focus to its first action, so that a second
  // Enter starts it without a mouse.
  await row.getByRole("button", { name: /^Mas acciones/ }).press("Enter");
  await expect(row.getByRole("button", { name: "Modulos" })).toBeFocused();
  await page.keyboard.press("Enter");
  const modules = page.getByRole("dialog", { name: "Modulos Habilitados · Panadería Ñaña" });
  await modules.getByRole("checkbox", { name: /Mermas/ }).click();
  await modules.getByRole("button", { name: "Guardar Modulos Habilitados" }).click();
  await expect(modules).toBeHidden();
  // The whole remaining list is sent, not the module that changed, and it goes to the main
  // business.
  expect(asked.platform_set_modules).toEqual({
    p_tenant_id: "bakery",
    p_modules: ["POS", "SALES"],
  });

  await row.getByRole("button", { name: /^Panadería Ñaña/ }).click();
  const drawer = page.getByRole("dialog", { name: "Detalle de Panadería Ñaña" });
  await expect(drawer.getByRole("region", { name: "Modulos (2)" })).toBeVisible();
  await expect(drawer.getByRole("button", { name: "Ingresar a Tienda Surco" })).toBeVisible();
  // The device was registered under the branch, yet it is counted in the drawer of the parent,
  // labelled with its store.
  await expect(drawer.getByRole("region", { name: "Equipos (1)" })).toContainText("Tienda Surco");
  const rate = drawer.getByRole("region", { name: "Tasa de IGV" });
  await rate.getByRole("button", { name: "Cambiar" }).click();
  await rate.getByRole("button", { name: "Agregar periodo" }).click();
  await rate.getByLabel("Periodo 1, desde").fill("2026-07-01");
  // Typed with a decimal comma; the request further down has to carry it as the string 10.5.
  await rate.getByLabel("Periodo 1, tasa").fill("10,5");
  const save = rate.getByRole("button", { name: "Guardar tasa" });
  // The period is complete at this point, but without a reason the rate can't be saved.
  await expect(save).toBeDisabled();
  // Closing with unsaved changes asks first. After choosing to go on editing, the period typed
  // before must still be there, as it isn't filled in again and is expected in the request.
  await drawer.getByRole("button", { name: "Cerrar", exact: true }).click();
  await page.getByRole("button", { name: "Seguir editando" }).click();
  await rate.getByLabel(/^Motivo/).fill("Ley 31556");
  await save.click();
  await expect(save).toBeHidden();
  await expect(rate).toContainText("10.5 %");
  expect(asked.platform_set_igv_schedule).toEqual({
    p_tenant_id: "bakery",
    p_schedule: schedule,
    p_reason: "Ley 31556",
  });
});

test("a business that has no list of modules keeps all but the one that is switched off", async ({
  page,
}) => {
  const asked = await openConsole(page, {
    platform_list_tenants: [{ id: "shop", tradeName: "Panadería Ana" }], // older ones name no trade
    platform_set_modules: null,
  });
  await page.getByRole("button", { name: "Mas acciones de Panadería Ana" }).click();
  await page.getByRole("button", { name: "Modulos" }).click();
  const modules = page.getByRole("dialog", { name: "Modulos Habilitados · Panadería Ana" });
  // With neither a trade nor a module list to go by, the table module is shown switched off, while
  // the request below proves that others, such as COMBOS, count as switched on.
  await expect(modules.getByRole("checkbox", { name: /Salon de Mesas/ })).not.toBeChecked();
  await modules.getByRole("checkbox", { name: /Mermas/ }).click();
  await modules.getByRole("button", { name: "Guardar Modulos Habilitados" }).click();
  await expect(modules).toBeHidden();
  const { p_modules } = asked.platform_set_modules as { p_modules: string[] };
  // Saving turns the missing list into an explicit one. Just a few members are checked, so a new
  // module doesn't break the test.
  expect(p_modules).toEqual(expect.arrayContaining(["COMBOS", "PRODUCTION"]));
  expect(p_modules).not.toContain("WASTE");
});

test("a business is closed only by its exact name and the right password, knowing what its tills hold back", async ({
  page,
}) => {
  const asked = await openConsole(page);
  // The sign-in service turns down the password whatever is typed, so the test doesn't depend on
  // which one is right.
  await page.route("**/auth/v1/token?*", (route) =>
    route.fulfill({ status: 400, json: { code: "invalid_credentials", message: "no" } }),
  );
  await page.getByRole("button", { name: "Mas acciones de Panadería Ñaña" }).click();
  await page.getByRole("button", { name: "Cerrar negocio" }).click();
  const closing = page.getByRole("dialog", { name: "Cerrar negocio · Panadería Ñaña" });
  // The 3 is pendingSales from the sync health answer. The till is the branch's, so the warning
  // for a business takes in the tills of its stores.
  await expect(closing).toContainText('"Caja 1": Atención: esta caja tiene 3 ventas');
  const close = closing.getByRole("button", { name: "Cerrar negocio" });
  await closing.getByLabel(/^Su contraseña/).fill("una buena clave"); // as this computer knows it
  // Differs from the real name in capitals alone, and that is enough to keep the button disabled,
  // unlike in the search of the list.
  await closing.getByLabel("Nombre del negocio").fill("panadería ñaña");
  await expect(close).toBeDisabled();
  await closing.getByLabel("Nombre del negocio").fill("Panadería Ñaña");
  await close.click();
  await expect(closing.getByText("Contraseña incorrecta. No se hizo ningun cambio.")).toBeVisible();
  expect(asked).not.toHaveProperty("close_store");
});

test("in the base catalogue a suggested code is confirmed, and a scanned one takes its place", async ({
  page,
}) => {
  // What both products have in common: no barcode and nothing verified. Milk gets a suggested code
  // on top, butter doesn't.
  const item = {
    ...{ pack: "PE_RETAIL", category: "Lácteos", unit: "UND", price: 4, cost_price: 3 },
    ...{ barcode: null, barcode_verified: false, has_image: false },
  };
  const changes: unknown[] = [];
  await page.route("**/rest/v1/catalog_pack_items?*", (route) => {
    // Reads get the same two rows whatever has been written before. Other methods are taken as
    // changes and kept in order of arrival.
    if (route.request().method() === "GET") {
      const milk = { suggested_barcode: "7751271021975", suggested_source: "OFF" };
      return route.fulfill({
        json: [
          { ...item, id: "milk", name: "Leche", ...milk },
          { ...item, id: "butter", name: "Mantequilla" },
        ],
      });
    }
    changes.push(route.request().postDataJSON());
    return route.fulfill({ json: [{ id: "milk" }] });
  });
  await openConsole(page);
  await page.getByRole("button", { name: "Catalogo base" }).click();
  await page.getByRole("button", { name: "Codigo sugerido", exact: true }).click();
  const milk = page.getByRole("article", { name: "Leche" });
  // Butter has no suggestion, so the filter leaves milk alone.
  await expect(page.getByRole("article")).toHaveCount(1);
  await expect(milk).toContainText("Sugerido por Open Food Facts");
  await milk.getByRole("button", { name: /^Es el mismo producto/ }).click();
  await expect(milk).toBeHidden(); // nothing is left to confirm

  await page.getByRole("button", { name: "Todos" }).click();
  await milk.getByRole("button", { name: "Cambiar código de Leche" }).click();
  // The line break at the end is typed as Enter, which is how a reader finishes a code and what
  // submits the field here.
  await milk.getByLabel("Codigo de barras de Leche").pressSequentially("7750182006088\n");
  await expect(milk.getByText("7750182006088")).toBeVisible();
  const checked = { barcode_verified: true };
  // Both changes mark the code as verified, but the source differs: the accepted suggestion keeps
  // OFF, the scanned code becomes MANUAL. The exact comparison also rules out further writes.
  expect(changes).toEqual([
    { ...checked, barcode: "7751271021975", barcode_source: "OFF" },
    { ...checked, barcode: "7750182006088", barcode_source: "MANUAL" },
  ]);
});

test("whom the backend no longer takes for the platform's owner has to sign in again", async ({
  page,
}) => {
  // Goes without openConsole, because here the platform's procedures have to fail from the first
  // request on.
  await page.route("**/rest/v1/rpc/platform_*", (route) =>
    route.fulfill({ status: 400, json: { message: "Solo la plataforma puede hacer esto." } }),
  );
  await enterWorkplace(page, "rol=SUPERADMIN&vista=SUPERADMIN");
  await expect(page.getByRole("button", { name: "Iniciar Sesión" })).toBeVisible();
});

test("the log follows its filters, page by page, and an overtaken answer never comes over a newer one", async ({
  page,
}) => {
  const now = Date.now();
  const line = (id: number, more: object = {}) => ({
    ...{ id: String(id), created_at: new Date(now - id * 60_000).toISOString() },
    ...{
      action: "TENANT_MODULES",
      tenant_name: "Panadería Ñaña",
      actor_email: null,
      after_data: null,
    },
    ...more,
  });
  // 62 lines make a full page of 50 and a rest of 12, enough to need the button for more exactly
  // once.
  const lines = Array.from({ length: 62 }, (_, index) => line(index));
  const removal = line(3, {
    ...{ action: "DEVICE_STATUS", actor_email: "ana@naña.pe", after_data: { status: "REVOKED" } },
  });
  // This answer feeds the recent activity in the drawer of a business at the end of the test. The
  // log itself asks platform_list_audit_page, which is routed separately below.
  await openConsole(page, { platform_list_audit: [removal] });

  // A list instead of the record from openConsole, because the number and order of the questions
  // matter here.
  const asked: Record<string, unknown>[] = [];
  let answerSlowOne = () => {};
  // The promise hands its resolve function out, so the test decides when the held answer may
  // leave.
  const slowOne = new Promise<void>((resolve) => {
    answerSlowOne = resolve;
  });
  await page.route("**/rpc/platform_list_audit_page", async (route) => {
    const question = route.request().postDataJSON();
    asked.push(question);
    // A question with a search text waits here until it is released, while later ones are answered
    // at once. That puts the answers out of order on purpose.
    if (question.p_search) {
      await slowOne;
      return route.fulfill({ json: [line(1, { tenant_name: "Bodega Lenta" })] });
    }
    if (question.p_actions) return route.fulfill({ json: [removal] });
    return route.fulfill({ json: question.p_before_id ? lines.slice(50) : lines.slice(0, 50) });
  });
  await page.getByRole("button", { name: "Actividad" }).click();
  const log = page.getByRole("main");
  await expect(log.getByRole("listitem")).toHaveCount(50);
  await log.getByRole("button", { name: "Ver mas" }).click();
  await expect(log.getByRole("listitem")).toHaveCount(62);
  await expect(log.getByRole("button", { name: "Ver mas" })).toBeHidden();
  // The next page is asked for by the id and time of the last line shown, index 49 of the first
  // 50, and not by a page number.
  expect(asked[1]).toMatchObject({ p_before_id: "49", p_before_at: lines[49]?.created_at });

  await log.getByRole("searchbox").pressSequentially("len");
  // Three keys, but one more question after the two pages: the log waits for the typing to pause
  // and then sends the whole text.
  await expect.poll(() => asked.length).toBe(3);
  expect(asked[2]).toMatchObject({ p_search: "len" });
  await log.getByRole("searchbox").fill("");
  await log.getByRole("group", { name: "Tipo" }).getByRole("button", { name: "Equipos" }).click();
  await expect(log.getByRole("listitem")).toHaveText([/Estado de equipo.*REVOKED.*ana@naña.pe/]);
  // The wait is set up before the answer is released, otherwise the response could pass unnoticed.
  // The optional chaining covers requests without a body, for which postDataJSON gives null.
  const late = page.waitForResponse(
    (response) => response.request().postDataJSON()?.p_search === "len",
  );
  answerSlowOne();
  // Waits until the body has arrived as well, so the checks that follow look at the log after the
  // late answer came in.
  await (await late).finished();
  await expect(log.getByText("Bodega Lenta")).toBeHidden();
  await expect(log.getByRole("listitem")).toHaveCount(1);

  await page.getByRole("button", { name: /^Negocios/ }).click();
  await page.getByRole("button", { name: /^Panadería Ñaña/ }).click();
  const recent = page.getByRole("region", { name: "Actividad reciente" });
  await expect(recent.getByRole("listitem")).toHaveText([/Estado de equipo ?REVOKED ?ana@naña.pe/]);
});

test("tills in trouble come first, and what is known of them stays when the cloud fails", async ({
  page,
}) => {
  const now = Date.now();
  const ago = (minutes: number) => new Date(now - minutes * 60_000).toISOString();
  // Thirty tills that reported 2 minutes ago. The one with the alert, till-29, is the last in the
  // answer, so finding it first on screen shows that the page sorts them.
  const devices = Array.from({ length: 30 }, (_, index) => ({
    ...{ terminalId: `till-${index}`, deviceName: `Caja ${index + 10}`, tenantId: "bakery" },
    ...{ tradeName: "Panadería Ñaña", reportedAt: ago(2), lastPushMs: 0 },
  }));
  const alert = { kind: "SALES_STUCK", terminalId: "till-29", openedAt: ago(130) };
  const stores = [{ tenantId: "bakery", tradeName: "Panadería Ñaña", lastSyncAt: ago(1500) }];
  await openConsole(page, {
    platform_metrics: { stores, modules: [{ module: "POS", tenants: 1 }] },
    platform_sync_health: { devices, openAlerts: [alert] },
  });
  await page.getByRole("button", { name: "Metricas" }).click();
  await expect(page.getByText("1 de 1")).toBeVisible();
  const tills = page.getByRole("article");
  await expect(tills).toHaveCount(12);
  // 130 minutes are shown as 2 h, rounded down to whole hours.
  await expect(tills.first()).toContainText("Ventas sin subir (desde hace 2 h)");
  // Tills come 12 at a time: 30 - 12 = 18 remain, then 6, then none.
  await page.getByRole("button", { name: "Ver mas (18 restantes)" }).click();
  await page.getByRole("button", { name: "Ver mas (6 restantes)" }).click();
  await expect(tills).toHaveCount(30);
  // 29 are the tills without an alert. Changing the filter starts again at 12 instead of keeping
  // the 30 already opened.
  await page.getByRole("button", { name: "Al dia (29)" }).click();
  await expect(tills).toHaveCount(12);

  // The failures add up, since the first aborted route stays in place for the second round: one
  // notice, then two.
  for (const [procedure, problems] of [
    ["platform_metrics", 1],
    ["platform_sync_health", 2],
  ] as const) {
    await page.route(`**/rpc/${procedure}`, (route) => route.abort());
    await page.getByRole("button", { name: "Actualizar" }).click();
    await expect(page.getByRole("alert").filter({ hasText: "Sin conexión" })).toHaveCount(problems);
    // The filtered tills have to stay on screen even after their own source, platform_sync_health,
    // has failed.
    await expect(tills).toHaveCount(12);
  }
});

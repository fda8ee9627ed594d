import { expect, type Page, test } from "@playwright/test";
import { installAndroidHost, installDesktopHost } from "../testing/host/playwrightHosts";

const answers = (page: Page) => page.getByRole("list", { name: "Respuestas" });
const ask = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click();

test.describe("in the desktop shell", () => {
  test("the till keeps its identity, opens links outside and prints raw bytes", async ({
    page,
  }) => {
    const host = await installDesktopHost(page);
    await page.goto("/testing/pages/devicePage.html");

    await ask(page, "Identidad");
    const identity = /Identidad: \{"deviceId":"[0-9a-f-]{36}","secret":"[\w-]{43}"\}/;
    await expect(answers(page)).toHaveText(identity);
    const before = await answers(page).textContent();
    await page.reload();
    await ask(page, "Identidad");
    await expect(answers(page)).toHaveText(before ?? "");

    await ask(page, "Abrir archivo del equipo");
    await ask(page, "Abrir enlace");
    await expect
      .poll(() => host.calls("open_external"))
      .toEqual([{ url: "https://wa.me/51999888777" }]);

    await ask(page, "Impresoras");
    await expect(answers(page)).toContainText('"name":"Ticketera Caja","connection":"usb"');
    await ask(page, "Imprimir");
    await expect(answers(page)).toContainText("Imprimir: ");
    expect(await host.printedText()).toBe("Pan S/ 0.30");

    await host.setFailure("printer_send", "Sin papel");
    await ask(page, "Imprimir");
    await expect(answers(page)).toContainText("Imprimir falló: Sin papel");
  });

  test("an update waits for the sale, can be hidden and comes back with a newer version", async ({
    page,
  }) => {
    await page.clock.install();
    const host = await installDesktopHost(page, { update: { version: "1.2.3" } });
    await page.goto("/testing/pages/devicePage.html");
    await page.getByRole("checkbox", { name: "Venta en curso" }).check();
    await page.clock.runFor(3100);

    const banner = page.getByText("Versión 1.2.3 disponible.");
    await expect(banner).toBeVisible();
    await ask(page, "Instalar y reiniciar");
    const alert = page.getByRole("status").getByRole("alert");
    await expect(alert).toContainText("hay una venta en curso");
    expect(await host.calls("update_install")).toEqual([]);

    await ask(page, "Ocultar");
    await expect(banner).toBeHidden();
    await ask(page, "Ver la actualización 1.2.3");
    await expect(banner).toBeVisible();
    await ask(page, "Ocultar");
    await host.setUpdate({ version: "1.2.4" });
    await page.clock.runFor(6 * 60 * 60 * 1000);
    await expect(page.getByText("Versión 1.2.4 disponible.")).toBeVisible();

    await page.getByRole("checkbox", { name: "Venta en curso" }).uncheck();
    await host.setFailure("update_install", "No hay espacio en el disco");
    await ask(page, "Instalar y reiniciar");
    await page.clock.runFor(100);
    await expect(alert).toHaveText("No hay espacio en el disco");
    await expect(page.getByRole("button", { name: "Instalar y reiniciar" })).toBeEnabled();
  });
});

test.describe("in the Android host", () => {
  test("the page is set up for it, and taps outside a field close the keyboard", async ({
    page,
  }) => {
    const host = await installAndroidHost(page);
    await page.goto("/testing/pages/devicePage.html?android");
    await expect(page.locator("html")).toHaveAttribute("data-shell", "native");
    await expect
      .poll(() => host.calls("StatusBar.setBackgroundColor"))
      .toEqual([{ color: "#FFFFFF" }]);

    await ask(page, "Quitar portada");
    await ask(page, "Quitar portada");
    await expect.poll(() => host.calls("SplashScreen.hide")).toEqual([{ fadeOutDuration: 150 }]);

    const quantity = page.getByRole("textbox", { name: "Cantidad" });
    await quantity.focus();
    await page.getByRole("button", { name: "Tecla 7" }).dispatchEvent("pointerdown");
    await expect(quantity).toBeFocused();
    expect(await host.calls("Keyboard.hide")).toHaveLength(0);
    await answers(page).dispatchEvent("pointerdown");
    await expect(quantity).not.toBeFocused();
    await expect.poll(() => host.calls("Keyboard.hide")).toHaveLength(1);
  });

  test("back button, foreground, network, printer and kiosk mode reach the application", async ({
    page,
  }) => {
    const host = await installAndroidHost(page);
    await page.goto("/testing/pages/devicePage.html?android");
    await expect.poll(() => host.listenerCount("Network", "networkStatusChange")).toBe(1);

    await host.pressBack();
    await host.setActive(false);
    await host.setConnected(false);
    await expect(answers(page).getByRole("listitem")).toHaveText(["Atrás", "Al fondo", "Sin red"]);
    await expect.poll(() => host.calls("App.minimizeApp")).toHaveLength(1);
    await ask(page, "Conectado");
    await expect(answers(page)).toContainText("Conectado: false");

    await ask(page, "Imprimir");
    await expect.poll(() => host.printedText()).toBe("Pan S/ 0.30");

    await ask(page, "Activar kiosco");
    await expect(answers(page)).toContainText(
      'Activar kiosco: {"active":true,"deviceOwner":false}',
    );
    await page.reload();
    await expect.poll(() => host.calls("ZeltoKiosk.start")).toHaveLength(1);
  });

  test("a finished file goes to the share sheet; closing it is no failure", async ({ page }) => {
    const host = await installAndroidHost(page);
    await page.goto("/testing/pages/devicePage.html?android");
    await ask(page, "Guardar archivo");
    await expect(answers(page)).toContainText('Guardar archivo: "shared"');

    const path = "exportaciones/Ventas_ enero_2025.csv";
    const content = (await host.files())[path] ?? "";
    expect(Buffer.from(content, "base64").toString()).toBe("día;total\n1;25.90\n");
    expect(await host.calls("Share.share")).toEqual([
      {
        title: "Ventas_ enero_2025.csv",
        files: [`file:///cache/${path}`],
        dialogTitle: "Guardar o enviar",
      },
    ]);

    await host.setFailure("Share.share", "Share canceled");
    await ask(page, "Guardar archivo");
    await expect(answers(page)).toContainText('Guardar archivo: "cancelled"');
  });

  test("a shared invoice waits in the host until someone may receive it", async ({ page }) => {
    const host = await installAndroidHost(page);
    await page.goto("/testing/pages/devicePage.html?android");
    await host.shareFile({ mimeType: "application/pdf", data: btoa("%PDF-") });
    await ask(page, "Vibrar");
    await expect.poll(() => host.calls("Haptics.notification")).toEqual([{ type: "SUCCESS" }]);
    expect(await host.calls("ZeltoShareTarget.consume")).toEqual([]);

    await page.getByRole("checkbox", { name: "Puede recibir" }).check();
    await expect(answers(page)).toContainText("Compartido: factura.pdf application/pdf 5");
    await host.shareFile({ mimeType: "image/jpeg", data: btoa("foto") });
    await expect(answers(page)).toContainText("Compartido: factura image/jpeg 4");
  });

  test("a host without our own plugins works like a phone that lacks them", async ({ page }) => {
    await installAndroidHost(page, {
      missingPlugins: ["ZeltoKiosk", "ZeltoPrinter", "ZeltoDevice"],
    });
    await page.goto("/testing/pages/devicePage.html?android");
    await ask(page, "Activar kiosco");
    await ask(page, "Imprimir");
    await ask(page, "Identidad");
    await expect(answers(page).getByRole("listitem")).toHaveText([
      "Activar kiosco falló: Modo kiosco no disponible en este equipo",
      "Imprimir falló: Impresion Bluetooth no disponible en este equipo",
      "Identidad: null",
    ]);
  });
});

test.describe("in a browser", () => {
  test("nothing native is asked for and files are downloaded", async ({ page }) => {
    await page.goto("/testing/pages/devicePage.html");
    await ask(page, "Vibrar");
    await ask(page, "Abrir enlace");
    await expect(answers(page)).toContainText("Abrir enlace: false");
    await expect(page.locator("html")).not.toHaveAttribute("data-shell");

    const download = page.waitForEvent("download");
    await ask(page, "Guardar archivo");
    expect((await download).suggestedFilename()).toBe("Ventas_ enero_2025.csv");
  });

  test("a screen that fails shows the incident page, and reloading goes on", async ({ page }) => {
    await page.goto("/testing/pages/devicePage.html");
    await page.evaluate(() => sessionStorage.setItem("cirvanta_current_view", "ROTA"));
    await ask(page, "Fallar");
    await expect(
      page.getByRole("heading", { name: "Se detectó una incidencia en la interfaz" }),
    ).toBeVisible();
    await expect(page.getByText("Falta el precio del pan")).toBeVisible();

    await ask(page, "Recargar Pantalla");
    await expect(page.getByRole("button", { name: "Identidad" })).toBeVisible();

    await ask(page, "Fallar");
    // The screen was open before it failed, at the address to which the button leads.
    await page.evaluate(() => history.replaceState({ view: "ROTA", overlays: 1 }, "", "/"));
    await ask(page, "Volver al Menú");
    await page.waitForURL("/");
    await expect(page.getByRole("button", { name: "Iniciar Sesión" })).toBeVisible();
    expect(await page.evaluate(() => sessionStorage.getItem("cirvanta_current_view"))).toBe("APPS");
  });

  test("the application can be installed, and the waiters' page beside it", async ({
    page,
    context,
  }) => {
    const devtools = await context.newCDPSession(page);
    for (const path of ["/", "/mozo"]) {
      await page.goto(path);
      const { manifest, errors } = await devtools.send("Page.getAppManifest");
      expect(errors).toEqual([]);
      expect(manifest).toMatchObject(
        Object.fromEntries(["id", "startUrl", "scope"].map((name) => [name, page.url()])),
      );
    }
  });

  test("a browser that may clear the records is named, and the warning can be closed", async ({
    page,
  }) => {
    await page.addInitScript(() => {
      StorageManager.prototype.persisted = async () => false;
      StorageManager.prototype.persist = async () => false;
    });
    await page.goto("/testing/pages/devicePage.html");
    await expect(page.getByRole("alert")).toContainText("Almacenamiento no protegido");
    await ask(page, "Cerrar aviso");
    await expect(page.getByRole("alert")).toBeHidden();
  });
});

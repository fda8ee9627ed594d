import { readFileSync, rmSync } from "node:fs";
import { join } from "node:path";
import { expect, type Page, test } from "@playwright/test";
import { buildServerProgram } from "../testing/backend/backendProcess";
import { freshDataFolder } from "../testing/backend/freshData";
import { signIn, waitForShop } from "../testing/host/openDemoTill";

test("a newcomer finds a till at work, a device that asks for access, a restaurant and a workshop", async ({
  page,
  context,
}) => {
  const dataFolder = await freshDataFolder();
  const program = await buildServerProgram();
  const server = await program.start(dataFolder, { args: ["--demo"] });
  const { port } = new URL(server.url);
  const { password } = JSON.parse(readFileSync(join(dataFolder, "demo.json"), "utf8"));

  await page.goto(`http://caja.localhost:${port}`);
  await expect(page.getByText("Caja 1")).toBeVisible();
  await waitForShop(page);
  await signIn(page, "rosa@espiguita.example", password);
  await expect(page.getByText("Rosa Quispe")).toBeVisible();

  await printOnTestPrinter(page, "Hola, Rosa");
  const stranger = await context.newPage();
  await stranger.goto(`${server.url}/papel`);
  await expect(stranger.getByText("Hola, Rosa")).toBeVisible();
  await stranger.goto(`http://equipo-nuevo.localhost:${port}`);
  await signIn(stranger, "diego@espiguita.example", password);
  await expect(stranger.getByText("Esperando aprobación de un administrador")).toBeVisible();
  await stranger.goto(`http://mozo.localhost:${port}`);
  await waitForShop(stranger);
  await signIn(stranger, "lucia@brasa.example", password);
  await stranger.getByRole("button", { name: "Salón" }).first().click();
  await expect(stranger.getByText("Mesas 7 + 8")).toBeVisible();
  await stranger.goto(`http://taller.localhost:${port}`);
  await waitForShop(stranger);
  await signIn(stranger, "joel@rescate.example", password);
  await stranger.getByRole("button", { name: /^Servicio técnico/ }).click();
  await expect(stranger.getByText("Comercial Andes Sur S.A.C.")).toBeVisible();
  await stranger.getByRole("button", { name: /^OS01-000072/ }).click();
  await stranger.getByRole("button", { name: "Ver desbloqueo" }).click();
  await expect(stranger.getByText("2580")).toBeVisible();

  await server.kill("SIGTERM");
  const restarted = await program.start(dataFolder, { port, args: ["--demo"] });
  await page.reload();
  await expect(page.getByText("Rosa Quispe")).toBeVisible();
  await restarted.kill("SIGTERM");
  rmSync(dataFolder, { recursive: true });
  program.remove();
});

/** Asks the till's host as the application does. */
const printOnTestPrinter = (page: Page, text: string) =>
  page.evaluate(async (line) => {
    const { __TAURI_INTERNALS__: host } = window as never as {
      __TAURI_INTERNALS__: { invoke(command: string, args?: object): Promise<never> };
    };
    const printers: { id: string; name: string }[] = await host.invoke("printer_list");
    const printerId = printers.find(({ name }) => name === "Ticketera de prueba")?.id;
    const data = Array.from(new TextEncoder().encode(`${line}\n`));
    await host.invoke("printer_send", { printerId, data });
  }, text);

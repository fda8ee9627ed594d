/*
 * Lets a till sell once, damages something while it is closed or open, and checks that it still
 * sells or says why it can't. Most tests begin with openShop, which installs the program, makes
 * the first sale and returns a function to start the same till again. They kill the till, change
 * its folder, disk or program, and start it anew. The receipt numbers are the proof: after that
 * first sale the next has to end in 000002, which a till that had lost its identity or its data
 * would not reach.
 */
import { execFileSync, spawnSync } from "node:child_process";
import {
  appendFileSync,
  copyFileSync,
  existsSync,
  mkdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  truncateSync,
  writeFileSync,
} from "node:fs";
import { join } from "node:path";
import { expect, type Page } from "@playwright/test";
import { test } from "../../testing/backend/backendFixture";
import type { TestBackend } from "../../testing/backend/testBackend";
import { freePort } from "../../testing/freePort";
import { enterCounter, openShift, press, sell } from "../../testing/host/alikeSales";
import { signIn, waitForShop } from "../../testing/host/openDemoTill";
import { letTillIn } from "../../testing/till/letTillIn";
import { openTillPage } from "../../testing/till/openTillPage";
import { startTillProgram } from "../../testing/till/tillProgram";
import { describeFile } from "../application/release";
import { Versions } from "../application/versions";
import { serverMark } from "../serverMark";

// After whatever happened to its computer overnight, the till opens in the morning and sells.

type Shop = Awaited<ReturnType<TestBackend["addDemoShop"]>>;

/** The program as the shop's server hands it out, installed in the folder of a till that has sold once. */
async function openShop(backend: TestBackend, folder = test.info().outputPath("till")) {
  const shop = await backend.addDemoShop();
  const program = test.info().outputPath("zelto");
  copyFileSync("dist/programas/zelto", program);
  appendFileSync(program, serverMark(backend.url));
  mkdirSync(folder, { recursive: true });
  // A link and not a copy, so a mark that a test later appends to the program is in this one too.
  symlinkSync(program, join(folder, "zelto"));
  // Written before the first start, so the till opens as a device the shop already knows and needs
  // no sign-in or admission.
  writeFileSync(join(folder, "identidad.json"), JSON.stringify(shop.till));

  // Each start uses the same port, because a browser keeps its data by origin and the port is part
  // of that. On another port the page would find nothing of its earlier sales.
  const usualPort = freePort();
  const open = async (at = folder, port = usualPort) => {
    const till = startTillProgram(program, { folder: at, port });
    return { till, page: await openTillPage(till) };
  };
  const { till, page } = await open();
  await waitForShop(page);
  await enterCounter(page, shop.cashier, shop.password);
  await openShift(page);
  await sell(page);
  return { shop, folder, open, till, page };
}

/**
 * Opens no shift: the one from openShop has to outlast the restart.
 */
async function sellAgain(page: Page, { cashier, password }: Shop): Promise<string> {
  await enterCounter(page, cashier, password);
  return sell(page);
}

test("a version that doesn't start gives way to the one before", async ({ backend }) => {
  const { shop, folder, open, till, page } = await openShop(backend);
  // The page has a root element but its script doesn't exist, so nothing ever calls the host. Some
  // seconds after loading, the page script finds that out and shows the message expected below.
  const broken = Buffer.from(
    '<html><head></head><body><div id="root"></div><script type="module" src="/assets/missing.js"></script></body></html>',
  );
  const files = [describeFile("index.html", broken)];
  await new Versions(folder).take({ files, read: async () => broken });
  await page.reload();
  await expect(page.locator("body")).toHaveText(/Ciérralo y vuelve a abrirlo/);
  await till.kill();
  const again = await open();
  expect(await sellAgain(again.page, shop)).toMatch(/-000002$/);
  await again.till.kill();
});

test("a damaged file of the application is replaced", async ({ backend }) => {
  const { shop, folder, open, till } = await openShop(backend);
  await till.kill();
  const version = new Versions(folder).current() ?? "";
  // Takes the path without its leading slash or dot, so "./assets/a.js" gives "assets/a.js", which
  // can be joined to the version's folder.
  const [, script = ""] =
    /src="\.?\/(assets\/[^"]+)"/.exec(readFileSync(join(version, "index.html"), "utf8")) ?? [];
  // Without a length this cuts the file to zero bytes: it is still there, but holds no code.
  truncateSync(join(version, script));
  // The browser could otherwise run the script from its cache, and the damage would not show.
  rmSync(join(folder, "navegador/Default/Cache"), { recursive: true, force: true });

  const opened = await open();
  await expect(opened.page.locator("body")).toHaveText(/Ciérralo y vuelve a abrirlo/);
  await opened.till.kill();
  const again = await open();
  expect(await sellAgain(again.page, shop)).toMatch(/-000002$/);
  await again.till.kill();
});

test("a disk that is full leaves room for the till", async ({ backend }) => {
  test.skip(process.getuid?.() !== 0, "Only root can make a small disk.");
  const disk = makeDisk("400m");
  try {
    const { shop, folder, open, till } = await openShop(backend, join(disk, "till"));
    await till.kill();
    fill(disk, "film");
    expect(existsSync(join(folder, "reserva"))).toBe(true);
    const opened = await open();
    expect(await sellAgain(opened.page, shop)).toMatch(/-000002$/);
    await opened.till.kill();
  } finally {
    // With -l the disk is detached even while a process still has files open on it, where an
    // ordinary umount would fail as busy.
    execFileSync("umount", ["-l", disk]);
  }
});

test("a disk without any room is named as the reason", () => {
  test.skip(process.getuid?.() !== 0, "Only root can make a small disk.");
  const disk = makeDisk("1m");
  try {
    fill(disk, "film");
    const env = { ...process.env, TILL_FOLDER: disk, TILL_PORT: freePort() };
    // spawnSync waits for the end, so the program has to give up by itself and not stay open
    // without a folder to write in.
    const { status, stderr } = spawnSync(process.execPath, ["dist/till/main.cjs"], { env });
    expect([status, String(stderr)]).toEqual([1, expect.stringContaining("El disco está lleno")]);
  } finally {
    execFileSync("umount", ["-l", disk]);
  }
});

/**
 * A file system in memory with a fixed size, so filling it touches no real disk. The folder has a
 * fixed name and mkdirSync refuses an existing one, so a test can make only one.
 */
function makeDisk(size: string): string {
  const disk = test.info().outputPath("disk");
  mkdirSync(disk);
  execFileSync("mount", ["-t", "tmpfs", "-o", `size=${size}`, "tmpfs", disk]);
  return disk;
}

/**
 * dd gets no count and writes until it fails. The expected error therefore proves that the disk is
 * full.
 */
const fill = (disk: string, name: string) =>
  expect(() =>
    execFileSync("dd", ["if=/dev/zero", `of=${join(disk, name)}`, "bs=4k"], { stdio: "pipe" }),
  ).toThrow("No space left");

test("damaged settings cost nothing", async ({ backend }) => {
  const { shop, folder, open, till } = await openShop(backend);
  await till.kill();
  const settings = join(folder, "ajustes.json");
  // A longer file breaks off in the middle of its JSON and a shorter one is padded with zero
  // bytes. Neither can be parsed.
  truncateSync(settings, 40);
  const opened = await open();
  expect(await sellAgain(opened.page, shop)).toMatch(/-000002$/);
  // The program still carries this address in its mark.
  expect(JSON.parse(readFileSync(settings, "utf8")).server).toBe(backend.url);
  await opened.till.kill();
});

test("a program of another server moves the till only after a yes", async ({ backend }) => {
  const { shop, folder, open, till } = await openShop(backend);
  await till.kill();
  // Now two marks stand at the end of the program, and the question below shows that the last one
  // counts.
  appendFileSync(test.info().outputPath("zelto"), serverMark("https://prueba.example"));

  const asked = await open();
  const question = `Esta caja trabaja con ${backend.url}. ¿Cambiarla a https://prueba.example?`;
  await expect(asked.page.getByRole("heading")).toHaveText(question);
  await press(asked.page, "No, seguir como está");
  expect(await sellAgain(asked.page, shop)).toMatch(/-000002$/);
  await asked.till.kill();

  // No question is answered this time, so the earlier no has to be remembered although the program
  // still carries the other mark.
  const again = await open();
  expect(await sellAgain(again.page, shop)).toMatch(/-000003$/);
  expect(JSON.parse(readFileSync(join(folder, "ajustes.json"), "utf8")).server).toBe(backend.url);
  await again.till.kill();
});

test("a copied folder becomes a till of its own", async ({ backend }) => {
  const { shop, folder, open, till } = await openShop(backend);
  await till.kill();
  const copied = test.info().outputPath("copy");
  // The browser still writes while it ends.
  await expect(async () => void execFileSync("cp", ["-aT", folder, copied])).toPass();

  const first = await open();
  await enterCounter(first.page, shop.cashier, shop.password);
  // Both tills run at once, so the copy needs a port of its own.
  const copy = await open(copied, freePort());
  await waitForShop(copy.page);
  const asks = (page: Page) =>
    page.getByRole("dialog", { name: "Esta caja se abrió en otra computadora" });
  // Pretends that the network has come back, which makes the page turn to the server now and not
  // at some later time.
  const lookAgain = (page: Page) => page.evaluate(() => dispatchEvent(new Event("online")));
  await lookAgain(first.page);
  await expect(asks(first.page)).toBeVisible();
  await press(first.page, "Seguir en esta");
  expect(await sell(first.page)).toMatch(/-000002$/);

  await lookAgain(copy.page);
  await expect(asks(copy.page)).toBeVisible();
  await press(copy.page, "Usar como caja nueva");
  await expect(copy.page.getByText(/^Equipo nuevo/)).toBeVisible();
  await signIn(copy.page, shop.cashier, shop.password);
  await letTillIn(copy.page, backend, shop);
  await enterCounter(copy.page, shop.cashier, shop.password);
  await openShift(copy.page);
  expect(await sell(copy.page)).toMatch(/-000001$/); // of a series of its own
  await press(first.page, "Seguir con la sesión abierta"); // the same cashier works at both
  // The copy's sale has taken no number from this series.
  expect(await sell(first.page)).toMatch(/-000003$/);
  await first.till.kill();
  await copy.till.kill();
});

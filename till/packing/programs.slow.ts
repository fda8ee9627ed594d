/*
 * Runs the built programs from dist/programas the way a shop's computer would, and checks that
 * they install themselves, answer commands and print. One test printer and one test spooler are
 * started before the tests and shared by them: the queue Caja leads to that printer, Apagada to a
 * port where nothing listens. Each program is copied with the server's mark at its end and started
 * with a free port, and the tests then talk to the till it leaves running, with the key read from
 * its folder. The Windows program prints through the same queue Caja, so it needs the spooler too.
 */
import { execFileSync, spawn } from "node:child_process";
import {
  appendFileSync,
  chmodSync,
  chownSync,
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { afterAll, beforeAll, expect, test } from "vitest";
import { installDebianPackages } from "../../testing/debianPackages";
import { freePort } from "../../testing/freePort";
import { startTestCups } from "../../testing/till/testCups";
import { startTestPrinter } from "../../testing/till/testPrinter";
import { printerSilent } from "../printers/printer";
import { listPrinters, sendToPrinter } from "../printers/printers";
import { serverMark } from "../serverMark";

/**
 * Holds every byte value, so a control byte that gets changed or swallowed on the way shows. 3000
 * bytes are 11 full rounds of 256 and 184 more, so the last value is 183.
 */
const ticket = Array.from({ length: 3000 }, (_, index) => index % 256);
const ground = mkdtempSync(join(tmpdir(), "zelto-programs-"));
let printer: Awaited<ReturnType<typeof startTestPrinter>>;
let cups: Awaited<ReturnType<typeof startTestCups>>;

beforeAll(async () => {
  // mkdtempSync lets only its owner in, but the Linux test may run the program as another user,
  // who has to pass through here.
  chmodSync(ground, 0o755);
  printer = await startTestPrinter();
  const isOff = `127.0.0.1:${freePort()}`;
  cups = await startTestCups({ Caja: `socket://${printer.address}`, Apagada: `socket://${isOff}` });
});

afterAll(async () => {
  await cups.stop();
  printer.stop();
  rmSync(ground, { recursive: true, force: true, maxRetries: 10 }); // wine still writes while it ends
});

test("a printer of the spooler gets the same bytes; one that is off fails and keeps nothing", async () => {
  expect(await listPrinters([])).toContainEqual({
    id: "cups:Caja",
    name: "Caja",
    connection: "system",
  });
  // Asked for before sending: sendToPrinter resolves only when the job has left the queue, and by
  // then the ticket may have arrived.
  const printed = printer.nextTicket();
  await sendToPrinter("cups:Caja", ticket, []);
  expect(await printed).toEqual(ticket);

  await expect(sendToPrinter("cups:Apagada", ticket, [])).rejects.toThrow(printerSilent);
  expect(cups.waiting("Apagada")).toBe("");
});

test("the Linux file makes a computer without Node a till, for an ordinary user", async () => {
  const home = join(ground, "home");
  const program = join(home, "zelto");
  const isOpen = join(home, "open");
  mkdirSync(home);
  download("zelto", program);
  // Takes the place of a browser window that stays open as long as the file exists. The program
  // gets no PATH, so sleep has its full path.
  writeFileSync(
    join(home, "browser"),
    `#!/bin/sh\nwhile [ -e ${isOpen} ]; do /bin/sleep 0.1; done\n`,
  );
  writeFileSync(isOpen, "");
  chmodSync(join(home, "browser"), 0o755);
  // Root would be allowed everything, so the program then runs as a user without rights. Anybody
  // else runs it as themselves.
  const nobody = process.getuid?.() === 0 ? { uid: 65_534, gid: 65_534 } : {};
  if (nobody.uid) for (const path of [home, program]) chownSync(path, nobody.uid, nobody.gid);

  const port = freePort();
  const environment = {
    HOME: home,
    TMPDIR: home,
    TILL_PORT: port,
    TILL_BROWSER: join(home, "browser"),
  };
  // This returns only once the program has ended, so the till has to go on running without it.
  execFileSync(program, { ...nobody, cwd: home, env: environment });
  const folder = join(home, ".local/share/zelto");
  const command = await findTill(port, folder);
  expect(await command("device_identity")).toHaveProperty("value.deviceId");
  expect(existsSync(join(home, ".config/autostart/zelto.desktop"))).toBe(true);
  expect(JSON.parse(readFileSync(join(folder, "ajustes.json"), "utf8")).server).toBe(server);

  rmSync(isOpen); // the window is closed
  await expect
    .poll(() => command("device_identity").catch(() => "ended"), { timeout: 20_000 })
    .toBe("ended");
});

test("the Windows file installs itself and prints", async () => {
  if (!existsSync("/usr/bin/wine") && !installDebianPackages("wine", "wine64")) {
    throw new Error("Install wine for this test.");
  }
  const port = freePort();
  const env = {
    ...process.env,
    HOME: ground, // its desktop lies there
    WINEPREFIX: join(ground, "wine"),
    WINEDEBUG: "-all",
    TILL_PORT: port,
    TILL_BROWSER: "C:\\windows\\notepad.exe", // it can't open without a screen, and the till ends some seconds later
  };
  const wine = (...args: string[]) => execFileSync("wine", args, { env, stdio: "ignore" });
  // The first call of wine also creates the prefix, so drive_c exists before the program is copied
  // there.
  wine("winecfg", "-v", "win10");
  const drive = join(env.WINEPREFIX, "drive_c");
  download("Zelto.exe", join(drive, "Zelto.exe"));
  // Not waited for, since findTill notices when the till answers.
  spawn("wine", ["C:\\Zelto.exe"], { env, stdio: "ignore" });

  const user = join(drive, "users", process.env.USER ?? "root", "AppData");
  const command = await findTill(port, join(user, "Local/Zelto"));
  const printed = printer.nextTicket();
  expect(await command("printer_send", { printerId: "windows:Caja", data: ticket })).toEqual({
    value: null,
  });
  expect(await printed).toEqual(ticket);
  const menu = join(user, "Roaming/Microsoft/Windows/Start Menu/Programs");
  expect(existsSync(join(menu, "Zelto.lnk"))).toBe(true);
  expect(existsSync(join(menu, "StartUp/Zelto.lnk"))).toBe(true);
  // Ends what still runs in this prefix, or it would go on writing into the folder that afterAll
  // removes.
  wine("wineboot", "--kill");
});

const server = "https://tienda.example";

/** As the server hands it out. */
function download(name: string, target: string) {
  copyFileSync(join("dist/programas", name), target);
  appendFileSync(target, serverMark(server));
}

/** Waits for the till that a program has installed. */
async function findTill(port: string, folder: string) {
  const address = `http://127.0.0.1:${port}`;
  // Any answer will do, even an error status, as fetch rejects only when it gets none. The time
  // limit of the test ends a vain wait.
  while (!(await fetch(address).catch(() => undefined))) await wait(50);
  const key = readFileSync(join(folder, "llave"), "utf8");
  return async (name: string, args: object = {}) => {
    const request = { method: "POST", headers: { "x-zelto-key": key }, body: JSON.stringify(args) };
    return (await fetch(`${address}/equipo/comandos/${name}`, request)).json();
  };
}

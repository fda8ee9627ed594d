/*
 * Runs the built till as a process of its own against a small HTTP server in this one, and checks
 * what it keeps through second starts, damaged files and kills. The tests share one build, one
 * server and the folder `published`, whose content `publish` replaces. `openTill` starts a till,
 * waits for its first answer and reads its key; the tests then send it commands over HTTP. A test
 * that starts again on the same data passes the old folder on. The tests must run one after
 * another, since a later one finds the version that an earlier one published.
 */
import { randomBytes } from "node:crypto";
import {
  chmodSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { createServer, request, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { getRequestListener } from "@hono/node-server";
import { Hono } from "hono";
import { afterAll, beforeAll, expect, test } from "vitest";
import { appFiles } from "../backend/server/appFiles";
import { desktopRelease } from "../backend/server/desktopRelease";
import type { ServerEnv } from "../backend/server/serverEnv";
import { readSettings } from "../backend/server/settings";
import { freePort } from "../testing/freePort";
import { buildTillProgram, startTillProgram } from "../testing/till/tillProgram";
import { listFiles, releaseId } from "./application/release";
import { Versions } from "./application/versions";

// The program itself, without a window: what stands in for the browser only waits until the program ends.

const ground = mkdtempSync(join(tmpdir(), "zelto-till-"));
const newFolder = () => mkdtempSync(join(ground, "till-"));
let program: Awaited<ReturnType<typeof buildTillProgram>>;
let site: Server;

/** The shop's server, as far as tills without a window need it. */
const published = join(ground, "published");
const settings = { ...readSettings({}, []), appFolder: published };

beforeAll(async () => {
  writeFileSync(join(ground, "browser"), "#!/bin/sh\nexec cat <&3 >/dev/null\n");
  chmodSync(join(ground, "browser"), 0o755);
  publish("first");
  const pages = new Hono<ServerEnv>()
    .route("/", desktopRelease(settings))
    .route("/", appFiles(published));
  site = createServer(getRequestListener(pages.fetch)).listen(0, "127.0.0.1");
  program = await buildTillProgram();
});

afterAll(() => {
  program.remove();
  site.close();
  rmSync(ground, { recursive: true, force: true });
});

/** The server's next version, built a while ago: some files, each of its own content. */
function publish(name: string) {
  rmSync(published, { recursive: true, force: true });
  mkdirSync(join(published, "assets"), { recursive: true });
  writeFileSync(join(published, "index.html"), `<html><head></head>${name}</html>`);
  // 40 files of 20,000 random bytes make 800 kB that no earlier version holds, even when a name
  // comes back.
  for (let count = 0; count < 40; count++) {
    writeFileSync(join(published, `assets/${name}-${count}.js`), randomBytes(20_000));
  }
  builtAt += 1;
  // Comes last, because writing a file into a folder sets that folder's time to now. The single
  // assets keep their real time, and the build is offered all the same.
  for (const path of ["assets", "index.html", ""]) utimesSync(join(published, path), 0, builtAt);
}
/**
 * An hour back, and a second later with each build: versions differ in time, yet all lie well in
 * the past.
 */
let builtAt = Date.now() / 1000 - 3600;

/**
 * The defaults are made anew for each call. They also stand in for an `undefined` folder, on which
 * `openTill` relies.
 */
function startTill(folder = newFolder(), port = freePort()) {
  const { port: serverPort } = site.address() as AddressInfo;
  return startTillProgram(program.file, {
    folder,
    port,
    server: `http://127.0.0.1:${serverPort}`,
    settings: { TILL_BROWSER: join(ground, "browser"), APP_FOLDER: published },
  });
}

/** Starts a till and waits until it answers. */
async function openTill(folder?: string) {
  const port = freePort();
  const till = startTill(folder, port);
  const address = `http://127.0.0.1:${port}`;
  // Any status counts as an answer; `fetch` only fails while nobody listens. A till that ended
  // early fails the test with its own words.
  while (!(await fetch(address).catch(() => undefined))) {
    if (!till.isRunning()) throw new Error(till.said());
    await wait(20);
  }
  // Read only now: each start writes a new key before it answers, and an earlier read could find
  // the one of the start before.
  const key = readFileSync(join(till.folder, "llave"), "utf8");
  // Given headers replace the key instead of joining it, so `{}` asks without one.
  const command = (name: string, headers: Record<string, string> = { "x-zelto-key": key }) =>
    fetch(`${address}/equipo/comandos/${name}`, { method: "POST", body: "{}", headers });
  return { ...till, port, address, command };
}

test("the till keeps its identity, and tells it only to whoever has the key", async () => {
  const till = await openTill();
  const { value } = await (await till.command("device_identity")).json();
  expect(value).toEqual({
    deviceId: expect.stringMatching(/^[0-9a-f-]{36}$/),
    secret: expect.stringMatching(/^[\w-]{43}$/),
  });
  expect((await till.command("device_identity", {})).status).toBe(403);
  expect((await till.command("device_identity", { "x-zelto-key": "otra" })).status).toBe(403);

  // The Fetch standard reserves the host header, while `request` lets the caller set it. The
  // connection still reaches the till; only the name differs from its origin.
  const foreign = await new Promise<{ status: number | undefined; text: string }>((resolve) => {
    const asked = request(till.address, { headers: { host: "malo.pe" } }, async (answer) => {
      resolve({
        status: answer.statusCode,
        text: Buffer.concat(await answer.toArray()).toString(),
      });
    });
    asked.end();
  });
  expect(foreign).toEqual({ status: 403, text: "" });

  await till.kill();
  // Port and key are new here. Only the folder is the same, so an equal identity was read from it.
  const again = await openTill(till.folder);
  expect(await (await again.command("device_identity")).json()).toEqual({ value });
  await again.kill();
});

test("a second start leaves the till to the first; a stranger at its address stops it", async () => {
  const first = await openTill();
  const second = startTill(first.folder, first.port);
  expect(await second.ended).toBe(0);
  expect(first.isRunning()).toBe(true);
  await first.kill();

  // The first till's key is still in the folder, so the next start does ask this server. The
  // answer is valid JSON but has no proof, and after ten attempts, 250 ms apart, the start gives
  // up.
  const stranger = createServer((_request, response) => response.end('{"value":true}')).listen(
    Number(first.port),
    "127.0.0.1",
  );
  const stopped = startTill(first.folder, first.port);
  expect(await stopped.ended).toBe(1);
  expect(stopped.said()).toContain("Si Zelto está abierto, ciérralo y vuelve a abrirlo.");
  stranger.close();
});

test("a damaged identity stops the till; it never becomes a new device", async () => {
  const folder = newFolder();
  writeFileSync(join(folder, "identidad.json"), '{"deviceId":');
  const till = startTill(folder);
  expect(await till.ended).toBe(1);
  expect(till.said()).toContain("está dañado");
  expect(readFileSync(join(folder, "identidad.json"), "utf8")).toBe('{"deviceId":');
});

test("a build isn't offered while it may still be written", async () => {
  const { port } = site.address() as AddressInfo;
  const offer = async () => (await fetch(`http://127.0.0.1:${port}/api/desktop/latest`)).status;
  expect(await offer()).toBe(200);
  // Creating even an empty file sets the time of `assets` to now, which undoes what `publish` had
  // set.
  writeFileSync(join(published, "assets/late.js"), "");
  expect(await offer()).toBe(404);
  publish("whole");
  expect(await offer()).toBe(200);
});

test("an update that is killed at any moment leaves one whole version", async () => {
  const folder = newFolder();
  let till = await openTill(folder);
  // Everything up to the first `await` runs at once, so the new version is in `wholeOnes` before a
  // kill can come.
  const update = async () => {
    publish(`version-${wholeOnes.length}`);
    wholeOnes.push(releaseId(listFiles(published)));
    const found = await (await till.command("update_check")).json();
    expect(found).toEqual({ value: { version: expect.any(String) } });
    return till.command("update_install").catch(() => undefined);
  };
  const wholeOnes: string[] = [releaseId(listFiles(published))];
  const startedAt = Date.now();
  await update();
  const updateMs = Date.now() - startedAt;

  const kills = Number(process.env.KILLS ?? 5); // KILLS=100 npx vitest run till
  for (let kill = 1; kill <= kills; kill++) {
    const updating = update().catch(() => {});
    // With an `updateMs` of 1000, the first five kills come after about 618, 236, 854, 472 and 90
    // ms.
    await wait(((kill * 0.618_034) % 1) * updateMs); // the golden ratio spreads the moments evenly
    await till.kill();
    await updating;
    // Read from the disk while no till runs. The old version and the new one both pass; a mixture
    // has an id that isn't in the list.
    const current = new Versions(folder).current() ?? "";
    expect(wholeOnes).toContain(releaseId(listFiles(current)));
    till = await openTill(folder);
  }

  expect((await update())?.status).toBe(200);
  // Asked for its side effect: this command also confirms the version that runs.
  await till.command("device_identity");
  expect(await (await till.command("update_check")).json()).toEqual({ value: null });
  // The list began with one entry, so names lag its length by one: with five kills it holds 8 ids,
  // and the last build is `version-7`.
  expect(await (await fetch(till.address)).text()).toContain(`version-${wholeOnes.length - 1}`);
  await till.kill();
});

/*
 * Tries Versions and Updates on a real temporary folder and, where a download matters, a local
 * HTTP server. A release here is a single index.html whose text tells the versions apart. A new
 * Versions on the same folder plays a restart, since all that counts between starts lies on the
 * disk.
 */
import { once } from "node:events";
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pipeline, Readable } from "node:stream";
import { afterEach, beforeEach, expect, test } from "vitest";
import { describeFile, isReleasePath } from "./release";
import { Updates } from "./updates";
import { Versions } from "./versions";

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "zelto-versions-"));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

const release = (page: string) => ({
  files: [describeFile("index.html", Buffer.from(page))],
  read: async () => Buffer.from(page),
});

test("what arrives damaged, or doesn't arrive, leaves the version in use", async () => {
  const versions = new Versions(folder);
  await versions.take(release("first"));
  const inUse = versions.current();
  // As long as "second", so only the checksum can tell them apart.
  const damaged = { ...release("second"), read: async () => Buffer.from("secand") };
  await expect(versions.take(damaged)).rejects.toThrow("index.html llegó dañado");
  const diskFull = Object.assign(new Error("write"), { code: "ENOSPC" });
  const tooLarge = { ...release("third"), read: () => Promise.reject(diskFull) };
  await expect(versions.take(tooLarge)).rejects.toBe(diskFull);
  // The take of "third" removed what "second" had left unfinished, and then its own part because
  // the disk was full. Only "first" remains.
  expect(readdirSync(join(folder, "aplicacion"))).toHaveLength(1);
  const nobody = new Updates(versions, () => "http://127.0.0.1:9");
  await expect(nobody.install()).rejects.toThrow("no hay conexión con el servidor");
  expect(versions.current()).toBe(inUse);

  await versions.take(release("second"));
  versions.removeOld();
  expect(versions.wants(release("second").files)).toBe(false);
});

const pageOf = (versions: Versions) =>
  readFileSync(join(versions.current() ?? "", "index.html"), "utf8");

/** The next start of the till. */
async function openVersions() {
  // The order matters: start may still need the version before, which removeOld could delete once
  // the pointer has moved on.
  const versions = new Versions(folder);
  const hadPage = await versions.start(release("packed"));
  versions.removeOld();
  return { versions, hadPage };
}

test("a version that brings up no page gives way to the one before, and isn't offered again", async () => {
  const first = (await openVersions()).versions;
  first.confirm();
  await first.take(release("works"));
  first.confirm();
  // No confirm follows, so the trial note stays and names "works" as the version before. The next
  // start returns to it and notes "broken" as refused.
  await first.take(release("broken"));

  const { versions, hadPage } = await openVersions();
  expect([pageOf(versions), hadPage]).toEqual(["works", false]);
  expect(versions.wants(release("broken").files)).toBe(false);
  expect(versions.wants(release("mended").files)).toBe(true);
  versions.confirm();
  // The confirm above removed the note of that start, which is what the next one reads as a page
  // having come up.
  expect((await openVersions()).hadPage).toBe(true);
});

test.each([
  ["whole", "stays", "works"],
  ["damaged", "is replaced by the packed one", "packed"],
])("a %s version that worked %s after a start without a page", async (state, _what, expected) => {
  // "packed" is never confirmed here, so it isn't kept as the version before when "works" is
  // taken.
  const { versions } = await openVersions();
  await versions.take(release("works"));
  versions.confirm();
  // The emptied file still exists, so the pointer still counts. The damage shows only when a start
  // finds a trial note and computes the release id again.
  if (state === "damaged") writeFileSync(join(versions.current() ?? "", "index.html"), "");
  await openVersions(); // nothing asks
  // The start above left a note in which "works" is both the version and the one before. This
  // start therefore checks its files: whole ones stay, damaged ones give way to "packed".
  expect(pageOf((await openVersions()).versions)).toBe(expected);
});

test("a file that is longer than announced isn't read to its end", async () => {
  let sent = 0;
  const server = createServer((request, response) => {
    if (request.url === "/api/desktop/latest") {
      const files = [{ path: "index.html", size: 5, sha256: "" }];
      return response.end(JSON.stringify({ version: "1", files }));
    }
    // Up to 200 parts of a million bytes, made only as the connection takes them, so `sent` shows
    // how far the reading went.
    const endless = function* () {
      for (; sent < 200; sent++) yield Buffer.alloc(1_000_000);
    };
    // The till breaks off the answer, which ends the pipeline with an error; the empty callback
    // receives it.
    return pipeline(Readable.from(endless()), response, () => {});
  }).listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  const updates = new Updates(new Versions(folder), () => `http://127.0.0.1:${port}`);
  await expect(updates.install()).rejects.toThrow("llegó dañado");
  // Buffers on both sides take some parts before the break is noticed, hence the loose limit.
  expect(sent).toBeLessThan(50);
  server.close();
});

// Each name between slashes must begin with a letter, digit, underscore or hyphen, which excludes
// "..", ".config" and empty names. Colons and backslashes fit nowhere.
test.each([
  ["index.html", true],
  ["assets/Cart-B_x-1.js", true],
  ["../identidad.json", false],
  ["assets/../../llave", false],
  ["/etc/passwd", false],
  ["C:\\Windows\\x.dll", false],
  ["c:x", false],
  ["assets//x.js", false],
  [".config", false],
  ["", false],
])("%s is a file of a version: %s", (path, expected) => {
  expect(isReleasePath(path)).toBe(expected);
});

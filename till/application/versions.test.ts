import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, test } from "vitest";
import { describeFile, isReleasePath } from "./release";
import { Updates } from "./updates";
import { Versions } from "./versions";

const folder = mkdtempSync(join(tmpdir(), "zelto-versions-"));
afterEach(() => rmSync(folder, { recursive: true, force: true }));

const release = (page: string) => ({
  files: [describeFile("index.html", Buffer.from(page))],
  read: async () => Buffer.from(page),
});

test("what arrives damaged, or doesn't arrive, leaves the version in use", async () => {
  const versions = new Versions(folder);
  await versions.take(release("first"));
  const inUse = versions.current();
  const damaged = { ...release("second"), read: async () => Buffer.from("secand") };
  await expect(versions.take(damaged)).rejects.toThrow("index.html llegó dañado");
  const nobody = new Updates(versions, "http://127.0.0.1:9");
  await expect(nobody.install()).rejects.toThrow("no hay conexión con el servidor");
  expect(versions.current()).toBe(inUse);

  await versions.take(release("second"));
  versions.removeOld();
  expect(versions.isCurrent(release("second").files)).toBe(true);
});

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

/*
 * Runs prepareProfile on a temporary folder holding a lock link, then checks whether the lock
 * survived and which browser was noted.
 */
import { lstatSync, mkdtempSync, rmSync, symlinkSync } from "node:fs";
import { hostname, tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { browserOf, prepareProfile } from "./browserProfile";

test.each([
  ["another computer", "caja-vieja-2-4711", false],
  ["this computer", `${hostname()}-4711`, true],
])("a lock of %s stays: %s", (_case, owner, stays) => {
  const profile = mkdtempSync(join(tmpdir(), "zelto-profile-"));
  const lock = join(profile, "SingletonLock");
  // The owner is cut at its last hyphen, so "caja-vieja-2-4711" gives the host "caja-vieja-2".
  symlinkSync(owner, lock);
  prepareProfile(profile, { origin: "http://127.0.0.1:4480", browser: "edge", hadPage: true });
  // The link's target doesn't exist: existsSync would follow it and miss a lock that stayed.
  expect(lstatSync(lock, { throwIfNoEntry: false }) !== undefined).toBe(stays);
  expect(browserOf(profile)).toBe("edge");
  rmSync(profile, { recursive: true });
});

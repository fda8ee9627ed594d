import { execFileSync } from "node:child_process";
import {
  cpSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { expect, onTestFinished, test } from "vitest";

test("an update from an archive is built, and so is an older release in its place", () => {
  const project = mkdtempSync(join(tmpdir(), "zelto-build-"));
  onTestFinished(() => rmSync(project, { recursive: true }));
  mkdirSync(join(project, "scripts"));
  cpSync(resolve("scripts/build.mjs"), join(project, "scripts/build.mjs"));
  symlinkSync(resolve("node_modules"), join(project, "node_modules"));
  writeFileSync(
    join(project, "vite.config.ts"),
    'export default { build: { outDir: "dist/app" } }',
  );

  /** As it comes out of an archive, with the times of its release. */
  const unpack = (release: string, writtenAt: string) => {
    const page = join(project, "index.html");
    writeFileSync(page, release);
    utimesSync(page, new Date(writtenAt), new Date(writtenAt));
  };
  const build = () => {
    const script = 'await (await import("./scripts/build.mjs")).buildApplication()';
    execFileSync(process.execPath, ["--input-type=module", "-e", script], { cwd: project });
    return readFileSync(join(project, "dist/app/index.html"), "utf8");
  };
  unpack("first", "2026-01-01");
  expect(build()).toContain("first");
  unpack("later", "2026-02-01");
  expect(build()).toContain("later");
  unpack("first", "2026-01-01");
  expect(build()).toContain("first");
});

// Builds what the application or the server needs, unless the last result was made of the same sources.
import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";

const [major, minor] = process.versions.node.split(".").map(Number);
if (major < 20 || (major === 20 && minor < 19)) {
  console.error(
    `Zelto needs Node.js 20.19 or later, and this is ${process.versions.node}. A newer one is at https://nodejs.org/en/download`,
  );
  process.exit(1);
}

process.chdir(fileURLToPath(new URL("..", import.meta.url)));
if (existsSync(".env")) process.loadEnvFile(".env");

export const buildApplication = () =>
  build("app", "index.html", ["index.html", "src", "public", "phone", "vite.config.ts"], []);

export const buildServer = () =>
  build(
    "server",
    "main.js",
    ["backend", "src", "till", "testing"],
    ["--config", "backend/vite.config.ts"],
  );

export const buildTill = () =>
  build("till", "main.cjs", ["till", "backend"], ["--config", "till/vite.config.ts"]);

/** Runs the server in this process, with this process's arguments. */
export const runServer = () => import(new URL("../dist/server/main.js", import.meta.url));

function build(name, result, sources, options) {
  makeOf([...sources, "package-lock.json", ".env"], name, join("dist", name, result), () => {
    const vite = ["node_modules/vite/bin/vite.js", "build", "--logLevel", "error", ...options];
    const { status } = spawnSync(process.execPath, vite, { stdio: "inherit" });
    if (status !== 0) process.exit(status ?? 1);
  });
}

/**
 * Makes the result, unless it was made of the same sources. Being newer than they are says nothing: an update that comes
 * out of an archive keeps the times at which it was written.
 */
export function makeOf(sources, name, result, make) {
  const note = join("dist", `${name}.sources`);
  const digest = createHash("sha256").update(sources.flatMap(stateOf).join("\n")).digest("hex");
  if (existsSync(result) && existsSync(note) && readFileSync(note, "utf8") === digest) return;
  rmSync(note, { force: true }); // whoever breaks this off begins anew
  make();
  writeFileSync(note, digest);
}

/** Name, size and time of each file. */
function stateOf(path) {
  const found = statSync(path, { throwIfNoEntry: false });
  if (!found?.isDirectory()) return [`${path} ${found?.size} ${found?.mtimeMs}`];
  const names = readdirSync(path).filter((name) => name !== "node_modules");
  return names.sort().flatMap((name) => stateOf(join(path, name)));
}

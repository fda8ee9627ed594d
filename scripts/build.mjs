// Builds what the application or the server needs, when a source is newer than the last result.
import { spawnSync } from "node:child_process";
import { existsSync, readdirSync, statSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";

process.chdir(fileURLToPath(new URL("..", import.meta.url)));
if (existsSync(".env")) process.loadEnvFile(".env");

export const buildApplication = () =>
  buildWhenOlder("dist/app/index.html", ["index.html", "src", "public", "vite.config.ts"], []);

export const buildServer = () =>
  buildWhenOlder(
    "dist/server/main.js",
    ["backend", "src", "till", "testing"],
    ["--config", "backend/vite.config.ts"],
  );

export const buildTill = () =>
  buildWhenOlder("dist/till/main.cjs", ["till", "backend"], ["--config", "till/vite.config.ts"]);

/** Runs the server in this process, with this process's arguments. */
export const runServer = () => import(new URL("../dist/server/main.js", import.meta.url));

function buildWhenOlder(result, sources, options) {
  const common = ["package-lock.json", ".env"];
  const builtAt = existsSync(result) ? statSync(result).mtimeMs : 0;
  if ([...sources, ...common].every((source) => newestIn(source) < builtAt)) return;
  const build = ["node_modules/vite/bin/vite.js", "build", "--logLevel", "error", ...options];
  const { status } = spawnSync(process.execPath, build, { stdio: "inherit" });
  if (status !== 0) process.exit(status ?? 1);
}

/** When the newest file in a folder was written. */
function newestIn(path) {
  if (!existsSync(path)) return 0;
  const { mtimeMs } = statSync(path);
  if (!statSync(path).isDirectory()) return mtimeMs;
  const names = readdirSync(path).filter((name) => name !== "node_modules");
  return Math.max(mtimeMs, ...names.map((name) => newestIn(join(path, name))));
}

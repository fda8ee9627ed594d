import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdirSync, mkdtempSync, rmSync } from "node:fs";
import { join } from "node:path";
import { createInterface } from "node:readline";
import { build } from "vite";
import { projectFolder } from "../../backend/server/projectFolder";

export interface BackendProcess {
  readonly url: string;
  /** Ends it as a power cut would (SIGKILL), or asks it to stop (SIGTERM). */
  kill(signal: "SIGKILL" | "SIGTERM"): Promise<void>;
}

/** The server as a program of its own, as shops run it. It can be started again and again. */
export async function buildServerProgram() {
  // Below node_modules, from where it finds its packages.
  const cache = join(projectFolder, "node_modules/.cache");
  mkdirSync(cache, { recursive: true });
  const outDir = mkdtempSync(join(cache, "zelto-test-server-"));
  const configFile = join(projectFolder, "backend/vite.config.ts");
  await build({ configFile, logLevel: "warn", build: { outDir } });
  return {
    /** Its data lies in a folder that outlives it. */
    start: (dataFolder: string, { port = "0", args = [] as string[] } = {}) =>
      startProcess([join(outDir, "main.js"), ...args], { DATA_FOLDER: dataFolder, PORT: port }),
    remove: () => rmSync(outDir, { recursive: true }),
  };
}

async function startProcess(
  command: readonly string[],
  settings: Readonly<Record<string, string>>,
): Promise<BackendProcess> {
  const APP_FOLDER = join(projectFolder, "dist/test-app");
  const NODE_ENV = ""; // building has set it to "production" here
  const server = spawn(process.execPath, command, {
    env: { APP_FOLDER, ...process.env, HOST: "127.0.0.1", NODE_ENV, ...settings },
    stdio: ["ignore", "pipe", "inherit"],
  });
  return {
    url: await readAddress(server),
    kill: async (signal) => {
      const ended = once(server, "exit");
      server.kill(signal);
      await ended;
    },
  };
}

async function readAddress(server: ChildProcess): Promise<string> {
  if (!server.stdout) throw new Error("The server's output is not connected.");
  for await (const line of createInterface({ input: server.stdout })) {
    const address = /http:\S+/.exec(line)?.[0];
    if (address) return address;
  }
  throw new Error("The server ended before it listened.");
}

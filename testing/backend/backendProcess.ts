import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdirSync, mkdtempSync, rmSync } from "node:fs";
import { join } from "node:path";
import { createInterface } from "node:readline";
import type { Readable } from "node:stream";
import { build } from "vite";
import { projectFolder } from "../../backend/server/projectFolder";

export interface BackendProcess {
  readonly url: string;
  /** Ends it as a power cut would (SIGKILL), or asks it to stop (SIGTERM). */
  kill(signal: "SIGKILL" | "SIGTERM"): Promise<void>;
  /** Makes it stand still (SIGSTOP) and go on (SIGCONT). */
  signal(signal: "SIGSTOP" | "SIGCONT"): void;
  /** When it has ended, by itself or not. */
  readonly ended: Promise<unknown>;
}

interface StartOptions {
  readonly port?: string;
  readonly args?: readonly string[];
  readonly settings?: Readonly<Record<string, string>>;
  /** The command that starts it, in place of Node's alone. */
  readonly launcher?: readonly string[];
}

/** The server as a program of its own, as shops run it. It can be started again and again. */
export async function buildServerProgram() {
  // Below node_modules, from where it finds its packages.
  const cache = join(projectFolder, "node_modules/.cache");
  mkdirSync(cache, { recursive: true });
  const outDir = mkdtempSync(join(cache, "zelto-test-server-"));
  const configFile = join(projectFolder, "backend/vite.config.ts");
  await build({ configFile, logLevel: "warn", build: { outDir } });
  const started: ChildProcess[] = [];
  return {
    /** Its data lies in a folder that outlives it. */
    start: (
      dataFolder: string,
      { port = "0", args = [], settings, launcher = [] }: StartOptions = {},
    ) => {
      const command = [...launcher, process.execPath, join(outDir, "main.js"), ...args];
      const server = spawnServer(command, { ...settings, DATA_FOLDER: dataFolder, PORT: port });
      started.push(server);
      return follow(server);
    },
    /** Ends what a failed test left running, too. */
    remove: () => {
      for (const server of started) server.kill("SIGKILL");
      rmSync(outDir, { recursive: true });
    },
  };
}

function spawnServer(
  [program = "", ...command]: readonly string[],
  settings: Readonly<Record<string, string>>,
) {
  const APP_FOLDER = join(projectFolder, "dist/test-app");
  const NODE_ENV = ""; // building has set it to "production" here
  return spawn(program, command, {
    env: { APP_FOLDER, ...process.env, HOST: "127.0.0.1", NODE_ENV, ...settings },
    stdio: ["ignore", "pipe", "pipe"],
  });
}

async function follow(server: ReturnType<typeof spawnServer>): Promise<BackendProcess> {
  const ended = once(server, "exit");
  const silence = once(server.stderr, "close");
  let errors = "";
  server.stderr.on("data", (text) => {
    errors += text;
    process.stderr.write(text);
  });
  const url = await readAddress(server);
  if (!url) {
    await silence;
    throw new Error(`The server ended before it listened: ${errors}`);
  }
  return {
    url,
    kill: async (signal) => {
      server.kill(signal);
      await ended;
    },
    signal: (signal) => void server.kill(signal),
    ended,
  };
}

async function readAddress({ stdout }: { readonly stdout: Readable }): Promise<string | null> {
  for await (const line of createInterface({ input: stdout })) {
    const address = /http:\S+/.exec(line)?.[0];
    if (address) return address;
  }
  return null;
}

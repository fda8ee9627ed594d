import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdirSync, mkdtempSync, rmSync } from "node:fs";
import { join } from "node:path";
import { build } from "vite";
import { projectFolder } from "../../backend/server/projectFolder";
import { findChromium } from "../browser";

/** Builds the program that opens a till. Answers its file, and what removes it again. */
export async function buildTillProgram() {
  const cache = join(projectFolder, "node_modules/.cache");
  mkdirSync(cache, { recursive: true });
  const outDir = mkdtempSync(join(cache, "zelto-test-till-"));
  const configFile = join(projectFolder, "till/vite.config.ts");
  await build({ configFile, logLevel: "warn", build: { outDir } });
  return {
    file: join(outDir, "main.cjs"),
    remove: () => rmSync(outDir, { recursive: true }),
  };
}

export const hiddenWindow = "--headless=new --remote-debugging-port=0 --window-size=1366,768";

interface TillOptions {
  readonly folder: string;
  readonly port: string;
  readonly server?: string;
  readonly settings?: NodeJS.ProcessEnv;
}

export type TillProgram = ReturnType<typeof startTillProgram>;

/** Starts the program, built or packed, as a shop does, only that its window can't be seen. */
export function startTillProgram(file: string, { folder, port, server, settings }: TillOptions) {
  const [command, ...script] = file.endsWith(".cjs") ? [process.execPath, file] : [file];
  const program = spawn(command as string, [...script, ...(server ? ["--server", server] : [])], {
    env: {
      ...process.env,
      APP_FOLDER: join(projectFolder, "dist/test-app"),
      TILL_FOLDER: folder,
      TILL_PORT: port,
      TILL_BROWSER: findChromium(),
      TILL_BROWSER_ARGUMENTS: hiddenWindow,
      ...settings,
    },
    stdio: ["ignore", "inherit", "pipe"],
    detached: true, // with its browser it is a group of processes
  });
  const endProgram = () => {
    if (program.exitCode === null && program.signalCode === null)
      process.kill(-(program.pid as number), "SIGKILL");
  };
  process.once("exit", endProgram); // a test that failed leaves it running
  program.once("exit", () => process.off("exit", endProgram));
  let said = "";
  program.stderr.setEncoding("utf8").on("data", (text) => {
    said += text;
  });
  const ended = once(program, "exit").then(([code]) => code as number | null);
  return {
    /** The code with which the program ends. */
    ended,
    /** What it has to say on its console. */
    said: () => said,
    folder,
    isRunning: () => program.exitCode === null && program.signalCode === null,
    /** As a power cut would: the browser writes nothing more either. */
    kill: async () => {
      endProgram();
      await ended;
    },
  };
}

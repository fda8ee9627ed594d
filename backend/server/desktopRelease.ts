import { readFileSync, statSync } from "node:fs";
import { join } from "node:path";
import { type Context, Hono } from "hono";
import { listFiles, type ReleaseFile } from "../../till/application/release";
import { projectFolder } from "./projectFolder";
import type { ServerEnv } from "./serverEnv";
import type { Settings } from "./settings";
import { installerAddress } from "./tillDownload";

/** Tells tills which version of the application this server has. They fetch its files as browsers do. */
export function desktopRelease(settings: Settings): Hono<ServerEnv> {
  const { version } = JSON.parse(readFileSync(join(projectFolder, "package.json"), "utf8"));
  const filesNow = rememberFiles(settings.appFolder);
  return new Hono<ServerEnv>().get("/api/desktop/latest", (context: Context<ServerEnv>) => {
    const files = filesNow();
    if (!files) return context.json({ error: "La aplicación todavía no está construida." }, 404);
    const url = installerAddress(context, settings);
    return context.json({ version, ...(url && { url }), files }, 200, {
      "Cache-Control": "no-cache",
    });
  });
}

/** Reads the files again only after a new build. One that was just made may not be whole yet, and waits. */
function rememberFiles(folder: string): () => readonly ReleaseFile[] | undefined {
  let known: { builtAt: number; files: readonly ReleaseFile[] } | undefined;
  const writtenAt = (path: string) =>
    statSync(join(folder, path), { throwIfNoEntry: false })?.mtimeMs;
  return () => {
    const pageWrittenAt = writtenAt("index.html");
    if (pageWrittenAt === undefined) return undefined;
    const builtAt = Math.max(pageWrittenAt, writtenAt("") ?? 0, writtenAt("assets") ?? 0);
    // A time to come: the clock was set back since.
    if (Math.abs(Date.now() - builtAt) < 10_000) return undefined;
    if (known?.builtAt !== builtAt) known = { builtAt, files: listFiles(folder) };
    return known.files;
  };
}

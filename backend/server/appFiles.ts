import { createReadStream } from "node:fs";
import { readFile, stat } from "node:fs/promises";
import { extname, join, normalize, resolve, sep } from "node:path";
import { Readable } from "node:stream";
import { promisify } from "node:util";
import { gzip } from "node:zlib";
import { type Context, Hono } from "hono";
import { accepts } from "hono/accepts";
import type { ServerEnv } from "./serverEnv";

const types: Record<string, string> = {
  ".css": "text/css; charset=utf-8",
  ".html": "text/html; charset=utf-8",
  ".ico": "image/x-icon",
  ".js": "text/javascript; charset=utf-8",
  ".json": "application/json; charset=utf-8",
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".svg": "image/svg+xml",
  ".txt": "text/plain; charset=utf-8",
  ".wasm": "application/wasm",
  ".webmanifest": "application/manifest+json",
  ".webp": "image/webp",
  ".woff2": "font/woff2",
};

/** Serves the built application. Addresses that are no file belong to its screens. */
export function appFiles(appFolder: string): Hono<ServerEnv> {
  const folder = resolve(appFolder);
  const routes = new Hono<ServerEnv>();
  // Packing the scripts for each device anew would take this process's time from the tills.
  const packed = new Map<string, Uint8Array<ArrayBuffer>>();
  routes.get("*", async (context) => {
    const path = decodePath(context.req.path);
    const isBuiltAsset = path?.startsWith("/assets/") ?? false;
    const candidates = path === null ? [] : [path, `${path}.html`];
    if (!isBuiltAsset) candidates.push("/index.html");

    for (const candidate of candidates) {
      const file = join(folder, normalize(candidate));
      const isInside = file.startsWith(folder + sep);
      const found = isInside ? await stat(file).catch(() => undefined) : undefined;
      if (!found?.isFile()) continue;
      const headers = {
        "Content-Type": types[extname(file)] ?? "application/octet-stream",
        // The names of built assets change with their content; everything else is asked for anew.
        "Cache-Control": isBuiltAsset ? "public, max-age=31536000, immutable" : "no-cache",
      };
      if (isBuiltAsset && /\.(js|css)$/.test(file) && takesPacked(context)) {
        const content = packed.get(file) ?? (await pack(file));
        packed.set(file, content);
        return context.body(content, 200, {
          ...headers,
          "Content-Encoding": "gzip",
          Vary: "Accept-Encoding",
        });
      }
      return context.body(Readable.toWeb(createReadStream(file)) as ReadableStream, 200, {
        ...headers,
        "Content-Length": String(found.size),
      });
    }
    return context.text("No se encontró la página.", 404);
  });
  return routes;
}

const takesPacked = (context: Context): boolean =>
  accepts(context, {
    header: "Accept-Encoding",
    supports: ["gzip", "identity"],
    default: "identity",
  }) === "gzip";

const pack = async (file: string) => new Uint8Array(await promisify(gzip)(await readFile(file)));

function decodePath(path: string): string | null {
  try {
    const decoded = decodeURIComponent(path);
    return decoded.includes("\0") ? null : decoded;
  } catch {
    return null;
  }
}

/** The application brings all its scripts with it; it may talk to a backend elsewhere, and take pictures from anywhere. */
export const contentSecurityPolicy = {
  defaultSrc: ["'self'"],
  connectSrc: ["'self'", "http:", "https:", "ws:", "wss:", "data:", "blob:"],
  imgSrc: ["'self'", "https:", "data:", "blob:"],
  mediaSrc: ["'self'", "data:", "blob:"],
  fontSrc: ["'self'", "data:"],
  styleSrc: ["'self'", "'unsafe-inline'"],
  frameSrc: ["'self'", "blob:"],
  workerSrc: ["'self'", "blob:"],
  objectSrc: ["'none'"],
  baseUri: ["'self'"],
  frameAncestors: ["'self'"],
};

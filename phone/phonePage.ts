import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import type { Plugin } from "vite";
import { listFiles, releaseId } from "../till/application/release";

const worker = fileURLToPath(new URL("./worker.js", import.meta.url));

/**
 * The application once more, at /mozo, for waiters on their own phones: the same page with a mark of its own, and the
 * worker by which the phone's browser keeps all of this build.
 */
export const phonePage = (): Plugin => ({
  name: "phone-page",
  // Only while developing somebody asks for it here: a build has one page, and makes the other one of it.
  transformIndexHtml: (html, { originalUrl = "" }) =>
    /^\/mozo\b/.test(originalUrl) ? asPhonePage(html) : html,
  writeBundle({ dir = "" }, bundle) {
    if (!("index.html" in bundle)) return; // a program, not the application
    writeFileSync(
      join(dir, "mozo.html"),
      asPhonePage(readFileSync(join(dir, "index.html"), "utf8")),
    );
    const files = listFiles(dir);
    const kept = files.flatMap(({ path }) => (path.endsWith(".html") ? [] : `/${path}`));
    const build = { name: releaseId(files), files: kept };
    const script = `const build = ${JSON.stringify(build)};\n${readFileSync(worker, "utf8")}`;
    writeFileSync(join(dir, "mozo-sw.js"), script);
  },
});

const asPhonePage = (html: string): string =>
  html
    .replace("/zelto.webmanifest", "/mozo.webmanifest")
    .replace("<head>", '<head>\n    <script src="/mozo.js"></script>');

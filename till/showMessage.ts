import { mkdtempSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { openWithSystem } from "./openExternal";
import { isOneFile } from "./packedFiles";

/** Says why the till doesn't open. Whoever starts it with its icon sees no console, and gets a page. */
export function showMessage(error: unknown): void {
  const isSentence = error instanceof Error && error.name === "Error" && !("code" in error);
  const text = isSentence ? error.message : `Zelto no pudo abrir. ${error}`;
  console.error(isSentence ? text : error);
  if (!isOneFile) return;
  const page = join(mkdtempSync(join(tmpdir(), "zelto-")), "aviso.html");
  const safeText = text.replace(/[&<]/g, (sign) => `&#${sign.charCodeAt(0)};`);
  writeFileSync(
    page,
    `<!doctype html><html lang="es"><meta charset="utf-8"><title>Zelto</title>
<body style="font: 17px/1.4 system-ui; max-width: 40rem; margin: 64px auto; padding: 0 16px"><h1>Zelto no pudo abrir</h1><p>${safeText}</p>`,
  );
  openWithSystem(pathToFileURL(page).href);
}

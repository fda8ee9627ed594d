import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { setTimeout as wait } from "node:timers/promises";
import { isDiskFull } from "./files";
import { openWithSystem } from "./openExternal";
import { isOneFile } from "./packedFiles";

/** Says why the till doesn't open. Whoever starts it with its icon sees no console, and gets a page. */
export async function showMessage(error: unknown): Promise<void> {
  const isSentence = error instanceof Error && error.name === "Error" && !("code" in error);
  const reason = isSentence ? error.message : `Zelto no pudo abrir. ${error}`;
  const text = isDiskFull(error) ? diskFull : reason;
  console.error(text);
  if (!isSentence) console.error(error);
  if (isOneFile) await showPage(text);
}

const diskFull =
  "El disco está lleno. Borra archivos que ya no necesites y vuelve a abrir Zelto: las ventas siguen ahí.";

/** The page comes from here, not from a file: the disk may have no room for one. */
async function showPage(text: string): Promise<void> {
  const safeText = text.replace(/[&<]/g, (sign) => `&#${sign.charCodeAt(0)};`);
  const page = `<!doctype html><html lang="es"><meta charset="utf-8"><title>Zelto</title>
<body style="font: 17px/1.4 system-ui; max-width: 40rem; margin: 64px auto; padding: 0 16px"><h1>Zelto no pudo abrir</h1><p>${safeText}</p>`;
  const server = createServer((_request, response) => {
    response.setHeader("Content-Type", "text/html; charset=utf-8");
    response.end(page, () => server.emit("shown"));
  });
  await once(server.listen(0, "127.0.0.1"), "listening");
  openWithSystem(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`);
  await Promise.race([once(server, "shown"), wait(60_000)]);
}

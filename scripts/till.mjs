// `npm run till -- --server https://…`: a till on this computer, from the project. With --demo it is a further till of
// the demo bakery, whose server must run at its first start.
import { existsSync, mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { buildApplication, buildTill } from "./build.mjs";

buildApplication();
buildTill();
if (process.argv.includes("--demo")) await prepareDemoTill();
await import(new URL("../dist/till/main.cjs", import.meta.url));

async function prepareDemoTill() {
  const folder = join(process.env.DATA_FOLDER || "data/demo", "caja");
  process.env.TILL_FOLDER = folder;
  if (existsSync(join(folder, "identidad.json"))) return;

  const server = `http://127.0.0.1:${process.env.PORT ?? 4400}`;
  const request = { method: "POST", headers: { "X-Zelto-Key": "demo" } };
  const answer = await fetch(`${server}/equipo/otra-caja`, request).catch(() => undefined);
  if (!answer?.ok) {
    console.error(`Start the demo first (npm start -- --demo): it doesn't answer at ${server}.`);
    process.exit(1);
  }
  const { identity, printer } = await answer.json();
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const write = (name, content) =>
    writeFileSync(join(folder, name), JSON.stringify(content), { mode: 0o600 });
  write("ajustes.json", { server, printers: [printer] });
  write("identidad.json", identity);
}

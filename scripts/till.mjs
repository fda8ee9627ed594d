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
  const isKnown = existsSync(join(folder, "identidad.json"));
  const server = `http://127.0.0.1:${process.env.PORT ?? 4400}`;
  process.argv.push("--server", server);

  const ask = async (what) => {
    const request = { method: "POST", headers: { "X-Zelto-Key": "demo" } };
    const answer = await fetch(`${server}/equipo/${what}`, request).catch(() => undefined);
    if (answer?.ok) return answer.json();
    if (!answer && isKnown) return undefined; // it sells on alone
    console.error(`Start the demo first (npm start -- --demo): it doesn't answer at ${server}.`);
    process.exit(1);
  };
  const printer = await ask("impresora");
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const write = (name, content) =>
    writeFileSync(join(folder, name), JSON.stringify(content), { mode: 0o600 });
  if (printer) write("ajustes.json", { printers: [printer] });
  if (!isKnown) write("identidad.json", await ask("otra-caja"));
}

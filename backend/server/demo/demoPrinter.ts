import { type AddressInfo, createServer } from "node:net";
import { Hono } from "hono";
import { html } from "hono/html";
import { formatTime } from "#core/calendar";
import { readTicket, textOnPaper } from "../../../testing/receipts/escPosReader";
import type { Printer } from "../../../till/printers/printer";
import { isLocalDevelopment } from "../addresses";
import { publicPage } from "../publicPage";
import type { ServerEnv } from "../serverEnv";
import type { Settings } from "../settings";

const keptJobs = 20;
const printerName = "Ticketera de prueba";

/** The demo shop's ticket printer: it takes bytes in the network as real ones do, and its paper can be read at /papel. */
export async function startDemoPrinter(settings: Settings) {
  const paper: { printer: string; printedAt: Date; text: string }[] = [];
  const print = (printer: string, data: Uint8Array) => {
    paper.unshift({ printer, printedAt: new Date(), text: readPaper(data) });
    paper.splice(keptJobs);
  };
  const server = createServer((socket) => {
    const parts: Buffer[] = [];
    socket.on("data", (part) => parts.push(part));
    socket.on("error", () => {});
    socket.on("end", () => {
      if (parts.length > 0) print(printerName, Buffer.concat(parts));
    });
  });
  const port = await new Promise<number>((resolve) => {
    // Another program has its port: the shop opens without a printer that answers.
    server.once("error", () => resolve(portFor(settings)));
    server.listen(portFor(settings), "127.0.0.1", () =>
      resolve((server.address() as AddressInfo).port),
    );
  });
  server.unref();

  const routes = new Hono<ServerEnv>().get("/papel", (context, next) => {
    if (!isLocalDevelopment(context, settings)) return next();
    return context.html(
      publicPage(
        "Papel de la ticketera",
        html`<header>
            <h1>Papel de la ticketera de prueba</h1>
            <p>Un administrador la elige en la caja, en «Personalización del negocio».</p>
          </header>
          ${paper.length === 0 ? html`<section><p>Todavía no imprimió nada.</p></section>` : ""}
          ${paper.map(
            ({ printer, printedAt, text }) => html`<section>
              <p class="small">${printer}, ${formatTime(printedAt, true)}</p>
              <pre>${text}</pre>
            </section>`,
          )}`,
        html`<meta http-equiv="refresh" content="5" />`,
      ),
    );
  });
  const printer: Printer = {
    id: `tcp:127.0.0.1:${port}`,
    name: printerName,
    connection: "system",
  };
  return { routes, printer, print };
}

/** Tills remember their printer, so it keeps its port: 100 above the one by which people reach the server. */
function portFor({ port, siteUrl }: Settings): number {
  const shownPort = siteUrl ? Number(new URL(siteUrl).port) : port;
  return shownPort ? shownPort + 100 : 0;
}

/** What a person would see: the ticket, its codes by what they say, and whether the drawer opened. */
function readPaper(bytes: Uint8Array): string {
  try {
    const ticket = readTicket(bytes, 48);
    const codes = ticket.codes.map((code) => `[Código QR: ${code}]`);
    const drawer = ticket.actions.some((action) => action.startsWith("cajón"));
    return [textOnPaper(ticket), ...codes, ...(drawer ? ["[Se abre el cajón]"] : [])].join("\n");
  } catch (error) {
    return `[La impresora no entendió lo que le llegó: ${(error as Error).message}]`;
  }
}

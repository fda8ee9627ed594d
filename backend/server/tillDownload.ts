import { createReadStream, existsSync, statSync } from "node:fs";
import { join } from "node:path";
import { Readable } from "node:stream";
import { type Context, Hono } from "hono";
import { html } from "hono/html";
import { serverMark } from "../../till/serverMark";
import { serverOrigin } from "../../till/tillSettings";
import { projectFolder } from "./projectFolder";
import { publicPage } from "./publicPage";
import type { ServerEnv } from "./serverEnv";
import type { Settings } from "./settings";

// The program that makes a computer a till, as `npm run build:till` leaves it.

const programs = { windows: "Zelto.exe", linux: "zelto" };
const builtPrograms = join(projectFolder, "dist/programas");

/** The address under which tills find this server: the one that people use. */
const siteAddress = (context: Context<ServerEnv>, settings: Settings): string =>
  settings.siteUrl ?? new URL(context.req.url).origin;

/** Where Windows tills get their program; undefined before it is built. */
export const installerAddress = (
  context: Context<ServerEnv>,
  settings: Settings,
): string | undefined =>
  existsSync(join(builtPrograms, programs.windows))
    ? new URL(`/descargar/${programs.windows}`, siteAddress(context, settings)).href
    : undefined;

export function tillDownload(settings: Settings, folder = builtPrograms): Hono<ServerEnv> {
  const isBuilt = (program: string) => existsSync(join(folder, program));
  const routes = new Hono<ServerEnv>();

  routes.get("/descargar", (context) => {
    const userAgent = context.req.header("user-agent") ?? "";
    const problem = addressProblem(siteAddress(context, settings));
    return context.html(
      /android|iphone|ipad/i.test(userAgent)
        ? phonePage(userAgent, problem, settings.androidStoreUrl)
        : downloadPage(userAgent, problem, isBuilt),
    );
  });

  routes.get("/descargar/:program", (context) => {
    const program = Object.values(programs).find((name) => name === context.req.param("program"));
    if (!program || !isBuilt(program)) return context.redirect("/descargar");
    const path = join(folder, program);
    // Behind its last byte the program finds the server that handed it out: nobody types an address.
    const mark = serverMark(new URL(siteAddress(context, settings)).origin);
    const content = Readable.from(withEnd(path, mark));
    return context.body(Readable.toWeb(content) as ReadableStream, 200, {
      "Content-Type": "application/octet-stream",
      "Content-Length": String(statSync(path).size + mark.length),
      "Content-Disposition": `attachment; filename="${program}"`,
      "Cache-Control": "no-store",
    });
  });

  return routes;
}

async function* withEnd(path: string, end: string) {
  yield* createReadStream(path);
  yield Buffer.from(end);
}

function addressProblem(address: string): string | null {
  try {
    serverOrigin(address);
    return null;
  } catch (error) {
    return (error as Error).message;
  }
}

function phonePage(userAgent: string, problem: string | null, storeUrl: string | undefined) {
  const android = html`<section>
    <h2>En Android</h2>
    <ol>
      <li>
        Pulsa <strong>Abrir Zelto</strong>, y después, en el menú ⋮ de Chrome,
        <strong>Agregar a la pantalla principal</strong>.
      </li>
      <li>Desde ahora ábrelo con su icono, también sin internet.</li>
    </ol>
  </section>`;
  const iPhone = html`<section>
    <h2>En iPhone</h2>
    <ol>
      <li>
        En Safari pulsa <strong>Abrir Zelto</strong>, y después, en Compartir, <strong>Agregar a inicio</strong>.
      </li>
      <li>Ábrelo con su icono, y recién ahí escribe tu correo y tu contraseña.</li>
    </ol>
  </section>`;
  const opening = html`<section>
    <p><a class="action" href="/mozo">Abrir Zelto</a></p>
    <p class="small">La primera vez, un administrador aprueba el celular desde sus notificaciones.</p>
  </section>`;
  const steps = [opening, ...(/android/i.test(userAgent) ? [android, iPhone] : [iPhone, android])];
  return publicPage(
    "Zelto en tu celular",
    html`<header>
        <h1>Zelto en tu celular</h1>
        <p>Con él los mozos toman los pedidos de las mesas.</p>
      </header>
      ${problem ? html`<section><p class="notice">${problem}</p></section>` : steps}
      <section>
        <p>Los cajeros cobran en una computadora, también con pantalla táctil: abre ahí esta misma dirección.</p>
        ${storeUrl ? html`<p><a class="action quiet" href="${storeUrl}">Descargar para Android</a></p>` : ""}
      </section>`,
  );
}

function downloadPage(
  userAgent: string,
  problem: string | null,
  isBuilt: (program: string) => boolean,
) {
  const isLinux = /linux/i.test(userAgent);
  const download = (program: string, label: string, isMain: boolean) =>
    isBuilt(program)
      ? html`<p><a class="action ${isMain ? "" : "quiet"}" href="/descargar/${program}">${label}</a></p>`
      : html`<p class="notice">
          El instalador todavía no está publicado. Quien cuida el servidor lo prepara con
          <code>npm run build:till</code>.
        </p>`;
  const windows = html`<section>
    <h2>Windows</h2>
    ${download(programs.windows, "Descargar para Windows", !isLinux)}
    <ol>
      <li>Si el navegador duda, elige <strong>Conservar</strong> y <strong>Conservar de todos modos</strong>.</li>
      <li>Abre el archivo <code>${programs.windows}</code>.</li>
      <li>
        Si Windows dice que protegió su PC, pulsa <strong>Más información</strong> y
        <strong>Ejecutar de todas formas</strong>.
      </li>
    </ol>
  </section>`;
  const linux = html`<section>
    <h2>Linux</h2>
    ${download(programs.linux, "Descargar para Linux", isLinux)}
    <ol>
      <li>En las propiedades del archivo <code>${programs.linux}</code>, permite ejecutarlo.</li>
      <li>Ábrelo.</li>
    </ol>
  </section>`;
  const afterwards = html`<section>
    <h2>Después</h2>
    <ol>
      <li>Zelto se abre solo, deja su icono en el escritorio y arranca con la computadora.</li>
      <li>Un cajero entra con su correo y su contraseña.</li>
      <li>Un administrador aprueba el equipo desde sus notificaciones.</li>
    </ol>
  </section>`;
  const steps = [...(isLinux ? [linux, windows] : [windows, linux]), afterwards];
  return publicPage(
    "Descargar Zelto",
    html`<header>
        <h1>Haz de esta computadora una caja</h1>
        <p>Vende con o sin internet. Necesita Windows 10 o posterior, o Linux, y Edge, Chrome o Chromium.</p>
      </header>
      ${problem ? html`<section><p class="notice">${problem}</p></section>` : steps}`,
  );
}

import { Hono } from "hono";
import { html } from "hono/html";
import { formatTime } from "#core/calendar";
import { isLocalDevelopment } from "../../addresses";
import { publicPage } from "../../publicPage";
import type { ServerEnv } from "../../serverEnv";
import type { Settings } from "../../settings";
import { createTestCertificate } from "./testCertificate";
import { type NextAnswer, type startTestTaxAuthority, testSolAccount } from "./testTaxAuthority";

const answers: Readonly<Record<NextAnswer, string>> = {
  accepted: "Aceptar",
  observed: "Aceptar con una observación",
  coded: "Aceptar con el código de una observación",
  rejected: "Rechazar",
  unreadable: "No leerlo",
  down: "No responder",
  slow: "Aceptar después de 20 segundos",
  lost: "Recibir el siguiente, y perder la respuesta",
};
const certificatePassword = "prueba";

/** What the stand-in for the tax authority received, how it answers, and what a company needs to register there. */
export function taxAuthorityPage(
  settings: Settings,
  authority: Awaited<ReturnType<typeof startTestTaxAuthority>>,
): Hono<ServerEnv> {
  const routes = new Hono<ServerEnv>();

  routes.get("/sunat", (context, next) => {
    if (!isLocalDevelopment(context, settings)) return next();
    return context.html(
      publicPage(
        "SUNAT de prueba",
        html`<header>
            <h1>SUNAT de prueba</h1>
            <p>Recibe los comprobantes de esta computadora. Nada sale de aquí.</p>
          </header>
          <section>
            <h2>Para registrar la empresa</h2>
            <p>Usuario SOL: ${testSolAccount.user} · Clave SOL: ${testSolAccount.password}</p>
            <form action="/sunat/certificado.p12">
              <label>RUC <input name="ruc" required pattern="[0-9]{11}" /></label>
              <button>Descargar certificado</button>
            </form>
            <p>Contraseña del certificado: ${certificatePassword}</p>
          </section>
          <section>
            <h2>Qué hace con los comprobantes</h2>
            <form method="post" action="/sunat">
              <select name="answer">
                ${Object.entries(answers).map(
                  ([answer, label]) =>
                    html`<option value="${answer}" ${answer === authority.nextAnswer() ? "selected" : ""}>
                      ${label}
                    </option>`,
                )}
              </select>
              <button>Guardar</button>
            </form>
          </section>
          ${
            authority.documents.length === 0
              ? html`<section><p>Todavía no llegó nada.</p></section>`
              : ""
          }
          ${authority.documents.map(
            ({ name, service, receivedAt, total, description, notes }) => html`<section>
              <h2>${name}</h2>
              <p class="small">
                ${service === "BETA" ? "Servicio de pruebas" : "Producción"} ·
                ${formatTime(receivedAt, true)} · S/ ${total}
              </p>
              <p>${[description, ...notes].join(" · ")}</p>
            </section>`,
          )}`,
      ),
    );
  });

  routes.post("/sunat", async (context, next) => {
    const isFromHere = context.req.header("origin") === new URL(context.req.url).origin;
    if (!isLocalDevelopment(context, settings) || !isFromHere) return next();
    const answer = String((await context.req.formData()).get("answer"));
    if (answer in answers) authority.answerNext(answer as NextAnswer);
    return context.redirect("/sunat", 303);
  });

  routes.get("/sunat/certificado.p12", (context, next) => {
    if (!isLocalDevelopment(context, settings)) return next();
    const ruc = (context.req.query("ruc") ?? "").replace(/\D/g, "");
    context.header("Content-Disposition", `attachment; filename="certificado-${ruc}.p12"`);
    context.header("Content-Type", "application/x-pkcs12");
    const file = createTestCertificate({ ruc, password: certificatePassword });
    return context.body(new Uint8Array(file));
  });

  return routes;
}

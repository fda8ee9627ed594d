import { type Context, Hono } from "hono";
import { html } from "hono/html";
import { formatTime } from "#core/calendar";
import { normalizeEmail } from "#core/emailRules";
import { isLocalDevelopment, offersGoogle, returnAddress } from "./addresses";
import type { MailKeeper } from "./mail/mailer";
import { publicPage } from "./publicPage";
import type { ServerEnv } from "./serverEnv";
import type { Settings } from "./settings";
import { addressWithSession } from "./signIn/signInRoutes";
import type { SignInService } from "./signIn/signInService";
import type { Signer } from "./signIn/tokens";

const mailPage = "/correo";

/** Where the e-mails are shown. Only the terminal tells it, and it stays the same as long as the data folder. */
export const mailPageOf = (signer: Signer): string => `${mailPage}/${signer.sign(mailPage)}`;

/**
 * Pages for trying Zelto on one's own computer: one shows the e-mails that can't leave it, another stands in for
 * Google's. Both hand any account to whoever opens them, and a proxy makes strangers look local. So the first one has a
 * secret address, and the second exists only where there is nothing but a demo.
 */
export function developmentPages(
  signer: Signer,
  mails: MailKeeper,
  service: SignInService,
  settings: Settings,
  siteUrl: () => string,
): Hono<ServerEnv> {
  const routes = new Hono<ServerEnv>();

  routes.get(`${mailPage}/:key`, async (context, next) => {
    const isKnown = signer.isSignature(mailPage, context.req.param("key"));
    if (!isKnown || !isLocalDevelopment(context, settings)) return next();
    context.header("Cache-Control", "no-store");
    return context.html(
      publicPage(
        "Correo",
        html`<header>
            <h1>Correo</h1>
            <p>Los correos no salen de esta computadora. Aquí están los últimos.</p>
          </header>
          ${mails.mails.length === 0 ? html`<section><p>Todavía no hay correos.</p></section>` : ""}
          ${mails.mails.map(
            (mail) => html`<section class="mail">
              <h2>${mail.subject}</h2>
              <p class="small">Para ${mail.to}, ${formatTime(mail.sentAt, true)}</p>
              ${mail.text.split("\n\n").map((paragraph) => html`<p>${linked(paragraph)}</p>`)}
            </section>`,
          )}`,
      ),
    );
  });

  routes.get("/auth/v1/authorize", (context) => {
    const back = returnAddress(context.req.query("redirect_to"), siteUrl(), settings);
    if (!offersGoogle(context, settings)) {
      const error = new URLSearchParams({
        error: "server_error",
        error_description: "Esta instalación no ofrece la entrada con Google.",
      });
      return context.redirect(`${back}#${error}`, 303);
    }
    return context.html(
      publicPage(
        "Entrar con Google (de prueba)",
        html`<header>
            <h1>Entrar con Google (de prueba)</h1>
            <p>Google no responde en esta computadora. Elige con qué cuenta entrar.</p>
          </header>
          <section>
            <form method="post" action="/auth/v1/authorize">
              <input type="hidden" name="redirect_to" value="${back}" />
              <p><label>Correo <input name="email" type="email" required autofocus /></label></p>
              <p><label>Nombre completo <input name="name" required /></label></p>
              <button>Entrar</button>
            </form>
          </section>`,
      ),
    );
  });

  routes.post("/auth/v1/authorize", async (context, next) => {
    if (!offersGoogle(context, settings) || isFromElsewhere(context)) return next();
    const form = await context.req.formData();
    const field = (name: string) => String(form.get(name) ?? "").trim();
    const email = normalizeEmail(field("email"));
    const session = await service.signInWithGoogle(email, field("name"), context.var.origin);
    const back = returnAddress(field("redirect_to"), siteUrl(), settings);
    return context.redirect(addressWithSession(back, session, "signup"), 303);
  });

  return routes;
}

/** Another site that is open in the same browser must not press the button. */
const isFromElsewhere = (context: Context<ServerEnv>) =>
  context.req.header("origin") !== new URL(context.req.url).origin;

const linked = (text: string) =>
  /^https?:\/\/\S+$/.test(text) ? html`<a href="${text}">${text}</a>` : text;

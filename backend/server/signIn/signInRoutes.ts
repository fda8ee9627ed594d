/*
 * Translates the HTTP calls of the client library into calls of `SignInService` and `Sessions`,
 * and their results into JSON or redirects. Handlers read the body through `readBody`, `text` and
 * `readEmail`, which throw a `RequestError` on bad input; `onError` turns what is thrown into the
 * answer. Codes are typed in and come by POST to /verify, while links from mails arrive there by
 * GET and end in a redirect with the session in the address.
 */
import { type Context, Hono } from "hono";
import { normalizeEmail } from "#core/emailRules";
import { offersGoogle, returnAddress } from "../addresses";
import type { ServerEnv } from "../serverEnv";
import type { Settings } from "../settings";
import { parseBody } from "../tables/requestBody";
import { RequestError, toRequestError } from "../tables/requestError";
import { accountToUser } from "./accounts";
import { endedText, type SessionAnswer, type Sessions } from "./sessions";
import type { LinkKind } from "./signInCodes";
import type { SignInService } from "./signInService";

type RequestContext = Context<ServerEnv>;

/** The sign-in calls of the client library, under /auth/v1. */
export function signInRoutes(
  service: SignInService,
  sessions: Sessions,
  settings: Settings,
  siteUrl: () => string,
): Hono<ServerEnv> {
  const routes = new Hono<ServerEnv>();

  // The client library reads `error_code` and `msg` from a failed answer; the tests see them as
  // `error.code` and `error.message`.
  routes.onError((error, context) => {
    const { status, code, message } = toRequestError(error);
    return context.json({ code: status, error_code: code, msg: message }, status);
  });

  // Of all that a hosted instance tells here, the application asks only for this.
  routes.get("/settings", (context) => {
    const google = offersGoogle(context, settings);
    return context.json({ external: { email: service.sendsMails, google } });
  });

  routes.post("/token", async (context) => {
    const body = await readBody(context);
    // Any other grant type, or none, is treated as a sign-in with password.
    if (context.req.query("grant_type") === "refresh_token") {
      return context.json(await sessions.refresh(text(body, "refresh_token")));
    }
    const password = text(body, "password");
    return context.json(
      await service.signInWithPassword(readEmail(body), password, context.var.origin),
    );
  });

  routes.post("/signup", async (context) => {
    if (!settings.isSignupOpen) {
      throw new RequestError(422, "signup_disabled", "Por ahora no se crean cuentas nuevas.");
    }
    const body = await readBody(context);
    const password = text(body, "password");
    return context.json(await service.signUp(readEmail(body), password, context.var.origin));
  });

  routes.post("/resend", async (context) => {
    // The answer is empty whether or not a code went out, so it doesn't tell if the address waits
    // for confirmation.
    await service.resendSignUpCode(readEmail(await readBody(context)), context.var.origin);
    return context.json({});
  });

  routes.post("/otp", async (context) => {
    await service.sendSignInCode(readEmail(await readBody(context)), context.var.origin);
    return context.json({});
  });

  routes.post("/recover", async (context) => {
    // Settled before the link is made, since the link carries it along as `redirect_to`.
    const back = returnAddress(context.req.query("redirect_to"), siteUrl(), settings);
    const toLink = (kind: LinkKind, secret: string) => linkAddress(siteUrl(), kind, secret, back);
    await service.sendRecoveryLink(readEmail(await readBody(context)), toLink, context.var.origin);
    return context.json({});
  });

  routes.post("/verify", async (context) => {
    const body = await readBody(context);
    const [type, email, code] = [text(body, "type"), readEmail(body), text(body, "token")];
    const { origin } = context.var;
    if (type === "email_change") {
      return context.json(await service.takeNewAddress(email, code, origin));
    }
    // Every remaining type counts as "email". The kind is part of the digest, so a code issued for
    // one kind can't be redeemed as another.
    const kind = type === "signup" ? "signup" : "email";
    return context.json(await service.verifyCode(kind, email, code, origin));
  });

  // The links in e-mails. Programs that look at links before people do ask with HEAD.
  routes.get("/verify", async (context) => {
    // Hono also runs GET handlers for HEAD requests. Without this line such a look would redeem
    // the link, and the person who clicks afterwards would find it used up.
    if (context.req.method === "HEAD") return context.body(null);
    const kind = context.req.query("type") === "invite" ? "invite" : "recovery";
    // Decided anew although /recover did so already: the query is whatever the opened address
    // says.
    const back = returnAddress(context.req.query("redirect_to"), siteUrl(), settings);
    const secret = context.req.query("token") ?? "";
    const session = await service.openLink(kind, secret, context.var.origin);
    return context.redirect(
      session
        ? addressWithSession(back, session, kind)
        : `${back}#error=access_denied&error_code=otp_expired&error_description=${encodeURIComponent(
            "El enlace ya se usó o venció. Pide otro.",
          )}`,
      303,
    );
  });

  routes.get("/user", async (context) =>
    context.json(accountToUser(await sessions.requireAccount(requireClaims(context)))),
  );

  routes.put("/user", async (context) => {
    const body = await readBody(context);
    const caller = { ...context.var.caller, claims: requireClaims(context) };
    const { origin } = context.var;
    // A new address goes first and alone: password or data in the same body are ignored, because
    // the address changes only when its code comes back.
    if ("email" in body) {
      return context.json(await service.sendNewAddressCode(caller, readEmail(body), origin));
    }
    const { password, data } = body;
    // Spreading `false` adds nothing, so a field that is missing or of the wrong type is left out,
    // and `update` can tell "no password" from a given one.
    const changes = {
      ...(typeof password === "string" && { password }),
      ...(typeof data === "object" && data !== null && { data }),
    };
    return context.json(await service.update(caller, changes, origin));
  });

  routes.post("/logout", async (context) => {
    const scope = context.req.query("scope");
    // A missing or unknown scope ends all sessions of the account, not just this one.
    const which = scope === "local" || scope === "others" ? scope : "global";
    await sessions.close(requireClaims(context), which);
    return context.body(null, 204);
  });

  return routes;
}

/** The address of an e-mail's link. It opens a session and goes on to `back`. */
export function linkAddress(siteUrl: string, type: LinkKind, token: string, back: string): string {
  const link = new URL("/auth/v1/verify", siteUrl);
  // `URLSearchParams` escapes `back`, so its own "?" or "&" can't run into the link's parameters.
  link.search = String(new URLSearchParams({ token, type, redirect_to: back }));
  return link.href;
}

/** The tokens go after the "#", which browsers never send to a server. */
export function addressWithSession(address: string, session: SessionAnswer, type: string): string {
  // Picks the fields one by one, so that anything else in the session's answer stays out of the
  // address.
  const { access_token, refresh_token, expires_in, token_type } = session;
  const tokens = { access_token, refresh_token, expires_in: String(expires_in), token_type, type };
  return `${address}#${new URLSearchParams(tokens)}`;
}

function requireClaims(context: RequestContext) {
  const { claims } = context.var.caller;
  if (!claims) throw new RequestError(403, "session_not_found", endedText);
  return claims;
}

async function readBody(context: RequestContext): Promise<Record<string, unknown>> {
  const body = parseBody(await context.req.text());
  // `typeof null` is "object" too, hence the second test; a bare string or number is refused as
  // well.
  if (typeof body === "object" && body !== null) return body as Record<string, unknown>;
  throw new RequestError(400, "bad_json", "La nube no entendió la solicitud.");
}

function text(body: Record<string, unknown>, name: string): string {
  const value = body[name];
  // An empty string passes here; limits on content are up to the caller.
  if (typeof value === "string") return value;
  throw new RequestError(400, "validation_failed", "La nube no entendió la solicitud.");
}

/** The address that a request names, as accounts have it. */
export function readEmail(body: Record<string, unknown>): string {
  const address = normalizeEmail(text(body, "email"));
  if (
    address.length <= 254 &&
    /^[^\s@<>"(),:;\\]+@[^\s@<>"(),:;\\]+\.[^\s@<>"(),:;\\]+$/.test(address)
  ) {
    return address;
  }
  throw new RequestError(422, "email_address_invalid", "Escribe un correo válido.");
}

import type { HttpBindings } from "@hono/node-server";
import { Hono } from "hono";
import { secureHeaders } from "hono/secure-headers";
import { appFiles, contentSecurityPolicy } from "../backend/server/appFiles";
import { addHostScript, type HostCommands, hostRoutes } from "./hostRoutes";
import { pageScript } from "./pageScript";
import { secondStarts } from "./secondStart";
import type { Presence } from "./window/presence";

interface TillPagesOptions {
  readonly origin: string;
  readonly key: string;
  readonly server: () => string;
  /** The script of a page that comes instead of the application, while there is something to ask first. */
  readonly question: () => string | undefined;
  /** Changes with an update. */
  readonly applicationFolder: () => string;
  readonly presence: Presence;
  readonly commands: HostCommands;
  /** For a second start of the program. */
  readonly bringToFront: () => void;
}

/** What the program answers at its address, which every page and program of this computer can reach. */
export function tillPages({ origin, key, server, ...options }: TillPagesOptions) {
  const script = () =>
    pageScript({ key: null, server: server(), tellsPresence: true }) + (options.question() ?? "");
  const pages = new Hono<{ Bindings: HttpBindings }>();

  pages.use(async (context, next) => {
    // A site whose name leads to this computer would pass for the till's own page.
    if (context.req.header("host") !== new URL(origin).host) return context.text("", 403);
    return next();
  });
  pages.use(
    secureHeaders({
      contentSecurityPolicy: { ...contentSecurityPolicy, frameAncestors: ["'none'"] },
      crossOriginResourcePolicy: "same-origin",
      strictTransportSecurity: false,
      xFrameOptions: "DENY",
    }),
  );
  pages.route("/", secondStarts(key, options.bringToFront));
  pages.route(
    "/",
    hostRoutes({
      commands: options.commands,
      script,
      mayCommand: (_context, sent) => sent === key,
    }),
  );
  pages.route("/", options.presence.routes);
  pages.get("*", async (context, next) => {
    await next();
    await addHostScript(context);
  });
  pages.get("*", async (context, next) =>
    options.question()
      ? context.html('<!doctype html><html lang="es"><head><title>Zelto</title></head></html>')
      : next(),
  );
  pages.get("*", (context) =>
    appFiles(options.applicationFolder()).fetch(context.req.raw, context.env),
  );
  return pages;
}

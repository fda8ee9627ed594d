import type { HttpBindings } from "@hono/node-server";
import { Hono } from "hono";
import { secureHeaders } from "hono/secure-headers";
import { appFiles, contentSecurityPolicy } from "../backend/server/appFiles";
import { addHostScript, type HostCommands, hostRoutes } from "./hostRoutes";
import { pageScript } from "./pageScript";
import type { Presence } from "./window/presence";

interface TillPagesOptions {
  readonly origin: string;
  readonly key: string;
  readonly server: string;
  /** Changes with an update. */
  readonly applicationFolder: () => string;
  readonly presence: Presence;
  readonly commands: HostCommands;
}

/** What the program answers at its address, which every page and program of this computer can reach. */
export function tillPages({ origin, key, server, ...options }: TillPagesOptions) {
  const script = pageScript({ key: null, server, tellsPresence: true });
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
  pages.route(
    "/",
    hostRoutes({
      commands: options.commands,
      script: () => script,
      mayCommand: (_context, sent) => sent === key,
    }),
  );
  pages.route("/", options.presence.routes);
  pages.get("*", async (context, next) => {
    await next();
    await addHostScript(context);
  });
  pages.get("*", (context) =>
    appFiles(options.applicationFolder()).fetch(context.req.raw, context.env),
  );
  return pages;
}

import { randomBytes, randomUUID } from "node:crypto";
import { type Context, Hono } from "hono";
import { demoBakeryId } from "#admin/demo/demoStoreIds";
import type { DeviceIdentity } from "#core/device/deviceIdentity";
import { computerCommands } from "../../../till/computerCommands";
import { addHostScript, hostPath, hostRoutes } from "../../../till/hostRoutes";
import { pageScript } from "../../../till/pageScript";
import type { Printer } from "../../../till/printers/printer";
import { isLocalDevelopment } from "../addresses";
import type { Database } from "../database/database";
import type { ServerEnv } from "../serverEnv";
import type { Settings } from "../settings";

/**
 * Cashiers sign in only on a till, whose program has the device's identity and its printers. At these addresses the
 * server does that program's part. Each has a storage of its own in the browser, so each is another device.
 */
export const demoHosts = { till: "caja.localhost", newDevice: "equipo-nuevo.localhost" };

interface DemoDevicesOptions {
  readonly settings: Settings;
  readonly database: Database;
  readonly till: DeviceIdentity;
  readonly printer: Printer;
}

export function demoDevices({ settings, database, till, printer }: DemoDevicesOptions) {
  const routes = new Hono<ServerEnv>();
  const isLocal = (context: Context) => isLocalDevelopment(context, settings);
  const hostOf = (context: Context) => new URL(context.req.url).hostname;
  const isDemoDevice = (context: Context) =>
    isLocal(context) && Object.values(demoHosts).includes(hostOf(context));

  /** Lets `npm run till -- --demo` in. It is a till of its own: two with one identity would number their sales alike. */
  routes.post(`${hostPath}/otra-caja`, async (context, next) => {
    // No page of another site can send this header.
    if (!isLocal(context) || !context.req.header("x-zelto-key")) return next();
    const identity = { deviceId: randomUUID(), secret: randomBytes(32).toString("base64url") };
    await database.query(
      `select private.register_device($1, private.device_digest($1, $2), $3, 'Caja del programa',
        '{"platform": "DESKTOP"}', null, null)`,
      [identity.deviceId, identity.secret, demoBakeryId],
    );
    return context.json({ identity, printer });
  });

  routes.route(
    "/",
    hostRoutes({
      script: (context) => (isDemoDevice(context) ? demoScript(till) : ""),
      mayCommand: isDemoDevice,
      commands: {
        // A new device keeps the identity that the browser makes for it.
        device_identity: (_args, context) => (hostOf(context) === demoHosts.till ? till : null),
        update_check: () => null,
        ...computerCommands(() => [printer]),
      },
    }),
  );

  routes.get("*", async (context, next) => {
    await next();
    if (isDemoDevice(context)) await addHostScript(context);
  });

  return routes;
}

/** A browser that knows an earlier demo shop starts anew: the two would become one. */
const demoScript = ({ deviceId }: DeviceIdentity): string => `
if (localStorage.getItem("demo") !== "${deviceId}") {
  localStorage.clear();
  sessionStorage.clear();
  indexedDB.deleteDatabase("Cirvanta_LocalDB");
  localStorage.setItem("demo", "${deviceId}");
}
${pageScript({ key: "demo", server: null, tellsPresence: false })}`;

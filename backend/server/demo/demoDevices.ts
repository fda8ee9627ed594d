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
import type { DemoAccess } from "./openDemo";
import { newIdentity, registerDevice } from "./registerDevice";

/**
 * Cashiers sign in only on a till, whose program has the device's identity and its printers. At these addresses the
 * server does that program's part. Each has a storage of its own in the browser, so each is another device.
 */
export const demoHosts = {
  till: "caja.localhost",
  newDevice: "equipo-nuevo.localhost",
  workshopTill: "taller.localhost",
};

interface DemoDevicesOptions {
  readonly settings: Settings;
  readonly database: Database;
  readonly access: Omit<DemoAccess, "password">;
  readonly printer: Printer;
}

export function demoDevices({ settings, database, access, printer }: DemoDevicesOptions) {
  const routes = new Hono<ServerEnv>();
  const identities = new Map([
    [demoHosts.till, access.till],
    [demoHosts.workshopTill, access.workshopTill],
  ]);
  const isLocal = (context: Context) => isLocalDevelopment(context, settings);
  const hostOf = (context: Context) => new URL(context.req.url).hostname;
  const isDemoDevice = (context: Context) =>
    isLocal(context) && Object.values(demoHosts).includes(hostOf(context));

  /** Lets `npm run till -- --demo` in. It is a till of its own: two with one identity would number their sales alike. */
  routes.post(`${hostPath}/otra-caja`, async (context, next) => {
    // No page of another site can send this header.
    if (!isLocal(context) || !context.req.header("x-zelto-key")) return next();
    const identity = newIdentity();
    await registerDevice(database, { identity, storeId: demoBakeryId, name: "Caja del programa" });
    return context.json({ identity, printer });
  });

  routes.route(
    "/",
    hostRoutes({
      script: (context) => (isDemoDevice(context) ? startAnew(access.till) + tillScript : ""),
      mayCommand: isDemoDevice,
      commands: {
        // A new device keeps the identity that the browser makes for it.
        device_identity: (_args, context) => identities.get(hostOf(context)) ?? null,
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
const startAnew = ({ deviceId }: DeviceIdentity): string => `
if (localStorage.getItem("demo") !== "${deviceId}") {
  localStorage.clear();
  sessionStorage.clear();
  indexedDB.deleteDatabase("Cirvanta_LocalDB");
  localStorage.setItem("demo", "${deviceId}");
}
`;

const tillScript = pageScript({ key: "demo", server: null, tellsPresence: false });

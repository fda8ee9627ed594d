import { type Context, Hono } from "hono";
import { demoBakeryId } from "#admin/demo/demoStoreIds";
import { restaurantKitchens } from "#admin/demo/restaurant/restaurantKitchens";
import { type DeviceIdentity, deviceIdentityKey } from "#core/device/deviceIdentity";
import { kitchenPrinterId } from "#salon/kitchen/stationRules";
import { computerCommands } from "../../../till/computerCommands";
import { addHostScript, hostPath, hostRoutes } from "../../../till/hostRoutes";
import { pageScript } from "../../../till/pageScript";
import type { Printer } from "../../../till/printers/printer";
import { listPrinters, sendToPrinter } from "../../../till/printers/printers";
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
  restaurantTill: "restaurante.localhost",
  kitchen: "cocina.localhost",
  waiterPhone: "mozo.localhost",
  workshopTill: "taller.localhost",
};

interface DemoDevicesOptions {
  readonly settings: Settings;
  readonly database: Database;
  readonly access: Omit<DemoAccess, "password" | "pins">;
  readonly printer: Printer;
  readonly print: (printer: string, data: Uint8Array) => void;
}

export function demoDevices({ settings, database, access, printer, print }: DemoDevicesOptions) {
  const routes = new Hono<ServerEnv>();
  const identities = new Map([
    [demoHosts.till, access.till],
    [demoHosts.restaurantTill, access.restaurantTill],
    [demoHosts.kitchen, access.kitchen],
    [demoHosts.waiterPhone, access.waiterPhone],
    [demoHosts.workshopTill, access.workshopTill],
  ]);
  const isLocal = (context: Context) => isLocalDevelopment(context, settings);
  const hostOf = (context: Context) => new URL(context.req.url).hostname;
  const isDemoDevice = (context: Context) =>
    isLocal(context) && Object.values(demoHosts).includes(hostOf(context));
  const isPhone = (context: Context) => hostOf(context) === demoHosts.waiterPhone;

  // No page of another site can send this header.
  const isTillProgram = (context: Context) =>
    isLocal(context) && Boolean(context.req.header("x-zelto-key"));

  /** Lets `npm run till -- --demo` in. It is a till of its own: two with one identity would number their sales alike. */
  routes.post(`${hostPath}/otra-caja`, async (context, next) => {
    if (!isTillProgram(context)) return next();
    const identity = newIdentity();
    await registerDevice(database, { identity, storeId: demoBakeryId, name: "Caja del programa" });
    return context.json(identity);
  });
  routes.post(`${hostPath}/impresora`, (context, next) =>
    isTillProgram(context) ? Promise.resolve(context.json(printer)) : next(),
  );

  routes.route(
    "/",
    hostRoutes({
      script: (context) => {
        if (!isDemoDevice(context)) return "";
        return startAnew(access.till) + (isPhone(context) ? phoneScript(access) : tillScript);
      },
      mayCommand: isDemoDevice,
      commands: {
        // A new device keeps the identity that the browser makes for it.
        device_identity: (_args, context) => identities.get(hostOf(context)) ?? null,
        update_check: () => null,
        ...computerCommands(() => [printer]),
        printer_list: () => listPrinters([printer]),
        printer_send: ({ printerId, data }) => {
          const kitchen = kitchenPrinters.get(String(printerId));
          if (kitchen) return print(kitchen, Uint8Array.from(data as number[]));
          return sendToPrinter(printerId, data, [printer]);
        },
      },
    }),
  );

  routes.get("*", async (context, next) => {
    await next();
    if (isDemoDevice(context)) await addHostScript(context);
  });

  return routes;
}

/** Nothing listens at the addresses of the restaurant's kitchens: their paper appears among the other. */
const kitchenPrinters = new Map(
  restaurantKitchens("").flatMap(({ name, printerTarget }) =>
    printerTarget ? [[kitchenPrinterId(printerTarget), name]] : [],
  ),
);

/** A browser that knows an earlier demo shop starts anew: the two would become one. */
const startAnew = ({ deviceId }: DeviceIdentity): string => `
let emptied;
if (localStorage.getItem("demo") !== "${deviceId}") {
  localStorage.clear();
  sessionStorage.clear();
  indexedDB.deleteDatabase("Cirvanta_LocalDB");
  localStorage.setItem("demo", "${deviceId}");
  const each = (items, drop) => items.then((found) => Promise.all(found.map(drop)));
  emptied = Promise.all([
    each(navigator.serviceWorker.getRegistrations(), (worker) => worker.unregister()),
    each(caches.keys(), (name) => caches.delete(name)),
  ]);
}
`;

const key = "demo";
const tillScript = pageScript({ key, server: null, tellsPresence: false });

/** A phone with which a waiter was let in already. All else its page does itself, as on any phone. */
const phoneScript = ({ waiterPhone }: Pick<DemoAccess, "waiterPhone">): string => `
localStorage.setItem("${deviceIdentityKey}", ${JSON.stringify(JSON.stringify(waiterPhone))});
if (location.pathname === "/") Promise.resolve(emptied).then(() => location.replace("/mozo"));
`;

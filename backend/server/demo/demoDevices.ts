import { readFileSync } from "node:fs";
import { join } from "node:path";
import { type Context, Hono } from "hono";
import type { DeviceIdentity } from "#core/device/deviceIdentity";
import { isLocalDevelopment } from "../addresses";
import { projectFolder } from "../projectFolder";
import type { ServerEnv } from "../serverEnv";
import type { Settings } from "../settings";

/**
 * Cashiers sign in only on a till, whose native host has the device's identity and its printers. At these addresses a
 * double of that host stands in. Each has a storage of its own in the browser, so each is another device.
 */
export const demoHosts = { till: "caja.localhost", newDevice: "equipo-nuevo.localhost" };

/** Makes a page run inside the double, at the addresses above. Everywhere else it is empty. */
export const deviceScript = "/equipo-de-prueba.js";

export function demoDevices(settings: Settings, till: DeviceIdentity): Hono<ServerEnv> {
  const routes = new Hono<ServerEnv>();
  const isDemoDevice = (context: Context<ServerEnv>) =>
    isLocalDevelopment(context, settings) &&
    Object.values(demoHosts).includes(new URL(context.req.url).hostname);

  routes.get(deviceScript, (context) => {
    const isTill = new URL(context.req.url).hostname === demoHosts.till;
    const script = isDemoDevice(context) ? hostScript(till, isTill) : "";
    return context.body(script, 200, {
      "Content-Type": "text/javascript; charset=utf-8",
      "Cache-Control": "no-store",
      // Another site that is open in the same browser must not read the till's secret.
      "Cross-Origin-Resource-Policy": "same-origin",
    });
  });

  routes.get("*", async (context, next) => {
    await next();
    const type = context.res.headers.get("Content-Type") ?? "";
    if (!isDemoDevice(context) || !type.startsWith("text/html")) return;
    const page = await context.res.text();
    context.res.headers.delete("Content-Length");
    context.res = context.html(
      page.replace("<head>", `<head><script src="${deviceScript}"></script>`),
    );
  });

  return routes;
}

/** A browser that knows an earlier demo shop starts anew: the two would become one. */
function hostScript(till: DeviceIdentity, isTill: boolean): string {
  const double = readFileSync(join(projectFolder, "testing/host/hostDouble.js"), "utf8");
  return `if (localStorage.getItem("demo") !== "${till.deviceId}") {
  localStorage.clear();
  sessionStorage.clear();
  indexedDB.deleteDatabase("Cirvanta_LocalDB");
  localStorage.setItem("demo", "${till.deviceId}");
  ${isTill ? `localStorage.setItem("hostDouble.identity", '${JSON.stringify(till)}');` : ""}
}
${double}`;
}

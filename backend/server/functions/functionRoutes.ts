import { Hono } from "hono";
import { originOf } from "../addresses";
import type { ServerEnv } from "../serverEnv";
import { toRequestError } from "../tables/requestError";
import type { DeviceAccessCheck } from "./deviceAccessCheck";

/** The functions that need more than SQL, such as checking a password. */
export function functionRoutes(deviceAccess: DeviceAccessCheck): Hono<ServerEnv> {
  const routes = new Hono<ServerEnv>();

  routes.onError((error, context) => {
    const { status, message } = toRequestError(error);
    return context.json({ error: message }, status);
  });

  routes.post("/device-access-check", async (context) => {
    const body: unknown = await context.req.json().catch(() => null);
    return context.json(await deviceAccess.answer(context.var.caller, originOf(context), body));
  });

  return routes;
}

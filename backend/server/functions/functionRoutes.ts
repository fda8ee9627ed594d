/*
 * Connects two POST routes to the objects that do the work, handing each the caller and origin
 * found in the request's context along with the parsed body.
 */
import { Hono } from "hono";
import type { ServerEnv } from "../serverEnv";
import { parseBody } from "../tables/requestBody";
import { toRequestError } from "../tables/requestError";
import type { DeviceAccessCheck } from "./deviceAccessCheck";
import type { InviteAdmin } from "./inviteAdmin";

/** The functions that need more than SQL, such as checking a password. */
export function functionRoutes(
  deviceAccess: DeviceAccessCheck,
  inviteAdmin: InviteAdmin,
): Hono<ServerEnv> {
  const routes = new Hono<ServerEnv>();

  // Whatever either route throws goes out as { error } with its own status. A wrong password in
  // the device check isn't thrown: it is returned as ok: false and leaves with status 200.
  routes.onError((error, context) => {
    const { status, message } = toRequestError(error);
    return context.json({ error: message }, status);
  });

  routes.post("/device-access-check", async (context) => {
    const body = parseBody(await context.req.text());
    return context.json(await deviceAccess.answer(context.var.caller, context.var.origin, body));
  });

  routes.post("/invite-admin", async (context) => {
    const body = parseBody(await context.req.text());
    return context.json(await inviteAdmin.answer(context.var.caller, context.var.origin, body));
  });

  return routes;
}

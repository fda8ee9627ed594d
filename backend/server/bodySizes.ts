import { type Context, Hono, type MiddlewareHandler } from "hono";
import { bodyLimit } from "hono/body-limit";
import type { Database } from "./database/database";
import { refusal } from "./models/invoiceScan";
import type { ServerEnv } from "./serverEnv";
import { runWithServerRights } from "./tables/caller";
import { parseBody } from "./tables/requestBody";
import { RequestError, toRequestError } from "./tables/requestError";

const kilobyte = 1024;
const megabyte = 1024 * kilobyte;

/** Tills send their records in one piece of about half a megabyte, but a single record can hold pictures. */
const longestPush = 20 * megabyte;
const longPush = 64 * kilobyte;
/** How much of long pushes may arrive at once, in all and from one sender. */
const longPushesAtOnce = 8 * longestPush;
const longPushesOfSender = 3 * longestPush;
/** Tills send at most 200 records at once, each of them once and with up to sixty fields. */
const mostRows = 1000;
const mostFields = 40_000;
const mostFieldsOfRecord = 150;

/** Nobody sends more than what he asks for needs. A few hundred large requests would end the server. */
export function bodySizes(database: Database): Hono<ServerEnv> {
  const routes = new Hono<ServerEnv>();
  routes.use("/auth/v1/*", atMost(16 * kilobyte));
  routes.use("/functions/v1/*", atMost(16 * kilobyte));

  // A certificate, or a document of a thousand lines with its signature.
  const apiCall = atMost(4 * megabyte);
  // A photo of 4 MB, written as text.
  const photo = atMost(6 * megabyte, refusal(413, "TOO_LARGE"));
  routes.use("/api/*", (context, next) =>
    (context.req.path === "/api/ai/invoice-scan" ? photo : apiCall)(context, next),
  );

  const push = atMost(longestPush);
  const otherCall = atMost(256 * kilobyte);
  const arriving = new Map<string, number>();
  routes.use("/rest/v1/*", async (context, next) => {
    if (context.req.path !== "/rest/v1/rpc/push_sync_records") return otherCall(context, next);
    const size = Number(context.req.header("content-length") ?? longestPush);
    if (size <= longPush) return push(context, next);
    try {
      // Whoever may not push at all is told so before his body is read.
      await runWithServerRights(database, context.var.caller, (connection) =>
        connection.query("select private.identify_push_caller()"),
      );
    } catch (error) {
      return refuse(context, toRequestError(error));
    }

    const { sender } = context.var.origin;
    const ofSender = arriving.get(sender) ?? 0;
    const ofAll = [...arriving.values()].reduce((sum, one) => sum + one, 0);
    if (ofSender + size > longPushesOfSender || ofAll + size > longPushesAtOnce) {
      const message = "La nube está muy ocupada. Intente de nuevo en unos segundos.";
      return refuse(context, new RequestError(503, "overloaded", message));
    }
    arriving.set(sender, ofSender + size);
    try {
      return await push(context, next);
    } finally {
      const left = (arriving.get(sender) ?? 0) - size;
      if (left > 0) arriving.set(sender, left);
      else arriving.delete(sender);
    }
  });
  routes.use("/rest/v1/rpc/push_sync_records", async (context, next) =>
    hasTooManyChanges(parseBody(await context.req.text())) ? refuse(context, tooMuch()) : next(),
  );
  return routes;
}

/** To merge a change, the database looks at every field that earlier ones changed: thousands of them take it minutes. */
function hasTooManyChanges(body: unknown): boolean {
  const rows = (body as { p_rows?: unknown } | null)?.p_rows;
  if (!Array.isArray(rows)) return false;
  if (rows.length > mostRows) return true;
  let fields = 0;
  const fieldsOfRecords = new Map<string, number>();
  return rows.some((row) => {
    const record = JSON.stringify([row?.tenant_id, row?.entity, row?.id]);
    const ofRow = Object.keys(row?.data ?? {}).length;
    const ofRecord = (fieldsOfRecords.get(record) ?? 0) + ofRow;
    fieldsOfRecords.set(record, ofRecord);
    fields += ofRow;
    return fields > mostFields || ofRecord > mostFieldsOfRecord;
  });
}

const atMost = (maxSize: number, answer = tooMuch()): MiddlewareHandler<ServerEnv> =>
  bodyLimit({
    maxSize,
    onError: (context) => refuse(context, answer),
  });

const tooMuch = () => new RequestError(413, "too_large", "Eso es demasiado para un solo envío.");

function refuse(context: Context, { status, code, message }: RequestError) {
  context.header("Connection", "close"); // what is left of the body would come before the next request
  return context.json({ code, error_code: code, message, msg: message, error: message }, status);
}

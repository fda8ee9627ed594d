import { Hono } from "hono";
import { reviewErrorMessages } from "#purchasing/orders/review/reviewRules";
import type { Database } from "../database/database";
import type { ServerEnv } from "../serverEnv";
import { parseBody } from "../tables/requestBody";
import { RequestError, toRequestError } from "../tables/requestError";
import { identifyAsker } from "./identifyAsker";
import { readInvoice, refusal } from "./invoiceReading";
import { type ModelAllowance, refusalStatus } from "./modelAllowance";
import type { ModelService } from "./modelService";
import { reviewReorder } from "./reorderReview";

/** What a language model does for a shop. */
export function modelRoutes(
  database: Database,
  model: ModelService,
  allowance: ModelAllowance,
): Hono<ServerEnv> {
  const routes = new Hono<ServerEnv>();

  routes.onError((error, context) => {
    const { status, code, message } = toRequestError(error);
    return context.json({ ok: false, code, error: message }, status);
  });

  routes.post("/reorder-review", async (context) => {
    const business = await identifyAsker(database, context.var.caller);
    const problem = await allowance.take(business, "REVIEW");
    if (problem) {
      throw new RequestError(refusalStatus[problem], problem, reviewErrorMessages[problem]);
    }
    const body = parseBody(await context.req.text());
    const adjustments = await reviewReorder(model, body, context.req.raw.signal);
    return context.json({ ok: true, adjustments });
  });

  routes.post("/invoice-scan", async (context) => {
    const business = await identifyAsker(database, context.var.caller);
    const problem = await allowance.take(business, "INVOICE");
    if (problem) throw refusal(refusalStatus[problem], problem);
    const body = parseBody(await context.req.text());
    const scan = await readInvoice(model, body, context.req.raw.signal);
    return context.json({ ok: true, scan });
  });

  return routes;
}

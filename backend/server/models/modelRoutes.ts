import { Hono } from "hono";
import { reviewErrorMessages } from "#purchasing/orders/review/reviewRules";
import type { Database } from "../database/database";
import type { ServerEnv } from "../serverEnv";
import { AttemptCounter } from "../signIn/attemptLimits";
import { parseBody } from "../tables/requestBody";
import { RequestError, toRequestError } from "../tables/requestError";
import { chatRoute } from "./chat";
import { identifyAsker } from "./identifyAsker";
import { readInvoice, refusal } from "./invoiceScan";
import type { ModelService } from "./modelService";
import { reviewReorder } from "./reorderReview";

const reviewsAMinute = 10;
const readingsAMinute = 10;

/** What a language model does for a shop. */
export function modelRoutes(database: Database, model: ModelService): Hono<ServerEnv> {
  const routes = new Hono<ServerEnv>();
  const reviews = new AttemptCounter(60_000);
  const readings = new AttemptCounter(60_000);

  routes.onError((error, context) => {
    const { status, code, message } = toRequestError(error);
    return context.json({ ok: false, code, error: message }, status);
  });

  routes.post("/reorder-review", async (context) => {
    const { asker } = await identifyAsker(database, context.var.caller);
    if (!model.isSetUp) {
      throw new RequestError(503, "AI_NOT_CONFIGURED", reviewErrorMessages.AI_NOT_CONFIGURED);
    }
    if (reviews.countOf(asker) >= reviewsAMinute) {
      throw new RequestError(429, "RATE_LIMIT", reviewErrorMessages.RATE_LIMIT);
    }
    reviews.add(asker, 1);
    const body = parseBody(await context.req.text());
    const adjustments = await reviewReorder(model, body, context.req.raw.signal);
    return context.json({ ok: true, adjustments });
  });

  routes.post("/invoice-scan", async (context) => {
    const { asker } = await identifyAsker(database, context.var.caller);
    if (!model.isSetUp) throw refusal(503, "AI_NOT_CONFIGURED");
    if (readings.countOf(asker) >= readingsAMinute) throw refusal(429, "RATE_LIMIT");
    readings.add(asker, 1);
    const body = parseBody(await context.req.text());
    const scan = await readInvoice(model, body, context.req.raw.signal);
    return context.json({ ok: true, scan });
  });

  routes.route("/chat", chatRoute(database, model));
  return routes;
}

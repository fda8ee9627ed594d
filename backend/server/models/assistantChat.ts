import { Hono } from "hono";
import { bodyLimit } from "hono/body-limit";
import type { Database } from "../database/database";
import type { ServerEnv } from "../serverEnv";
import { AttemptCounter } from "../signIn/attemptLimits";
import { parseBody } from "../tables/requestBody";
import { RequestError, toRequestError } from "../tables/requestError";
import { identifyAsker } from "./identifyAsker";
import type { ModelAllowance } from "./modelAllowance";
import type { ModelMessage, ModelService } from "./modelService";

const kilobyte = 1024;
const longestQuestion = 128 * kilobyte;
const bounds = { longest: 100 * kilobyte, patience: 30_000 };
const questionsAnHour = 100;

/**
 * Pemi's answers. The application shows an error that comes with a code as her words, and answers everything else by
 * itself: only the limit of the hour has one.
 */
export function assistantChat(
  database: Database,
  model: ModelService,
  allowance: ModelAllowance,
): Hono<ServerEnv> {
  const routes = new Hono<ServerEnv>();
  const questions = new AttemptCounter(60 * 60_000);

  routes.onError((error, context) => {
    const { status, message } = toRequestError(error);
    return context.json({ error: message }, status);
  });

  const isShort = bodyLimit({
    maxSize: longestQuestion,
    onError: (context) => {
      context.header("Connection", "close"); // what is left of the question would come before the next request
      return context.json({ error: "La pregunta es demasiado larga." }, 413);
    },
  });
  routes.post("/", isShort, async (context) => {
    const business = await identifyAsker(database, context.var.caller);
    const messages = readMessages(parseBody(await context.req.text()));
    if (!messages) throw new RequestError(400, "", "La pregunta no se entiende.");
    if (await allowance.take(business, "CHAT")) {
      throw new RequestError(503, "", "Pemi no está conectada a un servicio.");
    }
    if (questions.countOf(business) >= questionsAnHour) {
      const error = "Ya me hiciste muchas preguntas en esta hora. Vuelve a escribirme en un rato.";
      return context.json({ code: "LIMIT", error }, 429);
    }
    questions.add(business, 1);
    const reply = await model.ask(messages, context.req.raw.signal, bounds);
    if (!reply?.trim()) throw new RequestError(502, "", "Pemi no respondió.");
    return context.json({ reply });
  });
  return routes;
}

/** The instruction, the turns before and the question, or nothing when one of them isn't a text. */
function readMessages(body: unknown): ModelMessage[] | undefined {
  const { systemInstruction, history, message } = Object(body);
  if (!Array.isArray(history)) return undefined;
  const messages: ModelMessage[] = [
    { role: "system", content: systemInstruction },
    ...history.map((turn): ModelMessage => {
      return { role: turn?.role === "ai" ? "assistant" : "user", content: turn?.content };
    }),
    { role: "user", content: message },
  ];
  return messages.every(({ content }) => typeof content === "string") ? messages : undefined;
}

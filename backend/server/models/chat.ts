import { Hono } from "hono";
import { bodyLimit } from "hono/body-limit";
import type { Database } from "../database/database";
import type { ServerEnv } from "../serverEnv";
import { AttemptCounter } from "../signIn/attemptLimits";
import { parseBody } from "../tables/requestBody";
import { RequestError, toRequestError } from "../tables/requestError";
import { identifyAsker } from "./identifyAsker";
import type { ModelMessage, ModelService } from "./modelService";

const hour = 3_600_000;
const questionsAnHour = 100;
const patienceMs = 30_000;
const longestQuestion = 128 * 1024;
const longestReply = 100 * 1024;

const sentences = {
  TOO_LONG: "La pregunta es demasiado larga.",
  BAD_REQUEST: "Falta la pregunta.",
  NOT_SET_UP: "La IA no está disponible todavía.",
  NO_REPLY: "La IA no respondió. Intenta de nuevo en un momento.",
  LIMIT: "Tu negocio ya hizo muchas preguntas en esta hora. Intenta de nuevo más tarde.",
};

/**
 * What Pemi is asked. The application shows an answer that has a code as her own words, and answers by itself to every
 * other refusal: so only the limit has one.
 */
export function chatRoute(database: Database, model: ModelService): Hono<ServerEnv> {
  const routes = new Hono<ServerEnv>();
  const questions = new AttemptCounter(hour);

  routes.onError((error, context) => {
    const { status, code, message } = toRequestError(error);
    return context.json({ ...(code === "LIMIT" && { code }), error: message }, status);
  });

  const limit = bodyLimit({
    maxSize: longestQuestion,
    onError: (context) => {
      context.header("Connection", "close"); // what is left of the body would come before the next request
      return context.json({ error: sentences.TOO_LONG }, 413);
    },
  });
  routes.post("/", limit, async (context) => {
    const { business } = await identifyAsker(database, context.var.caller);
    if (!model.isSetUp) throw new RequestError(503, "NOT_SET_UP", sentences.NOT_SET_UP);
    const messages = messagesOf(parseBody(await context.req.text()));
    if (!messages) throw new RequestError(400, "BAD_REQUEST", sentences.BAD_REQUEST);
    if (questions.countOf(business) >= questionsAnHour) {
      throw new RequestError(429, "LIMIT", sentences.LIMIT);
    }
    questions.add(business, 1);
    const patience = AbortSignal.any([context.req.raw.signal, AbortSignal.timeout(patienceMs)]);
    const reply = (await model.ask(messages, patience))?.trim();
    if (!reply || Buffer.byteLength(reply) > longestReply) {
      throw new RequestError(502, "NO_REPLY", sentences.NO_REPLY);
    }
    return context.json({ reply });
  });
  return routes;
}

/** The instruction, what was said before, and the question; nothing when one of them makes no sense. */
function messagesOf(body: unknown): ModelMessage[] | undefined {
  const { message, systemInstruction, history } = (body ?? {}) as Record<string, unknown>;
  if (!isText(message) || !message.trim() || !isText(systemInstruction)) return undefined;
  if (!Array.isArray(history)) return undefined;
  const earlier = history.map((turn: unknown): ModelMessage | undefined => {
    const { role, content } = (turn ?? {}) as Record<string, unknown>;
    if (!isText(content) || (role !== "user" && role !== "ai")) return undefined;
    return { role: role === "ai" ? "assistant" : "user", content };
  });
  const said = earlier.filter((turn) => turn !== undefined);
  if (said.length < earlier.length) return undefined;
  return [
    { role: "system", content: systemInstruction },
    ...said,
    { role: "user", content: message },
  ];
}

const isText = (value: unknown): value is string => typeof value === "string";

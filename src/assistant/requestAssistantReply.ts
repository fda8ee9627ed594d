import { resolveAppUrl } from "#app/host/nativeHost";
import type { TenantId } from "#core/db/records/ids";
import { buildApiHeaders } from "#core/device/backendClient";

/** An earlier turn of the conversation, as it was shown. */
export interface AssistantHistoryEntry {
  readonly role: "user" | "ai";
  readonly content: string;
}

export interface AssistantResponse {
  /** The server's status says that it went well. A reply may come with any status. */
  readonly ok: boolean;
  /** Null when it isn't JSON, as a proxy's page. */
  readonly body: unknown;
}

/** A server that hangs must not keep anybody waiting: what is worked out here takes its place. */
const longestWaitMs = 40_000;

/** Asks the assistant's model once. Fails only when no response arrives. */
export async function requestAssistantReply(
  tenantId: TenantId,
  message: string,
  systemInstruction: string,
  history: readonly AssistantHistoryEntry[],
): Promise<AssistantResponse> {
  // Without a connection an access token that has run out would be asked for again and again.
  if (!navigator.onLine) throw new TypeError("There is no connection.");
  const signal = AbortSignal.timeout(longestWaitMs);
  const silence = new Promise<never>((_, giveUp) => {
    signal.addEventListener("abort", () => giveUp(signal.reason));
  });

  async function request(): Promise<AssistantResponse> {
    const response = await fetch(resolveAppUrl("/api/ai/chat"), {
      method: "POST",
      headers: await buildApiHeaders(tenantId),
      body: JSON.stringify({ message, systemInstruction, history }),
      signal,
    });
    return { ok: response.ok, body: parseJson(await response.text()) };
  }
  return Promise.race([request(), silence]);
}

/** For callers that asked for JSON: what the reply holds, or null when it isn't that. */
export function parseJsonReply(body: unknown): unknown {
  const { reply } = Object(body);
  return parseJson(
    typeof reply === "string" ? reply.replaceAll("```json", "").replaceAll("```", "").trim() : "",
  );
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

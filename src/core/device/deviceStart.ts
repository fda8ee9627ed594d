import { readNativeStart } from "#app/host/nativeIdentity";
import { type BackendClient, backendClient } from "./backendClient";

/**
 * Was this till opened on another computer since, from a copy of its folder? Null when the backend doesn't say: browsers
 * and tablets have no folder that somebody could copy, and without a connection nobody knows.
 */
export async function isOpenedElsewhere(
  backend: Pick<BackendClient, "rpc"> = backendClient,
  readStart: () => Promise<string | null> = readNativeStart,
): Promise<boolean | null> {
  let after: string | null = null;
  // Each round answers a question of the backend, or follows another window of this till that took a new number.
  for (let round = 0; round < 5; round++) {
    const start = await readStart();
    if (!start) return null;
    const { data, error } = await backend.rpc("claim_device_start", {
      p_start: start,
      p_after: after,
    });
    const answer = parseAnswer(data);
    if (error || !answer) return null;
    if (answer.last === start) return false;
    if (answer.isReplaced && (await readStart()) === start) return true;
    after = answer.last;
  }
  return null;
}

function parseAnswer(data: unknown): { isReplaced: boolean; last: string | null } | null {
  const row: unknown = Array.isArray(data) ? data[0] : null;
  if (typeof row !== "object" || row === null) return null;
  const { is_replaced, last_start } = row as Record<string, unknown>;
  return {
    isReplaced: is_replaced === true,
    last: typeof last_start === "string" ? last_start : null,
  };
}

import { resolveAppUrl } from "#app/host/nativeHost";
import type { TenantId } from "#core/db/records/ids";
import { buildApiHeaders } from "#core/device/backendClient";

export interface UnlockKeyAnswer {
  readonly keyId: string;
  /** 32 bytes in base64. */
  readonly key: string;
}

/** Somebody waits for the order to be saved. */
const patienceMs = 10_000;

/** Asks the server for the store's key. Null for every reason not to get one. */
export async function requestUnlockKey(tenantId: TenantId): Promise<UnlockKeyAnswer | null> {
  try {
    const response = await fetch(resolveAppUrl("/api/service/unlock-key"), {
      method: "POST",
      headers: await buildApiHeaders(tenantId),
      body: "{}",
      cache: "no-store",
      signal: AbortSignal.timeout(patienceMs),
    });
    return response.ok ? parseAnswer(await response.json()) : null;
  } catch {
    return null; // no connection, or a proxy's page
  }
}

function parseAnswer(answer: unknown): UnlockKeyAnswer | null {
  const { keyId, key } = Object(answer);
  return typeof keyId === "string" && typeof key === "string" ? { keyId, key } : null;
}

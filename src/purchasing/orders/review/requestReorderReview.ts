/*
 * Posts a review request to the server and turns what comes back into an Answer: the adjustments
 * that pass the shared rules, or a code with a message to show. The steps narrow down in turn,
 * from no response, to a body that can't be read, to a refusal by the server.
 */
import { resolveAppUrl } from "#app/host/nativeHost";
import { type Answer, failed } from "#core/answer";
import type { TenantId } from "#core/db/records/ids";
import { buildApiHeaders } from "#core/device/backendClient";
import {
  parseReviewAdjustments,
  type ReviewAdjustment,
  type ReviewFailure,
  type ReviewRequest,
  reviewErrorMessages,
} from "./reviewRules";

/**
 * The codes the server may name. OFFLINE and BAD_RESPONSE are missing because the device decides
 * on those itself. Typed as unknown so that includes takes an unchecked body.code.
 */
const serverCodes: readonly unknown[] = [
  "BAD_REQUEST",
  "RATE_LIMIT",
  "AI_NOT_CONFIGURED",
  "AI_UNAVAILABLE",
] satisfies ReviewFailure[];

type ReviewAnswer = Answer<readonly ReviewAdjustment[], { readonly code: ReviewFailure }>;

/** Asks the server what a model would change of the order. */
export async function requestReorderReview(
  request: ReviewRequest,
  tenantId: TenantId,
): Promise<ReviewAnswer> {
  let response: Response;
  try {
    response = await fetch(resolveAppUrl("/api/ai/reorder-review"), {
      method: "POST",
      headers: await buildApiHeaders(tenantId),
      body: JSON.stringify(request),
    });
  } catch {
    return refused("OFFLINE");
  }
  // A body that isn't JSON, or is null, becomes an empty object: the reads below can't throw, and
  // the answer ends as BAD_RESPONSE.
  const body = ((await response.json().catch(() => null)) ?? {}) as Record<string, unknown>;
  if (response.ok && body.ok === true) {
    return { ok: true, value: parseReviewAdjustments(body, request.items) };
  }
  const code = serverCodes.includes(body.code) ? (body.code as ReviewFailure) : "BAD_RESPONSE";
  return refused(code, typeof body.error === "string" ? body.error : undefined);
}

const refused = (code: ReviewFailure, message: string = reviewErrorMessages[code]) => ({
  ...failed(message),
  code,
});

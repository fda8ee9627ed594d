import { displayDate, limaDateTime } from "#core/calendar";
import type { User } from "#core/db/records/user";

type ActiveSession = NonNullable<User["activeSession"]>;

/** NONE: nothing to do. CLAIM: say that the account is in use here. TAKEN_OVER: it is in use elsewhere. */
export type ClaimDecision = "NONE" | "CLAIM" | "TAKEN_OVER";

/** `dismissedId`: the other device's session that the person chose to ignore. */
export function sessionClaimDecision(
  activeSession: ActiveSession | null | undefined,
  local: { readonly sessionId: string; readonly claimed: boolean } | null,
  dismissedId: string | null,
): ClaimDecision {
  if (!local || activeSession?.id === local.sessionId) return "NONE";
  if (!local.claimed || !activeSession) return "CLAIM";
  return activeSession.id === dismissedId ? "NONE" : "TAKEN_OVER";
}

/** "24/07 a las 14:05", in Lima. */
export function takeoverTimeText(startedAt: string): string {
  const { date, time } = limaDateTime(startedAt);
  return date ? `${displayDate(date).slice(0, 5)} a las ${time.slice(0, 5)}` : "hace un momento";
}

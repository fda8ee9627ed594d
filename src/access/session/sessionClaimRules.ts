import { limaDate } from "#core/db/money/limaDays";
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

const limaClock = new Intl.DateTimeFormat("es-PE", {
  timeZone: "America/Lima",
  hour: "2-digit",
  minute: "2-digit",
  hourCycle: "h23",
});

/** "24/07 a las 14:05", in Lima. */
export function takeoverTimeText(startedAt: string): string {
  const time = new Date(startedAt);
  if (Number.isNaN(time.getTime())) return "hace un momento";
  const [, month, day] = limaDate(time).split("-");
  return `${day}/${month} a las ${limaClock.format(time)}`;
}

import type { DeviceId, IsoTime, TenantId } from "#core/db/records/ids";
import { isEmail, normalizeEmail } from "#core/emailRules";

/** What this device keeps of the request for access that it has sent. */
export interface PendingAccessRequest {
  readonly requestId: string;
  /** Proves to the backend that the one who asks for the answer sent the request. */
  readonly nonce: string;
  readonly expiresAt: IsoTime;
  readonly email: string;
  readonly deviceName: string;
  /** The identity that asked. Requests of earlier versions lack it. */
  readonly deviceId?: DeviceId;
  /** The business whose own identity of this device asked. */
  readonly businessId?: TenantId;
}

export const accessRequestStatuses = [
  "PENDING",
  "APPROVED",
  "REJECTED",
  "CANCELLED",
  "EXPIRED",
  "REDEEMED",
] as const;

export type AccessRequestStatus = (typeof accessRequestStatuses)[number];

type FinalStatus = Exclude<AccessRequestStatus, "PENDING" | "APPROVED">;

export const isAccessRequestFinal = (status: AccessRequestStatus): status is FinalStatus =>
  status !== "PENDING" && status !== "APPROVED";

export const accessOutcomeTexts: Readonly<Record<FinalStatus, string>> = {
  REJECTED: "Un administrador rechazó la solicitud.",
  EXPIRED: "La solicitud venció sin respuesta. Puede enviarla de nuevo.",
  CANCELLED: "La solicitud fue cancelada.",
  REDEEMED: "Este permiso ya se usó. Envíe una solicitud nueva.",
};

/** The answer to "was it decided?"; null when the backend couldn't be asked. */
export interface AccessPoll {
  readonly status: AccessRequestStatus;
  readonly decisionNote: string | null;
}

/** How a request ended for good, as a sentence; null while there is something to wait for. */
export function accessRequestEnd(poll: AccessPoll | null, secondsLeft: number): string | null {
  if (!poll) return secondsLeft > 0 ? null : accessOutcomeTexts.EXPIRED;
  if (!isAccessRequestFinal(poll.status)) return null;
  return [accessOutcomeTexts[poll.status], poll.decisionNote].filter(Boolean).join(" ");
}

export const maxDeviceNameLength = 80;

/** Why a request can't be sent like this, or null. */
export function validateAccessRequestInput(email: string, deviceName: string): string | null {
  const name = deviceName.trim();
  if (!name) return "Escriba el nombre del equipo.";
  if (name.length > maxDeviceNameLength) {
    return `El nombre del equipo admite hasta ${maxDeviceNameLength} caracteres.`;
  }
  return isEmail(email) && normalizeEmail(email).length <= 160 ? null : "Escriba un correo válido.";
}

/** Whole seconds, rounded up; 0 for a time that can't be read. */
export const secondsUntil = (time: IsoTime, now: number): number =>
  Math.max(0, Math.ceil((Date.parse(time) - now) / 1000)) || 0;

/** Was a decision refused because somebody else had answered, or nobody in time? */
export const isAlreadyAnsweredError = (message: string): boolean =>
  message.includes("ya fue respondida, cancelada o vencio") ||
  message.includes("Solicitud no encontrada");

/** `payload`: of the approval request that the backend made of a request for access. */
export function isAccessRequestExpired(
  payload: Readonly<Record<string, unknown>>,
  now: number,
): boolean {
  return typeof payload.expiresAt === "string" && Date.parse(payload.expiresAt) <= now;
}

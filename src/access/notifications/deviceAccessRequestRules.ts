import { roleLabels } from "#admin/staff/roleRules";
import { minutesAgoText, minutesSince } from "#core/calendar";
import type { ApprovalRequest } from "#core/db/records/approvalRequest";
import type { IsoTime } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";

/** A request as lists show it. */
export interface DescribedRequest extends ApprovalRequest {
  /** A waiter asks to let his phone in. */
  readonly waiterAccess?: boolean;
  /** What it is about isn't here yet: nobody can know what he would say yes to. */
  readonly isSubjectMissing?: boolean;
}

/** Says who wants to let which device in. Other requests say themselves what they are about. */
export function describeDeviceAccess(
  request: ApprovalRequest,
  users: readonly Pick<User, "id" | "name" | "role">[],
  now: number,
): DescribedRequest {
  if (request.action !== "DEVICE_ACCESS") return request;
  const { payload, requestedByName, requestedAt } = request;
  const requester = users.find(({ id }) => id === request.requestedById);
  const who = requester
    ? `${requester.name} (${roleLabels[requester.role] ?? requester.role})`
    : requestedByName || "Alguien";
  const named = typeof payload.deviceName === "string" ? payload.deviceName : request.summary;
  const age = ageText(requestedAt, now);
  return {
    ...request,
    summary: `${who} pide entrar desde ${named.trim() || "un equipo nuevo"}${age && `, ${age}`}`,
    waiterAccess: requester?.role === "WAITER",
  };
}

function ageText(time: IsoTime, now: number): string {
  const minutes = minutesSince(time, now);
  if (minutes === null) return "";
  return minutes < 1 ? "hace un momento" : minutesAgoText(minutes);
}

export const waiterDeviceName = (name: string): string =>
  name.trim() ? `Teléfono de ${name.trim()}` : "Equipo de mesero";

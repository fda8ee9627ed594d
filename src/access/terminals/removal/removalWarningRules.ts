/*
 * Builds the Spanish warnings shown before a device is revoked, moved or has its open shift
 * closed. Two sources of doubt are kept apart: work that the last report counted as unsent, and
 * silence, during which sales may exist that nobody knows of. Unsent work refuses a move but only
 * warns before revoking; silence never forbids either. The functions are pure: the caller supplies
 * the report and the current time.
 */
import { minutesAgoText, minutesSince } from "#core/calendar";
import type { CashShift } from "#core/db/records/cashShift";
import type { DeviceSyncHealth } from "#platform/syncHealthRules";
import { formatCajaTime, isSilent, type Terminal } from "../cajaRules";

// What is said before a device loses its place in a business. Each entry of an answer is a paragraph.

type Report = Pick<DeviceSyncHealth, "pendingSales" | "pendingChanges" | "reportedAt">;
type Device = Pick<
  Terminal,
  "deviceName" | "status" | "deviceClass" | "lastSeenAt" | "isUnfetched"
>;

/**
 * An unfetched device gets a single paragraph, and its report and silence aren't looked at. For
 * others the question comes last, after any warnings.
 */
export const buildRevokeWarning = (device: Device, health: Report | null, now: number): string[] =>
  device.isUnfetched
    ? [`¿Quitar "${device.deviceName}"? Todavía no recogió su permiso y ya no podrá hacerlo.`]
    : [
        ...unsentWorkWarning(device, health, now),
        `¿Revocar "${device.deviceName}"? Quedará bloqueado y se borrarán los datos del negocio guardados en él, solo si ya están en la nube.`,
      ];

/** What the device can't send any more afterwards, as far as anybody knows. */
export function unsentWorkWarning(device: Device, health: Report | null, now: number): string[] {
  const unsent = unsentWork(health, now);
  return [
    ...(unsent
      ? [
          `Atención: esta caja tiene ${unsent}. Si la revoca ahora, ya no podrá subirlos; conviene esperar a que quede al día.`,
        ]
      : []),
    ...silenceWarning(device, health, "revoca", now),
  ];
}

/** Why a device can't be moved to another store yet; null when it can. */
export function moveRefusal(
  { deviceName }: Pick<Device, "deviceName">,
  health: Report | null,
  now: number,
): string | null {
  const unsent = unsentWork(health, now);
  // Null passes straight through `&&`, and it is what allows the move.
  return unsent && `"${deviceName}" tiene ${unsent}. Espere a que quede al día para moverlo.`;
}

/** "2 ventas y 3 cambios sin subir a la nube (informó hace 1 min)", or null. */
function unsentWork(health: Report | null, now: number): string | null {
  // A missing report counts as nothing pending, so null here means that no unsent work is known,
  // not that there is none.
  const { pendingSales = 0, pendingChanges = 0, reportedAt = null } = health ?? {};
  // Zero counts turn into false and are dropped: 2 sales and 0 changes give "2 ventas", without
  // "y".
  const pending = [
    pendingSales > 0 && `${pendingSales} ventas`,
    pendingChanges > 0 && `${pendingChanges} cambios`,
  ].filter(Boolean);
  if (pending.length === 0) return null;
  const age = minutesAgoText(minutesSince(reportedAt, now));
  return `${pending.join(" y ")} sin subir a la nube (informó ${age})`;
}

/** It may have sold something since it was last heard. */
export function silenceWarning(
  device: Device,
  health: Report | null,
  act: "revoca" | "mueve",
  now: number,
): string[] {
  // The report's time wins even if the device was seen later: seen 1 minute ago but reported 15
  // minutes ago still warns. `lastSeenAt` stands in only without a report, and only for devices
  // expected to sell; otherwise null leads to no warning.
  const lastHeardAt = health?.reportedAt ?? (isExpectedToSell(device) ? device.lastSeenAt : null);
  if (!isSilent(lastHeardAt, now)) return [];
  return [
    `"${device.deviceName}" no informa a la nube desde ${formatCajaTime(lastHeardAt, now)}. Puede tener ventas hechas sin conexión que aquí no se conocen: si la ${act} ahora, ya no podrá subirlas.`,
  ];
}

/**
 * A revoked device or a waiter's can be quiet for hours without hiding sales, so its last
 * connection alone raises no alarm.
 */
const isExpectedToSell = ({ status, deviceClass }: Device): boolean =>
  status !== "REVOKED" && deviceClass !== "WAITER";

/**
 * Expects at least one open shift, since the sentence about the shift is always included.
 */
export function openShiftWarning(
  { deviceName, lastSeenAt }: Device,
  shifts: readonly Pick<CashShift, "cashierName" | "salesCount">[],
  now: number,
): string[] {
  // The set names each cashier once, in order of first appearance.
  const cashiers = [...new Set(shifts.map(({ cashierName }) => cashierName))].join(", ");
  const sales = shifts.reduce((sum, { salesCount }) => sum + (salesCount ?? 0), 0);
  // Both checks are needed: a device never seen isn't reported as silent, so without the null
  // check it would pass for connected.
  const isConnected = minutesSince(lastSeenAt, now) !== null && !isSilent(lastSeenAt, now);
  return [
    "Advertencia: no se debe desactivar una caja con el turno abierto o con ventas.",
    `"${deviceName}" tiene un turno abierto por ${cashiers} con ${sales} ${sales === 1 ? "venta" : "ventas"}.`,
    ...(isConnected
      ? ["Esta caja está conectada ahora: lo correcto es cerrar el turno desde ella."]
      : []),
    "Si continúa, el turno se cerrará sin descuadre, como si el dinero estuviera cuadrado, aunque nadie lo haya contado.",
  ];
}

import { displayDate, displayTime, limaDate, minutesSince } from "#core/calendar";
import type { CashShift } from "#core/db/records/cashShift";
import type { DeviceId, IsoTime, TenantId, UserId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";

// "Caja" is what shops call a device that works as a cash register.

/** A device of a business, as the backend lists it. */
export interface Terminal {
  readonly id: DeviceId;
  readonly tenantId: TenantId | null;
  readonly storeId?: TenantId | null;
  readonly fingerprint?: string | null;
  readonly deviceName: string;
  readonly status: "PENDING" | "APPROVED" | "SUSPENDED" | "REVOKED";
  /** It was let in, but hasn't heard of it yet. It stands under the id of its request. */
  readonly isUnfetched?: boolean | null;
  readonly registeredAt: IsoTime;
  readonly approvedAt?: IsoTime | null;
  readonly lastSeenAt?: IsoTime | null;
  readonly osInfo?: string | null;
  readonly browserInfo?: string | null;
  readonly hardwareSummary?: string | null;
  readonly approvedBy?: string | null;
  readonly notes?: string | null;
  readonly requestedBy?: string | null;
  readonly requestedAt?: IsoTime | null;
  readonly platform?: "WEB" | "DESKTOP" | "ANDROID" | null;
  readonly deviceClass?: "POS" | "WAITER" | null;
  readonly waiterUserId?: UserId | null;
}

export interface CajaOverview {
  /** How many cash registers the business has activated. Waiters' devices don't count. */
  readonly used: number;
  readonly waiters: number;
  readonly series: readonly CajaSeries[];
}

/** The three characters that follow the letter in a register's document series. */
interface CajaSeries {
  readonly terminalId: DeviceId;
  readonly tenantId: TenantId;
  readonly code: string;
}

export function parseCajaOverview(answer: unknown): CajaOverview {
  const { used, waiters, series } = membersOf(answer);
  return {
    used: countOf(used),
    waiters: countOf(waiters),
    series: Array.isArray(series) ? series.flatMap(parseSeries) : [],
  };
}

function parseSeries(entry: unknown): CajaSeries[] {
  const { terminalId, tenantId, code } = membersOf(entry);
  const isComplete = typeof terminalId === "string" && typeof tenantId === "string";
  if (!isComplete || typeof code !== "string" || !/^[0-9A-Z]{3}$/.test(code)) return [];
  return [{ terminalId, tenantId, code }];
}

export const membersOf = (value: unknown): Partial<Record<string, unknown>> =>
  typeof value === "object" && value !== null && !Array.isArray(value) ? value : {};

export function countOf(value: unknown): number {
  const count = typeof value === "number" || typeof value === "string" ? Number(value) : 0;
  return Number.isFinite(count) && count > 0 ? Math.floor(count) : 0;
}

/** The series of the register's receipts and invoices, such as "B001 y F001"; null while nobody knows. */
export function seriesLabel(
  overview: CajaOverview | null,
  terminal: Pick<Terminal, "id" | "tenantId" | "deviceClass">,
): string | null {
  if (terminal.deviceClass === "WAITER") return "Sin serie: equipo de mesero";
  if (!overview) return null;
  const own = overview.series.find(
    (entry) => entry.terminalId === terminal.id && entry.tenantId === terminal.tenantId,
  );
  return own ? `B${own.code} y F${own.code}` : "Serie pendiente";
}

export interface CajaStatus {
  readonly label: string;
  readonly tone: "success" | "warning" | "danger" | "neutral" | "info";
}

export const unfetchedStatus = { label: "Aprobada, sin recoger", tone: "info" } as const;

export const offlineAfterMinutes = 15;

/** Was it last heard so long ago that it may be selling without connection? Of one never heard nobody knows. */
export function isSilent(
  lastHeardAt: IsoTime | null | undefined,
  now: number,
): lastHeardAt is IsoTime {
  const minutes = minutesSince(lastHeardAt, now);
  return minutes !== null && minutes >= offlineAfterMinutes;
}

export function cajaStatusLabel(
  { status, lastSeenAt, isUnfetched }: Pick<Terminal, "status" | "lastSeenAt" | "isUnfetched">,
  openShift: Pick<CashShift, "cashierName" | "openedAt"> | undefined,
  now: number,
): CajaStatus {
  if (isUnfetched) return unfetchedStatus;
  if (status === "SUSPENDED") return { label: "Pausada", tone: "warning" };
  if (status === "REVOKED") return { label: "Revocada", tone: "danger" };
  if (openShift) {
    const since = formatCajaTime(openShift.openedAt, now);
    return { label: `Turno abierto por ${openShift.cashierName} desde ${since}`, tone: "success" };
  }
  if (isSilent(lastSeenAt, now)) {
    return { label: `Sin conexión desde ${formatCajaTime(lastSeenAt, now)}`, tone: "warning" };
  }
  return { label: "Cerrada", tone: "neutral" };
}

/** "14:05" for today, else "03/07 14:05". */
export function formatCajaTime(at: IsoTime, now: number): string {
  const day = limaDate(at);
  const time = displayTime(at);
  return day === limaDate(now) ? time : `${displayDate(day).slice(0, 5)} ${time}`;
}

/** The open shift of each register: the latest, should there be several. */
export function openShiftByTerminal(shifts: readonly CashShift[]): Map<DeviceId, CashShift> {
  const latest = new Map<DeviceId, CashShift>();
  for (const shift of shifts) {
    if (shift.status !== "OPEN" || shift.closedAt || !shift.terminalId) continue;
    const known = latest.get(shift.terminalId);
    if (!known || shift.openedAt > known.openedAt) latest.set(shift.terminalId, shift);
  }
  return latest;
}

/** Every store with its registers, main stores first. Devices that still wait for a yes are none. */
export function groupCajasByStore<
  Store extends Pick<Tenant, "id" | "parentTenantId" | "tradeName">,
>(
  terminals: readonly Terminal[],
  stores: readonly Store[],
): { readonly store: Store; readonly cajas: readonly Terminal[] }[] {
  const isBranch = (store: Store) => Number(Boolean(store.parentTenantId));
  return [...stores]
    .sort((a, b) => isBranch(a) - isBranch(b) || byText(a.tradeName, b.tradeName))
    .map((store) => ({
      store,
      cajas: terminals
        .filter(({ tenantId, status }) => tenantId === store.id && status !== "PENDING")
        .sort((a, b) => byText(a.deviceName, b.deviceName)),
    }));
}

const byText = (a = "", b = ""): number => a.localeCompare(b, "es");

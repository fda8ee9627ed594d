import {
  addDays,
  formatLongDate,
  hasDayForm,
  inTimeOrder,
  limaDate,
  limaMidnight,
} from "#core/calendar";
import type { IsoTime } from "#core/db/records/ids";
import { groupBy } from "#core/groupByRules";

/** A line of the platform's log. */
export interface AuditEntry {
  readonly id: string;
  readonly createdAt: IsoTime;
  readonly action: string;
  readonly tenantName?: string | null;
  /** Null where nobody was signed in. */
  readonly actorEmail?: string | null;
  readonly afterData?: Readonly<Record<string, unknown>> | null;
}

type Badge = "success" | "warning" | "danger" | "info" | "neutral" | "brand";
type ActionStyle = readonly [label: string, badge: Badge];

const actionStyles: Readonly<Record<string, ActionStyle>> = {
  TENANT_CREATE: ["Negocio creado", "brand"],
  BRANCH_CREATE: ["Sucursal creada", "brand"],
  TENANT_DELETE: ["Negocio eliminado", "danger"],
  TENANT_CLOSE: ["Negocio cerrado", "danger"],
  TENANT_TAX_ID_CHANGE: ["RUC cambiado", "warning"],
  TENANT_SET_REAL: ["Paso a negocio real", "info"],
  TENANT_MODULES: ["Modulos cambiados", "info"],
  TENANT_IGV: ["Tasa de IGV cambiada", "info"],
  DEVICE_APPROVE: ["Equipo aprobado", "success"],
  DEVICE_STATUS: ["Estado de equipo", "warning"],
  DEVICE_REASSIGN: ["Equipo movido", "info"],
  DEVICE_DELETE: ["Equipo quitado", "neutral"],
  ADMIN_REMOTE_LOGIN: ["Admin desde equipo no aprobado", "warning"],
  ADMIN_DEVICE_TRUSTED: ["Equipo de confianza por código", "warning"],
  PACK_BARCODES_APPLY: ["Codigos del catalogo", "info"],
  SYNC_DELETE: ["Registro borrado", "warning"],
  SYNC_REJECTED: ["Cambio rechazado", "danger"],
  USER_ROLE_CHANGE: ["Rol cambiado", "warning"],
};

export const auditActionStyle = (action: string): ActionStyle =>
  (Object.hasOwn(actionStyles, action) && actionStyles[action]) || [action, "neutral"];

export const auditTypeFilters = [
  { id: "ALL", label: "Todo", actions: [] },
  {
    id: "DEVICES",
    label: "Equipos",
    actions: [
      "DEVICE_APPROVE",
      "DEVICE_STATUS",
      "DEVICE_REASSIGN",
      "DEVICE_DELETE",
      "ADMIN_REMOTE_LOGIN",
      "ADMIN_DEVICE_TRUSTED",
    ],
  },
  {
    id: "SETUP",
    label: "Altas y modulos",
    actions: ["TENANT_CREATE", "BRANCH_CREATE", "TENANT_MODULES", "PACK_BARCODES_APPLY"],
  },
] as const satisfies readonly { id: string; label: string; actions: readonly string[] }[];

export const activityPeriodLabels = {
  ALL: "Todo",
  TODAY: "Hoy",
  DAYS7: "7 dias",
  DAYS30: "30 dias",
  RANGE: "Rango",
} as const;
export type ActivityPeriod = keyof typeof activityPeriodLabels;

/** Two days as they are typed. */
export interface DayRange {
  readonly from: string;
  readonly to: string;
}

/** From the first moment of a period up to the first one after it; null where it has no end. */
export interface PeriodBounds {
  readonly from: IsoTime | null;
  readonly to: IsoTime | null;
}

export function activityPeriodBounds(
  period: ActivityPeriod,
  now: number,
  range: DayRange,
): PeriodBounds {
  const today = limaDate(now);
  const since = (days: number) => ({ from: limaMidnight(addDays(today, -days)), to: null });
  if (period === "TODAY") return since(0);
  if (period === "DAYS7") return since(6);
  if (period === "DAYS30") return since(29);
  if (period === "ALL") return { from: null, to: null };

  const days = [range.from, range.to].map((day) => (hasDayForm(day) ? day : null));
  const [first, last] = days[0] && days[1] ? [...days].sort() : days;
  return {
    from: first ? limaMidnight(first) || null : null,
    to: last ? limaMidnight(addDays(last, 1)) || null : null,
  };
}

export interface DayOfActivity {
  readonly day: string;
  readonly label: string;
  readonly entries: readonly AuditEntry[];
}

/** The newest day first, by Lima's calendar. */
export function groupAuditEntriesByDay(
  entries: readonly AuditEntry[],
  now: number,
): DayOfActivity[] {
  const today = limaDate(now);
  const sorted = [...entries].sort((a, b) => inTimeOrder(b.createdAt, a.createdAt));
  const days = groupBy(sorted, ({ createdAt }) => limaDate(createdAt));
  return [...days].map(([day, ofDay]) => ({ day, label: dayLabel(day, today), entries: ofDay }));
}

function dayLabel(day: string, today: string): string {
  if (day === today) return "Hoy";
  if (day === addDays(today, -1)) return "Ayer";
  return formatLongDate(day).replace(` de ${today.slice(0, 4)}`, "");
}

/** What a line says besides its action. */
export function auditDetailText({ action, afterData }: AuditEntry): string {
  if (!afterData) return "";
  if (action === "DEVICE_STATUS") return String(afterData.status ?? "");
  return action === "PACK_BARCODES_APPLY" ? `${afterData.updated ?? 0} productos` : "";
}

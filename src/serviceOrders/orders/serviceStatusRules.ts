import type { IsoTime } from "#core/db/records/ids";
import type { ServiceOrder, ServiceStatus } from "#core/db/records/serviceOrder";

type StatusGroup = "OPEN" | "READY" | "CLOSED";

const statuses: Readonly<Record<ServiceStatus, { group: StatusGroup; label: string }>> = {
  RECIBIDO: { group: "OPEN", label: "Recibido" },
  EN_DIAGNOSTICO: { group: "OPEN", label: "En diagnóstico" },
  EN_REPARACION: { group: "OPEN", label: "En reparación" },
  ESPERANDO_APROBACION: { group: "OPEN", label: "Esperando aprobación" },
  ESPERANDO_REPUESTO: { group: "OPEN", label: "Esperando repuesto" },
  LISTO: { group: "READY", label: "Listo para recoger" },
  NO_REPARADO: { group: "READY", label: "No reparado" },
  ENTREGADO: { group: "CLOSED", label: "Entregado" },
  CANCELADO: { group: "CLOSED", label: "Anulado" },
  ABANDONADO: { group: "CLOSED", label: "Abandonado" },
};

const statusesOf = (group: StatusGroup): readonly ServiceStatus[] =>
  (Object.keys(statuses) as ServiceStatus[]).filter((status) => statuses[status].group === group);

export const openServiceStatuses = statusesOf("OPEN");
export const waitingServiceStatuses: readonly ServiceStatus[] = [
  "ESPERANDO_APROBACION",
  "ESPERANDO_REPUESTO",
];
export const readyServiceStatuses = statusesOf("READY");
export const closedServiceStatuses = statusesOf("CLOSED");

export const serviceStatusLabel = (status: ServiceStatus): string => statuses[status].label;
export const isOpenServiceStatus = (status: ServiceStatus): boolean =>
  statuses[status].group === "OPEN";
export const isReadyServiceStatus = (status: ServiceStatus): boolean =>
  statuses[status].group === "READY";
export const isClosedServiceStatus = (status: ServiceStatus): boolean =>
  statuses[status].group === "CLOSED";

export const isNotCancelledOrAbandoned = (status: ServiceStatus): boolean =>
  status !== "CANCELADO" && status !== "ABANDONADO";

export function canChangeServiceStatus(from: ServiceStatus, to: ServiceStatus): boolean {
  if (from === to || isClosedServiceStatus(from)) return false;
  return isReadyServiceStatus(from) || (to !== "ENTREGADO" && to !== "ABANDONADO");
}

export function changeServiceStatus(
  order: ServiceOrder,
  to: ServiceStatus,
  now: IsoTime,
): ServiceOrder {
  if (!canChangeServiceStatus(order.status, to)) {
    const [before, after] = [order.status, to].map(serviceStatusLabel);
    throw new Error(`La orden no puede pasar de ${before} a ${after}`);
  }
  const { readyAt: before, closedAt: _reopened, ...rest } = order;
  const readyAt = readyTime(order, to, now) ?? (isClosedServiceStatus(to) ? before : undefined);
  return {
    ...rest,
    status: to,
    statusAt: now,
    updatedAt: now,
    ...(readyAt && { readyAt }),
    ...(isClosedServiceStatus(to) && { closedAt: now }),
  };
}

/** Since when it waits for its owner. */
function readyTime(order: ServiceOrder, to: ServiceStatus, now: IsoTime): IsoTime | undefined {
  if (!isReadyServiceStatus(to)) return undefined;
  return isReadyServiceStatus(order.status) ? (order.readyAt ?? now) : now;
}

import { StatusBadge, type StatusVariant } from "#app/widgets/StatusBadge";
import type { IsoTime } from "#core/db/records/ids";
import type { ServiceOrder, ServiceStatus } from "#core/db/records/serviceOrder";
import { type ServiceOrderBadge, serviceOrderBadges } from "../lists/serviceListRules";
import type { ServiceSettings } from "../orders/serviceSettingsRules";
import { serviceStatusLabel } from "../orders/serviceStatusRules";

const statusVariants: Readonly<Record<ServiceStatus, StatusVariant>> = {
  RECIBIDO: "info",
  EN_DIAGNOSTICO: "info",
  EN_REPARACION: "brand",
  ESPERANDO_APROBACION: "warning",
  ESPERANDO_REPUESTO: "warning",
  LISTO: "success",
  NO_REPARADO: "neutral",
  ENTREGADO: "neutral",
  CANCELADO: "danger",
  ABANDONADO: "danger",
};

export const OrderStatusBadge = ({ status }: { status: ServiceStatus }) => (
  <StatusBadge variant={statusVariants[status]}>{serviceStatusLabel(status)}</StatusBadge>
);

const badgeVariants: Readonly<Record<ServiceOrderBadge["key"], StatusVariant>> = {
  URGENT: "warning",
  OVERDUE: "danger",
  UNCLAIMED: "neutral",
};

interface OrderBadgesProps {
  order: ServiceOrder;
  now: IsoTime;
  settings: ServiceSettings;
}

/** What must catch the eye about an order. */
export const OrderBadges = ({ order, now, settings }: OrderBadgesProps) =>
  serviceOrderBadges(order, now, settings).map(({ key, label }) => (
    <StatusBadge key={key} variant={badgeVariants[key]}>
      {label}
    </StatusBadge>
  ));

import { displayDate, limaDate } from "#core/calendar";
import { formatMoney } from "#core/db/money/cents";
import type { ServiceOrder, ServiceOrderLine } from "#core/db/records/serviceOrder";
import { customerGreeting } from "#customers/customerGreetingRules";
import { serviceOrderTotals } from "../lines/serviceLineRules";
import { describeServiceDevice } from "../orders/serviceOrderRules";
import { isClosedServiceStatus, isReadyServiceStatus } from "../orders/serviceStatusRules";

export type ServiceMessage = "RECIBIDO" | "PRESUPUESTO" | "LISTO" | "RECORDATORIO";

export const serviceMessageLabels: Readonly<Record<ServiceMessage, string>> = {
  RECIBIDO: "Equipo recibido",
  PRESUPUESTO: "Presupuesto",
  LISTO: "Listo para recoger",
  RECORDATORIO: "Recordatorio de recojo",
};

/** What can be told about an order now, the most fitting first. */
export function serviceMessageOptions(
  order: ServiceOrder,
  lines: readonly ServiceOrderLine[],
  isUnclaimed: boolean,
): readonly ServiceMessage[] {
  if (isClosedServiceStatus(order.status)) return [];
  const options: readonly ServiceMessage[] = [
    "RECIBIDO",
    ...(serviceOrderTotals(lines).total > 0 ? (["PRESUPUESTO"] as const) : []),
    ...(isReadyServiceStatus(order.status) ? (["LISTO", "RECORDATORIO"] as const) : []),
  ];
  const suggested = suggestedMessage(order, isUnclaimed);
  return suggested ? [suggested, ...options.filter((message) => message !== suggested)] : options;
}

function suggestedMessage({ status }: ServiceOrder, isUnclaimed: boolean) {
  if (isReadyServiceStatus(status)) return isUnclaimed ? "RECORDATORIO" : "LISTO";
  return status === "RECIBIDO" || status === "EN_DIAGNOSTICO" ? "RECIBIDO" : undefined;
}

export function serviceMessageText(
  message: ServiceMessage,
  order: ServiceOrder,
  lines: readonly ServiceOrderLine[],
  businessName: string,
): string {
  const device = `${describeServiceDevice(order.device)} (orden ${order.number})`;
  return customerGreeting(order.customerName, businessName) + bodies[message](order, lines, device);
}

type MessageBody = (
  order: ServiceOrder,
  lines: readonly ServiceOrderLine[],
  device: string,
) => string;

const dayText = (moment: string): string => displayDate(limaDate(moment));

const bodies: Readonly<Record<ServiceMessage, MessageBody>> = {
  RECIBIDO({ reportedFault, promisedAt }, _lines, device) {
    const promise = promisedAt ? ` Fecha estimada de entrega: ${dayText(promisedAt)}.` : "";
    return ` Recibimos tu ${device}. Falla reportada: ${reportedFault}.${promise} Te avisaremos por aqui.`;
  },
  PRESUPUESTO({ diagnosis }, lines, device) {
    const found = diagnosis ? ` Diagnostico: ${diagnosis}.` : "";
    const total = formatMoney(serviceOrderTotals(lines).total);
    return ` El presupuesto de tu ${device} es ${total}.${found} Responde a este mensaje para aprobarlo.`;
  },
  LISTO({ status }, lines, device) {
    const { pending } = serviceOrderTotals(lines);
    const outcome =
      status === "NO_REPARADO"
        ? "no se pudo reparar y ya puedes recogerlo"
        : "ya esta listo para recoger";
    const balance = pending > 0 ? ` Saldo a pagar: ${formatMoney(pending)}.` : "";
    return ` Tu ${device} ${outcome}.${balance} Te esperamos.`;
  },
  RECORDATORIO({ readyAt }, _lines, device) {
    const since = readyAt ? ` desde el ${dayText(readyAt)}` : "";
    return ` Tu ${device} te espera en tienda${since}. Puedes recogerlo en nuestro horario de atencion.`;
  },
};

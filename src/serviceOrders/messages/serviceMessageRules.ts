import { displayDate, limaDate } from "#core/calendar";
import { type Cents, formatMoney } from "#core/db/money/cents";
import type { ServiceOrder, ServiceOrderLine } from "#core/db/records/serviceOrder";
import { customerGreeting } from "#customers/customerGreetingRules";
import { remainingForDepositCents } from "../charge/serviceDepositRules";
import { serviceOrderTotals } from "../lines/serviceLineRules";
import { promiseText } from "../orders/serviceDateRules";
import { describeServiceDevice, isLineToPay } from "../orders/serviceOrderRules";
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

/** What a message says of an order. */
interface ToldFacts {
  readonly order: ServiceOrder;
  readonly lines: readonly ServiceOrderLine[];
  /** Money that the customer left before, and that no sale has used up. */
  readonly unappliedCents: Cents;
}

export function serviceMessageText(
  message: ServiceMessage,
  facts: ToldFacts,
  businessName: string,
): string {
  const { customerName, device, number } = facts.order;
  const named = `${describeServiceDevice(device)} (orden ${number})`;
  return customerGreeting({ name: customerName }, businessName) + bodies[message](facts, named);
}

type MessageBody = (facts: ToldFacts, device: string) => string;

const dayText = (moment: string): string => displayDate(limaDate(moment));

const bodies: Readonly<Record<ServiceMessage, MessageBody>> = {
  RECIBIDO({ order: { reportedFault, promisedAt } }, device) {
    const promise = promisedAt ? ` Fecha estimada de entrega: ${promiseText(promisedAt)}.` : "";
    return ` Recibimos tu ${device}. Falla reportada: ${reportedFault}.${promise} Te avisaremos por aqui.`;
  },
  PRESUPUESTO({ order: { diagnosis }, lines }, device) {
    const found = diagnosis ? ` Diagnostico: ${diagnosis}.` : "";
    const total = formatMoney(serviceOrderTotals(lines).total);
    return ` El presupuesto de tu ${device} es ${total}.${found} Responde a este mensaje para aprobarlo.`;
  },
  LISTO({ order, lines, unappliedCents }, device) {
    const due = lines.filter((line) => isLineToPay(order, line));
    const toPay = remainingForDepositCents(due, unappliedCents);
    const outcome =
      order.status === "NO_REPARADO"
        ? "no se pudo reparar y ya puedes recogerlo"
        : "ya esta listo para recoger";
    const balance = toPay > 0 ? ` Saldo a pagar: ${formatMoney(toPay)}.` : "";
    return ` Tu ${device} ${outcome}.${balance} Te esperamos.`;
  },
  RECORDATORIO({ order: { readyAt } }, device) {
    const since = readyAt ? ` desde el ${dayText(readyAt)}` : "";
    return ` Tu ${device} te espera en tienda${since}. Puedes recogerlo en nuestro horario de atencion.`;
  },
};

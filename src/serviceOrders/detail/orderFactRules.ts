import { displayDate, displayTime, limaDate } from "#core/calendar";
import type { IsoTime } from "#core/db/records/ids";
import type { ServiceOrder } from "#core/db/records/serviceOrder";
import { intakeStateText } from "../intake/intakeCheckRules";
import { accessoryLabels } from "../orders/accessoryRules";
import { givenWarrantyDays, noWarrantyText, promiseText } from "../orders/serviceDateRules";
import { describeServiceDevice } from "../orders/serviceOrderRules";

interface OrderFact {
  readonly label: string;
  readonly value: string;
}

interface OtherNames {
  /** Of the order whose warranty this one uses; null when it can't be read. */
  readonly originNumber: string | null;
  readonly receivedBy: string;
  /** Unknown until what happened to the order has arrived, too. */
  readonly deliveredBy: string | undefined;
}

/** What is known of an order, without what nobody noted. */
export function orderFacts(order: ServiceOrder, names: OtherNames): OrderFact[] {
  const { device, originOrderId, promisedAt, deliveredAt } = order;
  const facts: readonly [label: string, value: string | undefined][] = [
    ["Reingreso por garantía de", originOrderId && (names.originNumber ?? "Otra orden")],
    ["Cliente", `${order.customerName} · ${order.customerPhone}`],
    ["Equipo", [describeServiceDevice(device), device.color].filter(Boolean).join(" · ")],
    ["IMEI o serie", device.imei],
    ["Falla que cuenta el cliente", order.reportedFault],
    ["Diagnóstico", order.diagnosis],
    ["Estado al recibir", intakeStateText(order)],
    ["Accesorios", accessoryNames(order)],
    ["Técnico", order.technicianName],
    ["Recibido", `${shortDateTime(order.receivedAt)} por ${names.receivedBy}`],
    ["Fecha prometida", promisedAt && promiseText(promisedAt)],
    [
      "Entregado",
      deliveredAt &&
        [shortDateTime(deliveredAt), names.deliveredBy && `por ${names.deliveredBy}`]
          .filter(Boolean)
          .join(" "),
    ],
    ["Garantía", warrantyText(order, names)],
    ["Notas internas", order.notes],
    ["Motivo de anulación", order.cancelReason],
  ];
  return facts.flatMap(([label, value]) => (value ? [{ label, value }] : []));
}

/** Here the note says what the other accessory is. */
const accessoryNames = ({ accessories, accessoriesNote }: ServiceOrder): string =>
  accessories
    .map((accessory) => (accessory === "OTRO" && accessoriesNote) || accessoryLabels[accessory])
    .join(", ");

function warrantyText(order: ServiceOrder, { originNumber }: OtherNames): string {
  const days = givenWarrantyDays(order);
  if (!days) return noWarrantyText(originNumber);
  const { warrantyUntil } = order;
  return warrantyUntil
    ? `${days} días, hasta el ${displayDate(warrantyUntil)}`
    : `${days} días desde la entrega`;
}

/** 24/12 18:05 */
export const shortDateTime = (moment: IsoTime): string =>
  `${displayDate(limaDate(moment)).slice(0, 5)} ${displayTime(moment)}`;

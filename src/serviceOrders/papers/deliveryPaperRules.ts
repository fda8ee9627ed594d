/*
 * Builds the print blocks of the paper a customer signs when the device is handed back. The facts
 * pass from serviceDeliveryBlocks to workDoneBlocks and warrantyBlocks, and the order of the array
 * is the order on paper. Whether the device was repaired, which wasRepaired tells from status and
 * events, decides the result line and which lines are listed. Nothing here reads or writes the
 * database.
 */
import { displayDate, displayDateTime } from "#core/calendar";
import type {
  ServiceLineKind,
  ServiceOrder,
  ServiceOrderEvent,
  ServiceOrderLine,
} from "#core/db/records/serviceOrder";
import { type PrintBlock, plain, row, separator, strong } from "#documents/tickets/printBlockRules";
import { isLineActive, lineNetCents } from "../lines/serviceLineRules";
import { accessoriesText } from "../orders/accessoryRules";
import { noWarrantyText } from "../orders/serviceDateRules";
import { deviceTypeNoun, reviewLineDescription } from "../orders/serviceOrderRules";
import {
  capitalized,
  labeledRow,
  type PaperBusiness,
  paperHead,
  signedEnd,
  titledList,
  titledText,
} from "./paperBlockRules";

interface DeliveryFacts {
  readonly business: PaperBusiness;
  readonly order: ServiceOrder;
  readonly lines: readonly ServiceOrderLine[];
  /** The oldest first. */
  readonly events: readonly ServiceOrderEvent[];
  /** Of the order whose warranty this one uses. */
  readonly originNumber: string | null;
}

/** What the customer signs when the device goes back. */
export const serviceDeliveryBlocks = (facts: DeliveryFacts): PrintBlock[] => {
  // Without a deliveredAt the time of the last update is printed. An empty accessories text
  // becomes "Ninguno", which is why `||` is used there and not `??`.
  const { business, order } = facts;
  const { type, brand, model, imei } = order.device;
  return [
    ...paperHead(business, "CONSTANCIA DE ENTREGA", order.number),
    row("Recibido:", displayDateTime(order.receivedAt)),
    row("Entregado:", displayDateTime(order.deliveredAt ?? order.updatedAt)),
    ...labeledRow("Cliente:", order.customerName),
    ...labeledRow("Celular:", order.customerPhone),
    separator,
    ...labeledRow("Equipo:", capitalized(deviceTypeNoun(type))),
    ...labeledRow("Marca y modelo:", [brand, model].filter(Boolean).join(" ")),
    ...labeledRow("IMEI o serie:", imei),
    ...titledText("Falla que reportó el cliente:", order.reportedFault),
    ...workDoneBlocks(facts),
    ...titledText("Accesorios devueltos:", accessoriesText(order) || "Ninguno"),
    separator,
    ...warrantyBlocks(facts),
    ...labeledRow("Técnico:", order.technicianName),
    ...signedEnd("Recibí conforme el equipo"),
  ];
};

function workDoneBlocks({ order, lines, events }: DeliveryFacts): PrintBlock[] {
  const isRepaired = wasRepaired(order, events);
  // Drops void lines, and for an unrepaired device also those left undone. A LABOR line with a net
  // of 0 is then printed only if it is the review, while one with a net of 5000 cents stays. On a
  // repaired device a line given for free is still listed.
  const textsOf = (...kinds: readonly ServiceLineKind[]) =>
    lines
      .filter((line) => isLineActive(line) && kinds.includes(line.kind))
      .filter((line) => isRepaired || !isLeftUndone(line))
      .map((line) => lineQuantityText(line));
  return [
    ...titledText("Resultado:", isRepaired ? "Reparado" : "Se devuelve sin reparar"),
    ...titledText("Diagnóstico:", order.diagnosis),
    ...titledList("Trabajos realizados:", textsOf("LABOR")),
    ...titledList(
      "Repuestos cambiados:",
      textsOf("PART", "OUTSIDE_PART"),
      isRepaired ? "Ninguno" : undefined,
    ),
    ...titledList(
      "Repuestos que trajo el cliente:",
      textsOf("CUSTOMER_PART").map((text) => `${text} (sin garantía)`),
    ),
  ];
}

/** On the budget of a device that wasn't repaired: nobody paid for it, and it isn't the look at the device. */
const isLeftUndone = (line: ServiceOrderLine): boolean =>
  line.kind !== "CUSTOMER_PART" &&
  lineNetCents(line) === 0 &&
  line.description !== reviewLineDescription;

/** A delivered order tells it only by where it came from. */
function wasRepaired(order: ServiceOrder, events: readonly ServiceOrderEvent[]): boolean {
  if (order.status !== "ENTREGADO") return order.status !== "NO_REPARADO";
  // Needs the events oldest first: findLast then gives the latest delivery, should an order have
  // been delivered more than once.
  const delivery = events.findLast(
    ({ kind, payload }) => kind === "STATUS" && payload.to === "ENTREGADO",
  );
  // NO_REPARADO to ENTREGADO gives false. Without a delivery event the left side is undefined, so
  // the device counts as repaired.
  return delivery?.payload.from !== "NO_REPARADO";
}

/**
 * Both the date and the days are needed; 0 days lead to the "Garantía:" row just like a missing
 * date.
 */
const warrantyBlocks = ({
  order: { warrantyUntil, warrantyDays },
  originNumber,
}: DeliveryFacts): PrintBlock[] =>
  warrantyUntil && warrantyDays
    ? [
        strong("GARANTÍA"),
        plain(`${warrantyDays} días, hasta el ${displayDate(warrantyUntil)}.`),
        plain(
          "Cubre la mano de obra y los repuestos de la tienda. No cubre golpes, humedad ni manipulación de terceros.",
        ),
      ]
    : labeledRow("Garantía:", noWarrantyText(originNumber));

/**
 * A quantity of 2 gives "2 x Pantalla", a quantity of 1 just "Pantalla".
 */
export const lineQuantityText = ({ quantity, description }: ServiceOrderLine): string =>
  quantity === 1 ? description : `${quantity} x ${description}`;

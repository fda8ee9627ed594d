/*
 * Checks, builds, prices, voids, charges and releases the lines of a service order, and adds them
 * up. Nothing is stored here: a change comes back as a new line, so the caller has to save what it
 * gets. A line begins as PRESUPUESTADA, turns APROBADA once work has started, and is then either
 * charged, which shows in its saleId, or voided as ANULADA. These two fields steer the rest:
 * isLineActive feeds isLineChargeable, that feeds isUncharged, and the totals and charge lists
 * filter through them. Amounts are whole cents, and a discount belongs to the whole line.
 */
import { type Cents, multiplyCents, subtractCents, sumCents } from "#core/db/money/cents";
import type { DeviceId, IsoTime, ProductId, SaleId, UserId } from "#core/db/records/ids";
import type {
  PartPaidWith,
  ServiceLineId,
  ServiceLineKind,
  ServiceOrder,
  ServiceOrderEvent,
  ServiceOrderLine,
} from "#core/db/records/serviceOrder";
import { lineSaleIds, withoutVoidedSale } from "#pos/sales/chargedLineRules";
import { isClosedServiceStatus } from "../orders/serviceStatusRules";
import { withPartPurchase } from "../outsideParts/partPurchaseRules";
import { partPurchaseCostCents } from "./partCostRules";

/** A line as somebody enters it. */
export interface ServiceLineInput {
  /**
   * Chosen by the caller, so that a part can be paid by this id right after its line was added.
   */
  readonly id: ServiceLineId;
  readonly kind: ServiceLineKind;
  readonly productId?: ProductId | undefined;
  readonly description: string;
  /**
   * May be a fraction, such as 1.5 hours, but has to be above zero.
   */
  readonly quantity: number;
  readonly unitPriceCents: Cents;
  /**
   * Left out, it is stored as 0.
   */
  readonly unitCostCents?: Cents | undefined;
  readonly discountCents?: Cents | undefined;
  /** How a part that was bought outside was paid. */
  readonly partPaidWith?: PartPaidWith | undefined;
  readonly createdBy: UserId;
  readonly deviceId: DeviceId;
  readonly now: IsoTime;
}

/** A line as its form gives it. */
export type ServiceLineFields = Omit<ServiceLineInput, "createdBy" | "deviceId" | "now">;

/** In the order of the forms. */
export const serviceLineKindLabels: Readonly<Record<ServiceLineKind, string>> = {
  LABOR: "Mano de obra",
  PART: "Repuesto",
  OUTSIDE_PART: "Repuesto comprado afuera",
  CUSTOMER_PART: "Repuesto del cliente",
  PRODUCT: "Venta",
};

/** Does it come out of the shop's stock? */
export const isInventoryLineKind = (kind: ServiceLineKind): boolean =>
  kind === "PART" || kind === "PRODUCT";

type Priced = Pick<ServiceOrderLine, "unitPriceCents" | "quantity">;
/**
 * Just the fields a price needs, so that entered input and stored lines go through the same sums.
 */
type PricedLine = Priced & { readonly discountCents?: Cents | undefined };

export const lineGrossCents = ({ unitPriceCents, quantity }: Priced): Cents =>
  multiplyCents(unitPriceCents, quantity);

/**
 * The discount comes off once, after the quantity: 2 at 1000 with a discount of 500 give 1500, not
 * 1000.
 */
export const lineNetCents = (line: PricedLine): Cents =>
  subtractCents(lineGrossCents(line), line.discountCents ?? 0);

/** How much of the line the customer has said yes to; none when he never did. */
export const approvedAmountCents = (line: ServiceOrderLine): Cents | undefined =>
  line.status === "APROBADA" ? lineNetCents(line) : line.approvedFloorCents;

/**
 * Compares with undefined because 0 is an approved amount, too: an approved free line still counts
 * as approved.
 */
export const hasApprovedAmount = (line: ServiceOrderLine): boolean =>
  approvedAmountCents(line) !== undefined;

/**
 * Typed as unknown so that includes accepts whatever an event carries in payload.to; an event
 * without a status there just doesn't match.
 */
const workStatuses: readonly unknown[] = ["EN_REPARACION", "ESPERANDO_REPUESTO", "LISTO"];

/** Did anybody ever work on it? Also when the order was set back since. */
export const hasWorkStarted = (
  order: ServiceOrder,
  events: readonly ServiceOrderEvent[],
): boolean =>
  [order.status, ...events.map(({ payload }) => payload.to)].some((status) =>
    workStatuses.includes(status),
  );

/** Who lets the workshop begin has said yes to the budget: from then on it doesn't fall without a manager. */
export function approveStartedWork(
  order: ServiceOrder,
  lines: readonly ServiceOrderLine[],
  events: readonly ServiceOrderEvent[],
): readonly ServiceOrderLine[] {
  // Before any work the lines come back as the same array, with their statuses as they were.
  if (!hasWorkStarted(order, events)) return lines;
  // Voided lines must keep their status, or work that goes on would bring them back onto the bill.
  return lines.map((line) => (isLineActive(line) ? { ...line, status: "APROBADA" } : line));
}

/** Something was taken off the bill, and nothing is left to pay. */
export const isVoidedBill = (lines: readonly ServiceOrderLine[]): boolean => {
  // Also holds undefined, from lines that replace nothing; that does no harm, since only line ids
  // are looked up.
  const replaced = new Set(lines.map(({ replacesLineId }) => replacesLineId));
  // A voided line of 5000 without a successor, and nothing else to pay, makes this true. An order
  // without lines gives false, and so does one whose voided lines were all replaced, because then
  // the successor stands for the amount.
  return (
    serviceOrderTotals(lines).total === 0 &&
    lines.some((line) => !isLineActive(line) && !replaced.has(line.id) && lineNetCents(line) > 0)
  );
};

export const isLineActive = ({ status }: Pick<ServiceOrderLine, "status">): boolean =>
  status !== "ANULADA";

/** What a customer brings himself is never charged. */
export const isLineChargeable = (line: Pick<ServiceOrderLine, "status" | "kind">): boolean =>
  isLineActive(line) && line.kind !== "CUSTOMER_PART";

export const isUncharged = (line: ServiceOrderLine): boolean =>
  isLineChargeable(line) && !line.saleId;

/**
 * Lines that net 0 stay out, as there is nothing to collect; those from stock are picked up by
 * freeInventoryLines instead.
 */
export const linesToCharge = (lines: readonly ServiceOrderLine[]): ServiceOrderLine[] =>
  lines.filter((line) => isUncharged(line) && lineNetCents(line) > 0);

/**
 * Asks for a gross price, not a net one: what matters is that there is a price to take something
 * off.
 */
export const discountableLines = (lines: readonly ServiceOrderLine[]): ServiceOrderLine[] =>
  lines.filter((line) => isUncharged(line) && lineGrossCents(line) > 0);

/** Free parts and products of the shop: they leave the stock when the device is handed over. */
export const freeInventoryLines = (lines: readonly ServiceOrderLine[]): ServiceOrderLine[] =>
  lines.filter(
    (line) =>
      isUncharged(line) &&
      isInventoryLineKind(line.kind) &&
      line.productId !== undefined &&
      lineNetCents(line) === 0,
  );

/**
 * A line without approval has no floor, and nothing is less than negative infinity, so it may drop
 * freely. With 5000 approved, 4999 is below and 5000 is not.
 */
export const isBelowApprovedAmount = (before: ServiceOrderLine, after: PricedLine): boolean =>
  lineNetCents(after) < (approvedAmountCents(before) ?? Number.NEGATIVE_INFINITY);

export const discountBreaksApproval = (line: ServiceOrderLine, discountCents: Cents): boolean =>
  isBelowApprovedAmount(line, { ...line, discountCents });

/** Without the lines that a discount put another one in place of. */
export function visibleServiceLines(lines: readonly ServiceOrderLine[]): ServiceOrderLine[] {
  const replaced = new Set(lines.map(({ replacesLineId }) => replacesLineId));
  // A voided line is hidden only if both hold: it was voided for a discount, and another line
  // names it as replaced. Lines voided for other reasons stay in view.
  return lines.filter(
    (line) => isLineActive(line) || line.voidReason !== discountReason || !replaced.has(line.id),
  );
}

/**
 * Matched word for word against the voidReason of lines. If this text changed, lines voided under
 * the old one would show up again beside their replacements.
 */
export const discountReason = "Descuento";

/**
 * Two splits of the same money: billed and pending add up to total, and so do labor, parts and
 * products. The discount is already off all of them, so it must not be subtracted again.
 */
export interface ServiceOrderTotals {
  readonly total: Cents;
  readonly discount: Cents;
  readonly billed: Cents;
  readonly pending: Cents;
  readonly labor: Cents;
  readonly parts: Cents;
  readonly products: Cents;
  /** What the parts bought outside brought in beyond their cost. */
  readonly outsideProfit: Cents;
}

export function serviceOrderTotals(lines: readonly ServiceOrderLine[]): ServiceOrderTotals {
  // Voided lines and the customer's own parts drop out here, before any figure is taken.
  const counted = lines.filter(isLineChargeable);
  const sumOf = (wanted: (line: ServiceOrderLine) => boolean) =>
    sumCents(counted.filter(wanted).map(lineNetCents));
  // Cost is compared for these lines only: one sold for 9000 that cost 6000 adds 3000 to
  // outsideProfit.
  const outside = counted.filter(({ kind }) => kind === "OUTSIDE_PART");
  return {
    total: sumOf(() => true),
    discount: sumCents(counted.map(({ discountCents = 0 }) => discountCents)),
    billed: sumOf(({ saleId }) => saleId !== undefined),
    pending: sumOf(({ saleId }) => saleId === undefined),
    labor: sumOf(({ kind }) => kind === "LABOR"),
    parts: sumOf(({ kind }) => kind === "PART" || kind === "OUTSIDE_PART"),
    products: sumOf(({ kind }) => kind === "PRODUCT"),
    outsideProfit: subtractCents(
      sumCents(outside.map(lineNetCents)),
      sumCents(outside.map(partPurchaseCostCents)),
    ),
  };
}

/** Nothing of it may have been paid, not even on a line that was voided since. */
export const canCancelOrder = (
  { status }: ServiceOrder,
  lines: readonly ServiceOrderLine[],
): boolean => !isClosedServiceStatus(status) && !lines.some(({ saleId }) => saleId);

/**
 * Refuses fractions of a cent, NaN, negatives and numbers too big to be exact; 0 passes.
 */
const isAmount = (value: number): boolean => Number.isSafeInteger(value) && value >= 0;

/**
 * Throws at the first broken rule and returns nothing, so the order of the checks decides which
 * message somebody sees.
 */
export function validateServiceLineInput(input: ServiceLineInput): void {
  const { id, kind, productId, description, quantity, unitPriceCents } = input;
  const { unitCostCents = 0, discountCents = 0 } = input;
  const isFromStock = isInventoryLineKind(kind);
  // Checks at run time what the type only promises. Looking at own keys keeps inherited names such
  // as "toString" from passing as a kind.
  if (!Object.hasOwn(serviceLineKindLabels, kind))
    throw new Error(`Tipo de linea invalido: ${kind}`);
  if (!id.trim() || !description.trim()) {
    throw new Error("Falta el id o la descripcion de la linea");
  }
  if (!input.createdBy.trim() || !input.deviceId.trim()) {
    throw new Error("Falta quien o que equipo crea la linea");
  }
  if (!Number.isFinite(quantity) || quantity <= 0) {
    throw new Error(`Cantidad invalida: ${quantity}`);
  }
  // The result is compared with undefined and not tested for truth, because a wrong amount can be
  // NaN, which is falsy and would slip through.
  const wrongAmount = [unitPriceCents, unitCostCents].find((amount) => !isAmount(amount));
  if (wrongAmount !== undefined) throw new Error(`Monto invalido: ${wrongAmount}`);
  if (isFromStock && !productId?.trim()) {
    throw new Error("El repuesto o producto debe ser del inventario");
  }
  // Labour is exempt: it may name a product or not.
  if (!isFromStock && kind !== "LABOR" && productId?.trim()) {
    throw new Error("Lo comprado afuera o traido por el cliente no es del inventario");
  }
  if (kind === "CUSTOMER_PART" && (unitPriceCents > 0 || unitCostCents > 0)) {
    throw new Error("El repuesto del cliente no lleva precio");
  }
  if (!isAmount(discountCents)) throw new Error(`Descuento invalido: ${discountCents}`);
  // Comes after the checks of quantity and price, so the discount is held against a valid gross
  // amount.
  const gross = lineGrossCents(input);
  if (discountCents > gross) throw new Error("El descuento supera el precio de la linea");
  // With a gross of 5000, a discount of 4999 passes and 5000 doesn't. A line that is free from the
  // start, with price 0 and no discount, is still allowed.
  if (gross > 0 && discountCents === gross) {
    throw new Error("El descuento no puede dejar una linea en S/ 0.00");
  }
}

/**
 * The new line isn't approved, even when the order is already in repair; approveStartedWork is
 * what sets that status.
 */
export function newServiceLine(order: ServiceOrder, input: ServiceLineInput): ServiceOrderLine {
  if (isClosedServiceStatus(order.status)) throw new Error("Una orden cerrada no recibe lineas");
  validateServiceLineInput(input);
  const { productId, discountCents, partPaidWith, createdBy, deviceId, now } = input;
  // Optional fields are spread in only when they hold something: a blank productId or a discount
  // of 0 leaves no key at all, which the checks for undefined elsewhere count on.
  const line: ServiceOrderLine = {
    id: input.id,
    tenantId: order.tenantId,
    storeId: order.storeId,
    orderId: order.id,
    kind: input.kind,
    ...(productId?.trim() && { productId: productId.trim() }),
    description: input.description.trim(),
    quantity: input.quantity,
    unitPriceCents: input.unitPriceCents,
    unitCostCents: input.unitCostCents ?? 0,
    ...(discountCents && { discountCents }),
    status: "PRESUPUESTADA",
    createdBy,
    deviceId,
    createdAt: now,
    updatedAt: now,
  };
  // How a part was paid matters for OUTSIDE_PART alone; on other kinds partPaidWith is dropped
  // without an error.
  return line.kind === "OUTSIDE_PART" && partPaidWith
    ? withPartPurchase(line, partPaidWith, { by: createdBy, at: now })
    : line;
}

/** Lines stand in the order of their times: those that are added at once get one millisecond more each. */
export const newServiceLines = (
  order: ServiceOrder,
  inputs: readonly ServiceLineInput[],
): ServiceOrderLine[] =>
  inputs.map((input, index) =>
    newServiceLine(order, {
      ...input,
      now: new Date(Date.parse(input.now) + index).toISOString(),
    }),
  );

export interface ServiceLineVoid {
  readonly by: UserId;
  readonly at: IsoTime;
  /**
   * Required once the customer has approved an amount; spaces alone don't count as a reason.
   */
  readonly reason?: string | undefined;
}

/**
 * A charged line can't be voided: its sale has to let go of it first, through releaseLineFromSale.
 */
export function voidServiceLine(
  line: ServiceOrderLine,
  { by, at, reason }: ServiceLineVoid,
): ServiceOrderLine {
  const voidReason = reason?.trim();
  if (!isLineActive(line)) throw new Error("La linea ya esta anulada");
  if (line.saleId) throw new Error("La linea ya esta cobrada");
  if (!by.trim()) throw new Error("Falta quien anula la linea");
  if (hasApprovedAmount(line) && !voidReason) {
    throw new Error("Anular una linea aprobada pide un motivo");
  }
  return {
    ...line,
    status: "ANULADA",
    takenOff: true,
    voidedAt: at,
    voidedBy: by,
    ...(voidReason && { voidReason }),
    updatedAt: at,
  };
}

/**
 * Leaves the status alone: that a line is charged shows only in its saleId. A second charge is
 * refused, so one sale can't overwrite another.
 */
export function markLineCharged(
  line: ServiceOrderLine,
  saleId: SaleId,
  now: IsoTime,
): ServiceOrderLine {
  if (!isLineChargeable(line)) throw new Error("Esta linea no se cobra");
  if (line.saleId) throw new Error("La linea ya esta cobrada");
  if (!saleId.trim()) throw new Error("Falta la venta que cobra la linea");
  return { ...line, saleId, updatedAt: now };
}

/** The sale was cancelled: the line is free again, unless another one charged it, too. */
export function releaseLineFromSale(
  line: ServiceOrderLine,
  saleId: SaleId,
  now: IsoTime,
): ServiceOrderLine {
  if (!lineSaleIds(line).includes(saleId)) throw new Error("La linea no es de esa venta");
  const released = withoutVoidedSale(line, saleId, now);
  // A line with a voidedAt goes back to ANULADA when its last sale is gone; otherwise it would
  // count as uncharged and be billed again. While another sale holds it, it stays as it is.
  return released.saleId || !line.voidedAt ? released : { ...released, status: "ANULADA" };
}

import { assertCents, type Cents, formatMoney } from "#core/db/money/cents";
import type { IsoTime, UserId } from "#core/db/records/ids";
import type {
  PartPaidWith,
  PartPurchase,
  ServiceOrderLine,
  ServiceStatus,
} from "#core/db/records/serviceOrder";
import { lineCostCents, partPurchaseCostCents } from "../lines/partCostRules";
import { typedCents } from "../typedCentsRules";

// Parts that the workshop buys outside, and who paid for them.

export interface Payer {
  readonly by: UserId;
  readonly at: IsoTime;
}

/** In the order of the forms. */
export const partPaidWithLabels: Readonly<Record<PartPaidWith, string>> = {
  CASH_DRAWER: "Caja",
  DIGITAL: "Yape",
  OWN_MONEY: "Mi dinero",
  PENDING: "Aún no lo compro",
};
export const partPaidWithOptions = Object.keys(partPaidWithLabels) as readonly PartPaidWith[];

const pendingPartStatuses: readonly ServiceStatus[] = [
  "RECIBIDO",
  "EN_DIAGNOSTICO",
  "ESPERANDO_APROBACION",
];

/** Before the customer has agreed, nobody buys anything. */
export function defaultPartPaidWith(status: ServiceStatus, isDrawerOpen: boolean): PartPaidWith {
  if (pendingPartStatuses.includes(status)) return "PENDING";
  return isDrawerOpen ? "CASH_DRAWER" : "OWN_MONEY";
}

/** How a part was paid. Nothing for other lines. */
export function linePartPurchase({
  kind,
  partPurchase,
}: Pick<ServiceOrderLine, "kind" | "partPurchase">): PartPurchase | undefined {
  return kind === "OUTSIDE_PART" ? (partPurchase ?? { paidWith: "OWN_MONEY" }) : undefined;
}

export const pendingPartPurchases = (lines: readonly ServiceOrderLine[]): ServiceOrderLine[] =>
  lines.filter(
    (line) => line.status !== "ANULADA" && linePartPurchase(line)?.paidWith === "PENDING",
  );

/** The drawer paid for it and has nothing back yet. */
export function isPaidFromDrawer(line: ServiceOrderLine): boolean {
  const purchase = linePartPurchase(line);
  return (
    purchase?.paidWith === "CASH_DRAWER" && !purchase.refund && (purchase.amountCents ?? 0) > 0
  );
}

export function buildPartPurchase(
  line: ServiceOrderLine,
  paidWith: PartPaidWith,
  { by, at }: Payer,
  cashMovementId?: string,
  amountCents: Cents = lineCostCents(line),
): PartPurchase {
  if (paidWith === "PENDING") return { paidWith };
  if (assertCents(amountCents) < 0) throw new Error("El costo no puede ser negativo");
  return {
    paidWith,
    amountCents,
    paidAt: at,
    paidBy: by,
    ...(cashMovementId && { cashMovementId }),
  };
}

export const withPartPurchase = (
  line: ServiceOrderLine,
  paidWith: PartPaidWith,
  payer: Payer,
): ServiceOrderLine => ({ ...line, partPurchase: buildPartPurchase(line, paidWith, payer) });

export function payPendingPart(
  line: ServiceOrderLine,
  paidWith: PartPaidWith,
  payer: Payer,
  cashMovementId?: string,
  amountCents: Cents = lineCostCents(line),
): ServiceOrderLine {
  if (line.kind !== "OUTSIDE_PART") {
    throw new Error("Solo un repuesto comprado afuera se paga aparte");
  }
  if (line.status === "ANULADA") throw new Error("La linea esta anulada");
  if (linePartPurchase(line)?.paidWith !== "PENDING") {
    throw new Error("Este repuesto ya tiene su pago registrado");
  }
  if (paidWith === "CASH_DRAWER") {
    if (amountCents <= 0) throw new Error("Escribe el costo del repuesto para sacarlo de la caja");
    if (!cashMovementId) throw new Error("Falta la salida de caja del repuesto");
  }
  const partPurchase = buildPartPurchase(line, paidWith, payer, cashMovementId, amountCents);
  return { ...line, partPurchase, updatedAt: payer.at };
}

/** The part went back: with its money, or without. */
export function refundPartPurchase(
  line: ServiceOrderLine,
  recovered: boolean,
  { by, at }: Payer,
  cashMovementId?: string,
): ServiceOrderLine {
  const purchase = line.partPurchase;
  if (!purchase || !isPaidFromDrawer(line)) {
    throw new Error("Este repuesto no se pagó con la caja");
  }
  if (recovered && !cashMovementId) throw new Error("Falta la entrada de caja de la devolucion");
  const refund = { recovered, at, by, ...(recovered && cashMovementId && { cashMovementId }) };
  return { ...line, partPurchase: { ...purchase, refund }, updatedAt: at };
}

const paymentTexts: Readonly<Record<PartPaidWith, string>> = {
  CASH_DRAWER: "Pagado con caja",
  DIGITAL: "Pagado por Yape",
  OWN_MONEY: "Pagado con mi dinero",
  PENDING: "Pago pendiente, costo",
};

/** "Pagado con caja S/ 80.00 (presupuestado S/ 65.00)"; nothing for other lines. */
export function outsidePartPaymentText(line: ServiceOrderLine): string | undefined {
  if (line.kind !== "OUTSIDE_PART") return undefined;
  const cost = formatMoney(partPurchaseCostCents(line));
  if (!line.partPurchase) return `Costo ${cost}`;
  const { paidWith, refund } = line.partPurchase;
  const text = `${refund?.recovered ? "Devuelto a la caja" : paymentTexts[paidWith]} ${cost}`;
  const budgeted = lineCostCents(line);
  return budgeted === 0 || partPurchaseCostCents(line) === budgeted
    ? text
    : `${text} (presupuestado ${formatMoney(budgeted)})`;
}

/** Did somebody type more than the budget holds for the part? A line without a cost has no budget. */
export function isAboveBudgetedCost(line: ServiceOrderLine, typed: string): boolean {
  const budgeted = lineCostCents(line);
  return budgeted > 0 && (typedCents(typed.replace(",", ".")) ?? 0) > budgeted;
}

/** What a part cost, as typed. */
export function partCostInput(text: string): Cents {
  const cost = typedCents(text.replace(",", "."));
  if (cost === null) throw new Error("Escribe el costo con hasta 2 decimales");
  if (cost <= 0) throw new Error("Escribe cuánto te costó");
  return cost;
}

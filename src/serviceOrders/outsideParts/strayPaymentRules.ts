import { type Cents, subtractCents, sumCents, toCents } from "#core/db/money/cents";
import type { CashMovement } from "#core/db/records/cashShift";
import type { ServiceOrder, ServiceOrderLine } from "#core/db/records/serviceOrder";
import { groupBy } from "#core/groupByRules";
import { chainRoots } from "../lines/serviceLineChangeRules";
import { isLineActive } from "../lines/serviceLineRules";
import { isPaidFromDrawer } from "./partPurchaseRules";

// Devices that are out of touch pay the same part twice, or one pays what another has voided.

/** Cash that left a drawer for a part and stands for none. */
export interface StrayPartPayment {
  /** The line is void and nobody said what became of the money, or another payment counts for the part. */
  readonly kind: "VOIDED" | "DOUBLE";
  readonly line: ServiceOrderLine;
  readonly amountCents: Cents;
}

export function strayPartPayments(
  order: ServiceOrder,
  lines: readonly ServiceOrderLine[],
  movements: readonly CashMovement[],
): StrayPartPayment[] {
  const roots = chainRoots(lines);
  const parts = lines.filter(({ kind }) => kind === "OUTSIDE_PART");
  return [...groupBy(parts, ({ id }) => roots.get(id)).values()].flatMap((chain) => {
    const current = chain.find(isLineActive);
    const explained = new Set(
      chain
        .filter((line) => line === current || line.partPurchase?.refund)
        .flatMap(({ partPurchase }) => [
          partPurchase?.cashMovementId,
          partPurchase?.refund?.cashMovementId,
        ]),
    );
    const open = movements.filter(
      ({ id, serviceLineId }) =>
        !explained.has(id) && chain.some((line) => line.id === serviceLineId),
    );

    const voided = new Map<CashMovement, ServiceOrderLine>();
    for (const line of current ? [] : chain.filter(isPaidFromDrawer)) {
      const payment = open.find(({ id }) => id === line.partPurchase?.cashMovementId);
      if (payment) voided.set(payment, line);
    }
    // Whoever cancels an order is told that this money doesn't come back.
    const unanswered = order.status === "CANCELADO" ? [] : [...voided];
    const left = open.filter((movement) => !voided.has(movement));
    const sumOf = (wanted: CashMovement["type"]) =>
      sumCents(left.filter(({ type }) => type === wanted).map(({ amount }) => toCents(amount)));
    const surplus = subtractCents(sumOf("OUT"), sumOf("IN"));
    const line = current ?? chain.at(-1);
    return [
      ...unanswered.map(([{ amount }, paidLine]): StrayPartPayment => {
        return { kind: "VOIDED", line: paidLine, amountCents: toCents(amount) };
      }),
      ...(line && surplus > 0 ? [{ kind: "DOUBLE", line, amountCents: surplus } as const] : []),
    ];
  });
}

const problems: Readonly<Record<StrayPartPayment["kind"], string>> = {
  VOIDED: "se pagó con la caja y su línea está anulada. Indica si te devolvieron el dinero.",
  DOUBLE: "se pagó con la caja desde dos equipos. Registra una entrada para devolver lo que sobra.",
};

export const strayPaymentText = ({ kind, line }: StrayPartPayment): string =>
  `El repuesto "${line.description}" ${problems[kind]}`;

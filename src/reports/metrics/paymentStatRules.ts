import {
  addCents,
  type Cents,
  centsToSoles,
  divideCents,
  formatCents,
  type Soles,
  sumCents,
} from "#core/db/money/cents";
import { sumSoles } from "#core/db/money/soles";
import type { PaymentMethod } from "#core/db/records/sale";
import type { SalesTally, Sum } from "../salesTallyRules";
import { sharePercent } from "./profitRules";

export type PaymentGroupId = PaymentMethod | "MIXED" | "OTHER";

const groupLabels: Readonly<Record<PaymentGroupId, string>> = {
  CASH: "Efectivo",
  YAPE: "Yape / Plin",
  CARD: "Tarjeta Débito/Crédito",
  TRANSFER: "Transferencia",
  CREDIT: "Fiado (por cobrar)",
  MIXED: "Pago Mixto",
  OTHER: "Otro Medio",
};

const paymentGroups = Object.keys(groupLabels) as PaymentGroupId[];

/** The sums of the payments by their group. A method that nobody here knows is another one. */
export function sumsByPaymentGroup({
  payments,
}: Pick<SalesTally, "payments">): ReadonlyMap<PaymentGroupId, Sum> {
  const sums = new Map<PaymentGroupId, Sum>();
  for (const [method, { total, count }] of payments) {
    const id = paymentGroups.includes(method) ? method : "OTHER";
    const known = sums.get(id);
    sums.set(id, {
      total: addCents(known?.total ?? 0, total),
      count: (known?.count ?? 0) + count,
    });
  }
  return sums;
}

export interface PaymentStat {
  readonly id: PaymentGroupId;
  readonly label: string;
  readonly total: Soles;
  /** How many payments; a sale paid in two ways counts in both. */
  readonly count: number;
  readonly percentage: string;
  readonly avgTicket: string;
}

const alwaysShown: readonly PaymentGroupId[] = ["CASH", "YAPE", "CARD", "MIXED"];

/** The ways of paying that brought most come first. */
export function computePaymentStats(tally: SalesTally): PaymentStat[] {
  const sums = sumsByPaymentGroup(tally);
  const whole = sumCents([...sums.values()].map(({ total }) => total));
  return paymentGroups
    .filter((id) => alwaysShown.includes(id) || sums.has(id))
    .map((id) => {
      const { total, count } = sums.get(id) ?? { total: 0, count: 0 };
      return {
        ...{ id, label: groupLabels[id], count },
        total: centsToSoles(total),
        percentage: sharePercent(total, whole),
        avgTicket: formatCents(average(total, count)),
      };
    })
    .sort((a, b) => b.total - a.total);
}

/** What customers paid with most, and its part of all that they paid: what they owe is no payment. */
export function preferredPayment(
  stats: readonly PaymentStat[],
): Pick<PaymentStat, "label" | "total" | "percentage"> | null {
  const paid = stats.filter(({ id, total }) => id !== "CREDIT" && total > 0);
  const [first] = paid;
  if (!first) return null;
  const { label, total } = first;
  return {
    label,
    total,
    percentage: sharePercent(total, sumSoles(paid.map((stat) => stat.total))),
  };
}

export const average = (total: Cents, count: number): Cents =>
  count > 0 ? divideCents(total, count) : 0;

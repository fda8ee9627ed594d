import { stockUnitsOf } from "#catalog/saleLineRules";
import { weekdayOf } from "#core/calendar";
import { addCents, type Cents, toCentsOrZero } from "#core/db/money/cents";
import { toMilliUnits } from "#core/db/money/numbers";
import type { PaymentMethod, Sale, SaleItem } from "#core/db/records/sale";
import { saleFigures } from "./saleFigureRules";

export interface Sum {
  readonly total: Cents;
  readonly count: number;
}

/** Lines that were sold alike. Quantities are thousandths. */
export interface SoldLines {
  readonly first: SaleItem;
  readonly quantity: number;
  /** Of the product's stock. */
  readonly units: number;
  readonly revenue: Cents;
}

/** All that the reports need to know about the sales of a period. */
export interface SalesTally {
  readonly total: Cents;
  readonly base: Cents;
  readonly igv: Cents;
  readonly count: number;
  readonly hours: ReadonlyMap<number, Sum>;
  /** From 0 for Sunday. */
  readonly weekdays: ReadonlyMap<number, Sum>;
  readonly payments: ReadonlyMap<PaymentMethod, Sum>;
  /** In the order in which they were first sold in the list. */
  readonly lines: readonly SoldLines[];
}

/** Adds up sales that count. It yields after each one: ten years of them take a while. */
export function* tallySales(sales: readonly Sale[]): Generator<undefined, SalesTally> {
  let total: Cents = 0;
  let base: Cents = 0;
  let igv: Cents = 0;
  const hours = new Map<number, Sum>();
  const weekdays = new Map<number, Sum>();
  const payments = new Map<PaymentMethod, Sum>();
  const lines = new Map<string, SoldLines>();
  for (const sale of sales) {
    const figures = saleFigures(sale);
    total = addCents(total, figures.total);
    base = addCents(base, figures.base);
    igv = addCents(igv, figures.igv);
    addTo(hours, figures.hour, figures.total);
    addTo(weekdays, weekdayOf(figures.day), figures.total);
    for (const { method, amount } of figures.payments) addTo(payments, method, amount);
    for (const line of sale.items ?? []) addLine(lines, line);
    yield;
  }
  return {
    ...{ total, base, igv, hours, weekdays, payments },
    count: sales.length,
    lines: [...lines.values()],
  };
}

/** For the few sales of a month. */
export function tallyAtOnce(sales: readonly Sale[]): SalesTally {
  const work = tallySales(sales);
  for (;;) {
    const step = work.next();
    if (step.done) return step.value;
  }
}

export const emptyTally = tallyAtOnce([]);

function addTo<Key>(sums: Map<Key, Sum>, key: Key, amount: Cents): void {
  const sum = sums.get(key);
  sums.set(key, { total: addCents(sum?.total ?? 0, amount), count: (sum?.count ?? 0) + 1 });
}

function addLine(lines: Map<string, SoldLines>, line: SaleItem): void {
  const { productId, productName, packagingId, serviceOrderLineId, comboParentId } = line;
  const isComponent = Boolean(comboParentId);
  const soldAs = [productId, productName, packagingId, serviceOrderLineId, isComponent];
  const key = [...soldAs, line.unitCost].join("\n");
  const { first = line, quantity = 0, units = 0, revenue = 0 } = lines.get(key) ?? {};
  lines.set(key, {
    first,
    quantity: quantity + toMilliUnits(line.quantity),
    units: units + toMilliUnits(stockUnitsOf(line)),
    revenue: addCents(revenue, toCentsOrZero(line.subtotal)),
  });
}

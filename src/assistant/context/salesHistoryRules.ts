import { stockUnitsOf } from "#catalog/saleLineRules";
import { limaDate } from "#core/calendar";
import { addCents, type Cents, toCentsOrZero } from "#core/db/money/cents";
import { toMilliUnits } from "#core/db/money/numbers";
import type { ProductId } from "#core/db/records/ids";
import type { Sale, SaleItem } from "#core/db/records/sale";

export interface Sum {
  readonly total: Cents;
  readonly count: number;
}

export interface SoldProduct {
  readonly productId: ProductId;
  /** As sales call it: that of a dish also says how one guest wanted it. */
  readonly name: string;
  /** In thousandths. */
  readonly units: number;
  readonly revenue: Cents;
}

/** What a store has sold in all its years. Every list begins with what was sold last. */
export interface SalesHistory {
  readonly days: ReadonlyMap<string, Sum>;
  readonly months: ReadonlyMap<string, Sum>;
  readonly products: readonly SoldProduct[];
  /** By name, then by month. */
  readonly cashiers: ReadonlyMap<string, ReadonlyMap<string, Sum>>;
}

/** Adds up sales, the newest first. It yields after each one: ten years of them take a while. */
export function* tallySalesHistory(sales: readonly Sale[]): Generator<undefined, SalesHistory> {
  const days = new Map<string, Sum>();
  const months = new Map<string, Sum>();
  const products = new Map<string, SoldProduct>();
  const cashiers = new Map<string, Map<string, Sum>>();
  for (const sale of sales) {
    yield;
    if (sale.status === "CANCELLED") continue;
    const day = limaDate(sale.createdAt);
    const month = day.slice(0, 7);
    const total = toCentsOrZero(sale.totalAmount);
    addTo(days, day, total);
    addTo(months, month, total);

    const name = plainName(sale.cashierName) || "Cajero";
    const ofCashier = cashiers.get(name) ?? new Map<string, Sum>();
    cashiers.set(name, ofCashier);
    addTo(ofCashier, month, total);
    for (const line of sale.items ?? []) addLine(products, line);
  }
  return { days, months, products: [...products.values()], cashiers };
}

export const totalOf = (sums: Iterable<Sum>): Sum => {
  let all: Sum = { total: 0, count: 0 };
  for (const { total, count } of sums) {
    all = { total: addCents(all.total, total), count: all.count + count };
  }
  return all;
};

/** Names go into what a model reads, one to a line and between commas: none may look like two, or like an order. */
export const plainName = (name: string | null | undefined): string =>
  (name ?? "")
    .replace(/[\s\p{Cc}]+/gu, " ")
    .replaceAll(", ", " ")
    .trim();

function addTo(sums: Map<string, Sum>, key: string, amount: Cents): void {
  const { total = 0, count = 0 } = sums.get(key) ?? {};
  sums.set(key, { total: addCents(total, amount), count: count + 1 });
}

function addLine(products: Map<string, SoldProduct>, line: SaleItem): void {
  const name = plainName(line.productName) || line.productId || "Producto";
  const key = `${line.productId}\n${name}`;
  const { units = 0, revenue = 0 } = products.get(key) ?? {};
  products.set(key, {
    ...{ productId: line.productId, name },
    units: units + toMilliUnits(stockUnitsOf(line) || 1),
    revenue: addCents(revenue, toCentsOrZero(line.subtotal)),
  });
}

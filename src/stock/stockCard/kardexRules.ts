import { roundCost } from "#catalog/unitCostRules";
import { inTimeOrder, isValidIsoDay, startOfDay } from "#core/calendar";
import { type Cents, type Soles, toCentsOrZero } from "#core/db/money/cents";
import { multiplyRounded } from "#core/db/money/numbers";
import type { IsoTime } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import { type ExportRange, monthAt, periodRange } from "#documents/excelExport/exportPeriodRules";
import { weightedAverageCost } from "#purchasing/reception/averageCostRules";

export const kardexMovementLabels = {
  OPENING: "Saldo inicial",
  SALE: "Venta",
  SALE_CANCEL: "Anulación de venta",
  PURCHASE: "Compra",
  WASTE: "Merma",
  TRANSFER_OUT: "Traslado enviado",
  TRANSFER_IN: "Traslado recibido",
  TRANSFER_CANCEL: "Traslado anulado",
  COUNT: "Conteo y ajuste",
  PRODUCTION: "Producción",
  PACKING: "Armado de combo",
  UNPACKING: "Desarmado de combo",
  COST: "Cambio de costo",
} as const;

/** Something that changed the stock of a product; OPENING changes nothing, but begins a month. */
export interface KardexMovement<Kind = Exclude<keyof typeof kardexMovementLabels, "OPENING">> {
  readonly at: IsoTime;
  readonly kind: Kind;
  /** Where it is written down, as "F001-77 Molinera Inca". */
  readonly document: string;
  /** What came in is positive, what went out negative. */
  readonly quantity: number;
  /** Only where the cost can change: of what was bought or made, taken over from another store, or corrected. */
  readonly unitCost?: Soles;
  /** All that is there costs so much from then on. Else it is averaged with what was there. */
  readonly setsCost?: true;
}

/** A line of the card: what moved, and what was there afterwards. */
export interface KardexRow {
  readonly at: IsoTime;
  readonly kind: keyof typeof kardexMovementLabels;
  readonly document: string;
  readonly entry: number;
  readonly exit: number;
  readonly balance: number;
  /** What one cost the shop by then. */
  readonly unitCost: Soles;
  readonly valueCents: Cents;
}

type ValuedProduct = Pick<Product, "currentStock" | "costPrice" | "openingCost"> &
  Partial<Pick<Product, "createdAt">>;

/** The fourth decimal is the last one that stock has. As whole numbers a year's sales of bread add up at once. */
const partsOfUnit = 10_000;
const toParts = (quantity: number): number => Math.round((quantity || 0) * partsOfUnit);

/**
 * The movements of a period in the order of time, each month with its opening balance. The card ends with what is on the
 * shelf now: what was there before the first movement follows from it.
 */
export function buildKardexRows(
  movements: readonly KardexMovement[],
  { currentStock, costPrice, openingCost, createdAt = "" }: ValuedProduct,
  { from, to }: ExportRange,
): KardexRow[] {
  const inOrder = [...movements].sort((a, b) => inTimeOrder(a.at, b.at));
  let parts = inOrder.reduce(
    (left, { quantity }) => left - toParts(quantity),
    toParts(currentStock),
  );
  const firstGoods = inOrder.find((movement) => movement.quantity > 0 && bringsCost(movement));
  let cost = openingCost ?? firstGoods?.unitCost ?? (costPrice || 0);

  const rows: KardexRow[] = [];
  function addRow({ at, kind, document, quantity }: KardexMovement<KardexRow["kind"]>) {
    const balance = parts / partsOfUnit;
    const unitCost = roundCost(cost);
    const valueCents = toCentsOrZero(multiplyRounded(cost, balance, 2));
    const [entry, exit] = [Math.max(0, quantity), Math.max(0, -quantity)];
    rows.push({ at, kind, document, entry, exit, balance, unitCost, valueCents });
  }

  const firstAt = inOrder[0]?.at;
  const months = openingTimes(from, to, firstAt && firstAt < createdAt ? firstAt : createdAt);
  const [start, end] = [from.toISOString(), to.toISOString()];
  function openMonthsUntil(time: IsoTime) {
    while (months[0] !== undefined && months[0] <= time) {
      addRow({ at: months[0], kind: "OPENING", document: "", quantity: 0 });
      months.shift();
    }
  }

  for (const movement of inOrder) {
    const { at, quantity } = movement;
    if (at >= end) break;
    openMonthsUntil(at);
    if (bringsCost(movement)) {
      const { unitCost, setsCost } = movement;
      cost = setsCost
        ? unitCost
        : weightedAverageCost(parts / partsOfUnit, cost, quantity, unitCost);
    }
    parts += toParts(quantity);
    if (at >= start) addRow(movement);
  }
  openMonthsUntil(end);
  return rows;
}

const bringsCost = (
  movement: KardexMovement,
): movement is KardexMovement & { readonly unitCost: Soles } =>
  (movement.quantity > 0 || movement.kind === "COST") &&
  movement.unitCost !== undefined &&
  movement.unitCost >= 0;

/** The period's own start, then the first moment of each month in it. Nothing was there before the product. */
function openingTimes(from: Date, to: Date, since: IsoTime): IsoTime[] {
  const times: IsoTime[] = [];
  for (let start = from; start < to; start = startOfNextMonth(start)) {
    const end = startOfNextMonth(start).toISOString();
    const time = start.toISOString();
    if (since < end) times.push(since > time ? since : time);
  }
  return times;
}

const startOfNextMonth = (time: Date): Date => periodRange({ kind: "MONTH", ...monthAt(time) }).to;

/** Of a month as a field gives it: 2026-03. Null for anything else. */
export function monthRange(month: string): ExportRange | null {
  const firstDay = `${month}-01`;
  if (!isValidIsoDay(firstDay)) return null;
  return periodRange({ kind: "MONTH", ...monthAt(startOfDay(firstDay)) });
}

/*
 * Decides what may happen to a line of an account and what it costs. The functions take records
 * and return changed copies or throw, so storing the result is left to the caller. A line starts
 * as PENDING, may move forward through the kitchen, and ends either voided or charged, as each of
 * the two refuses the other. An edit voids the old line and adds one that points back to it.
 * Because of these links, what is owed must be worked out from all lines of the account together,
 * voided and paid ones included.
 */
import { addCents, assertCents, type Cents, multiplyCents, sumCents } from "#core/db/money/cents";
import type { DeviceId, IsoTime, ProductId, SaleId, UserId } from "#core/db/records/ids";
import type {
  ComboPart,
  KitchenStatus,
  LineModifier,
  OpenOrder,
  OrderLine,
  OrderLineId,
  StationId,
} from "#core/db/records/salon";
import { isInScope } from "#core/db/scopeRules";
import { endedWord, isLiveOrder, reopenBilled } from "./openOrderRules";
import { ReplacedLines } from "./replacedLineRules";

/** A dish as it is ordered. */
export interface OrderLineInput {
  readonly id: OrderLineId;
  readonly productId: ProductId;
  readonly productName?: string | undefined;
  readonly quantity: number;
  readonly measure?: string | undefined;
  /**
   * Whole cents from 0 up, before the options are added.
   */
  readonly unitPriceCents: Cents;
  readonly modifiers?: readonly LineModifier[] | undefined;
  readonly note?: string | undefined;
  /**
   * A whole number from 0 to 3, stored as 0 when left out.
   */
  readonly course?: number | undefined;
  /**
   * Counted from 1. Without a seat the line gets no such key.
   */
  readonly seat?: number | undefined;
  readonly stationId?: StationId | undefined;
  readonly noKitchen?: boolean | undefined;
  readonly packaging?: LinePackaging | undefined;
  readonly comboParts?: readonly ComboPart[] | undefined;
  readonly isDish?: boolean | undefined;
  readonly createdBy: UserId;
  readonly deviceId: DeviceId;
  /**
   * Becomes the creation time of the line, and in a replacement also the time at which the old
   * line is voided.
   */
  readonly now: IsoTime;
}

/** A size, or a package of several units. */
export interface LinePackaging {
  readonly id: string;
  readonly name: string;
  readonly unitsPerPackage: number;
}

export interface LineVoid {
  /**
   * Required once the line has left PENDING.
   */
  readonly reason?: string | undefined;
  readonly by: UserId;
  readonly at: IsoTime;
  /**
   * Kept on the line as `voidAuthorizedBy`, which makes `voidedDishes` list it even if another
   * line replaced it.
   */
  readonly authorizedBy?: UserId | undefined;
}

/**
 * The position in this list is the rank that `canAdvanceKitchenStatus` compares, so reordering it
 * changes which steps are allowed.
 */
export const kitchenStatusOrder: readonly KitchenStatus[] = [
  "PENDING",
  "SENT",
  "PREPARING",
  "READY",
  "SERVED",
];

/**
 * A paid line is still active. Only a void ends that.
 */
export const isOrderLineActive = ({ voidedAt }: Pick<OrderLine, "voidedAt">): boolean => !voidedAt;

export const activeLines = (lines: readonly OrderLine[]): OrderLine[] =>
  lines.filter(isOrderLineActive);

/**
 * What is owed. Where several devices changed a dish, or one changed what another had sent, each line is here with what it
 * adds to the others.
 */
export function unpaidLines(lines: readonly OrderLine[]): OrderLine[] {
  // Built from the unfiltered lines, since a voided or paid line can be the link between two
  // others.
  const family = new ReplacedLines(lines);
  // A pending line gives way to its replacement, but a sent one stays, and the replacement then
  // counts only for the difference. With `a` sent for 2, `b` voided, and `c` of 5 replacing the 3
  // of `b`, this leaves 2 for `a` and 3 for `c`. A replacement that changed just the note comes to
  // 0 and is dropped at the end.
  return lines
    .filter(
      (line) =>
        isOrderLineActive(line) &&
        !line.saleId &&
        (isSentToKitchen(line) || !family.isReplaced(line)) &&
        !family.isPaidLater(line),
    )
    .map((line) => family.counted(line))
    .filter(({ quantity }) => quantity > 0);
}

/** What was taken off an account, without the lines that only made room for another one. */
export function voidedDishes(lines: readonly OrderLine[]): OrderLine[] {
  // Lines that replace nothing put `undefined` in the set, which matches no id.
  const replaced = new Set(lines.map(({ replacesLineId }) => replacesLineId));
  return lines.filter(
    ({ id, voidedAt, voidAuthorizedBy }) => voidedAt && (voidAuthorizedBy || !replaced.has(id)),
  );
}

export const isSentToKitchen = ({ kitchenStatus }: Pick<OrderLine, "kitchenStatus">): boolean =>
  kitchenStatus !== "PENDING";

export const hasUnpaidSentLines = (lines: readonly OrderLine[]): boolean =>
  unpaidLines(lines).some(isSentToKitchen);

type PricedLine = Pick<OrderLine, "unitPriceCents" | "modifiers">;

/** The price with the chosen options. */
export function lineUnitPriceCents({ unitPriceCents, modifiers }: PricedLine): Cents {
  // Options may lower the price, so only the sum is tested: 1250 + 300 - 200 gives 1350. A sum of
  // exactly 0 is allowed.
  const price = addCents(
    assertCents(unitPriceCents),
    ...modifiers.map(({ priceDeltaCents }) => assertCents(priceDeltaCents)),
  );
  if (price < 0) throw new Error("Los modificadores dejan el precio en negativo");
  return price;
}

/**
 * Rounding comes after the multiplication, on the whole line: 1.5 units at 101 cents are 151.5,
 * hence 152.
 */
export const lineAmountCents = (line: PricedLine & Pick<OrderLine, "quantity">): Cents =>
  multiplyCents(lineUnitPriceCents(line), line.quantity);

/**
 * Adds the lines as given, voided and paid ones too. For what is owed, pass the result of
 * `unpaidLines`.
 */
export const linesAmountCents = (lines: readonly OrderLine[]): Cents =>
  sumCents(lines.map(lineAmountCents));

export function validateLineInput(input: OrderLineInput): void {
  const { id, productId, createdBy, deviceId, quantity, unitPriceCents } = input;
  const { course = 0, seat, packaging } = input;
  if (!id.trim() || !productId.trim()) throw new Error("Falta el id o el producto de la linea");
  if (!createdBy.trim() || !deviceId.trim()) {
    throw new Error("Falta quien o que equipo crea la linea");
  }
  // Fractions such as 1.5 are fine. The finite check is needed because NaN is not caught by
  // `quantity <= 0`.
  if (!Number.isFinite(quantity) || quantity <= 0) {
    throw new Error(`Cantidad invalida: ${quantity}`);
  }
  if (!isWholeFrom(0, unitPriceCents)) throw new Error(`Precio invalido: ${unitPriceCents}`);
  if (!isWholeFrom(0, course) || course > 3) throw new Error(`Tiempo invalido: ${course}`);
  // Compared with `undefined` so that seat 0 is refused instead of passing for no seat.
  if (seat !== undefined && !isWholeFrom(1, seat)) throw new Error(`Asiento invalido: ${seat}`);
  if (packaging && !isPackagingValid(packaging)) throw new Error("Presentacion invalida");
}

const isPackagingValid = ({ id, name, unitsPerPackage }: LinePackaging): boolean =>
  Boolean(id.trim() && name.trim()) && isWholeFrom(1, unitsPerPackage);

/**
 * `isSafeInteger` is false for NaN, infinities and fractions, so this one test covers them all.
 */
const isWholeFrom = (least: number, value: number): boolean =>
  Number.isSafeInteger(value) && value >= least;

interface ChangedLine {
  readonly order: OpenOrder;
  readonly line: OrderLine;
}

export function addOrderLine(order: OpenOrder, input: OrderLineInput): ChangedLine {
  if (!isLiveOrder(order)) throw new Error(`No se agrega a una cuenta ${endedWord(order)}`);
  validateLineInput(input);
  const line = newLine(order, input);
  lineUnitPriceCents(line); // refuses options that leave less than nothing
  // Take the order from this result, not the one passed in, as `reopenBilled` may have changed it.
  return { order: reopenBilled(order, input.now), line };
}

function newLine({ tenantId, storeId, id: orderId }: OpenOrder, input: OrderLineInput): OrderLine {
  const { packaging, comboParts, note, seat, stationId, now } = input;
  // Optional values that are absent or empty get no key at all. Options and combo parts are
  // copied, so the line doesn't share those objects with the input.
  return {
    id: input.id,
    tenantId,
    storeId,
    orderId,
    productId: input.productId,
    ...(input.productName && { productName: input.productName }),
    quantity: input.quantity,
    ...(input.measure && { measure: input.measure }),
    unitPriceCents: input.unitPriceCents,
    modifiers: (input.modifiers ?? []).map(({ name, priceDeltaCents }) => ({
      name,
      priceDeltaCents,
    })),
    ...(note && { note }),
    course: input.course ?? 0,
    ...(seat !== undefined && { seat }),
    ...(stationId && { stationId }),
    ...(input.noKitchen && { noKitchen: true }),
    ...(packaging && {
      packagingId: packaging.id,
      packagingName: packaging.name,
      unitsPerPackage: packaging.unitsPerPackage,
    }),
    ...(comboParts?.length && { comboParts: comboParts.map((part) => ({ ...part })) }),
    ...(input.isDish && { isDish: true }),
    kitchenStatus: "PENDING",
    createdBy: input.createdBy,
    deviceId: input.deviceId,
    createdAt: now,
    updatedAt: now,
  };
}

export function voidOrderLine(line: OrderLine, { reason, by, at, authorizedBy }: LineVoid) {
  if (line.voidedAt) throw new Error("La linea ya esta anulada");
  if (line.saleId) throw new Error("La linea ya esta cobrada");
  if (!by.trim()) throw new Error("Falta quien anula la linea");
  const voidReason = reason?.trim();
  if (isSentToKitchen(line) && !voidReason) {
    throw new Error("Anular lo enviado a cocina pide un motivo");
  }
  // Quantity, price and kitchen status stay as they were, so the voided line still shows what had
  // been ordered.
  return {
    ...line,
    voidedAt: at,
    voidedBy: by,
    ...(voidReason && { voidReason }),
    ...(authorizedBy && { voidAuthorizedBy: authorizedBy }),
    updatedAt: at,
  } satisfies OrderLine;
}

/** Another quantity or note: the old line is voided, and one that names it comes in its place. */
export function replaceOrderLine(
  order: OpenOrder,
  line: OrderLine,
  input: OrderLineInput,
  reason?: string,
): ChangedLine & { readonly voided: OrderLine } {
  if (line.orderId !== order.id) throw new Error("La linea no es de esta cuenta");
  if (isSentToKitchen(line)) {
    throw new Error("Lo enviado a cocina no se edita: se anula con la clave de un supervisor");
  }
  // No authorizer is passed on, so `voidedDishes` treats this void as one that only made room for
  // the new line.
  const voided = voidOrderLine(line, { reason, by: input.createdBy, at: input.now });
  const added = addOrderLine(order, input);
  // The old quantity is kept on the new line so that `unpaidLines` can count the difference if
  // another device had already sent the old one: 2 in place of 1 then adds 1.
  const replaced = { replacesLineId: line.id, replacedQuantity: line.quantity };
  return { ...added, voided, line: { ...added.line, ...replaced } };
}

export function moveLineToOrder(line: OrderLine, target: OpenOrder, now: IsoTime): OrderLine {
  if (line.voidedAt || line.saleId) throw new Error("Solo se mueve consumo pendiente de cobro");
  if (!isInScope(line, target)) throw new Error("La cuenta de destino es de otra tienda");
  if (!isLiveOrder(target))
    throw new Error(`No se mueve consumo a una cuenta ${endedWord(target)}`);
  // Only the account changes. Kitchen status and creation time go along with the line.
  return { ...line, orderId: target.id, updatedAt: now };
}

export function markOrderLineCharged(line: OrderLine, saleId: SaleId, now: IsoTime): OrderLine {
  if (line.voidedAt) throw new Error("No se cobra una linea anulada");
  if (line.saleId) throw new Error("La linea ya esta cobrada");
  if (!saleId.trim()) throw new Error("Falta la venta que cobra la linea");
  // From here on `saleId` keeps the line out of `unpaidLines` and blocks voiding, moving or
  // charging it again.
  return { ...line, saleId, updatedAt: now };
}

/** Steps may be skipped, but nothing goes back. */
export const canAdvanceKitchenStatus = (line: OrderLine, to: KitchenStatus): boolean =>
  isOrderLineActive(line) &&
  kitchenStatusOrder.indexOf(to) > kitchenStatusOrder.indexOf(line.kitchenStatus);

export function advanceKitchenStatus(line: OrderLine, to: KitchenStatus, now: IsoTime): OrderLine {
  if (!canAdvanceKitchenStatus(line, to)) {
    throw new Error(`La linea no puede pasar de ${line.kitchenStatus} a ${to}`);
  }
  // The first `sentAt` is kept on later steps. A line that skips SENT gets the time of its first
  // advance.
  return { ...line, kitchenStatus: to, sentAt: line.sentAt ?? now, updatedAt: now };
}

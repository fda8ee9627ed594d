import { isDish } from "#catalog/menuItemRules";
import { packagingDisplayName } from "#catalog/packagingRules";
import { productSaleMode, soldMeasure } from "#catalog/saleModeRules";
import { type Cents, toCents } from "#core/db/money/cents";
import { sumRounded } from "#core/db/money/numbers";
import type { DeviceId, IsoTime, ProductId, UserId } from "#core/db/records/ids";
import type { Packaging, Product } from "#core/db/records/product";
import type { LineModifier, OrderLine, OrderLineId, Station } from "#core/db/records/salon";
import { unsellableText } from "#pos/sales/cartRules";
import { normalizeLineNote } from "../kitchen/modifierRules";
import { buildComboParts, newLineRoute } from "../kitchen/stationRules";
import { isSentToKitchen, type OrderLineInput } from "../orders/orderLineRules";

/** What somebody wants on the account, with the price of this minute. */
export interface ChosenProduct {
  readonly product: Product;
  readonly size?: Packaging | undefined;
  readonly quantity?: number | undefined;
  readonly modifiers?: readonly LineModifier[] | undefined;
  readonly note?: string | undefined;
}

/** What decides where a dish is prepared. */
export interface Menu {
  readonly productsById: ReadonlyMap<ProductId, Product>;
  readonly stations: readonly Station[];
  /** The store has dishes: what comes from the shelf needs no kitchen. */
  readonly onlyDishesToKitchen: boolean;
}

export interface LineMaker {
  readonly id: OrderLineId;
  readonly createdBy: UserId;
  readonly deviceId: DeviceId;
  readonly now: IsoTime;
}

export function newOrderLine(
  { product, size, quantity = 1, modifiers, note }: ChosenProduct,
  { productsById, stations, onlyDishesToKitchen }: Menu,
  maker: LineMaker,
): OrderLineInput {
  if (size && !isDish(product) && productSaleMode(product) !== "SIZES") {
    throw new Error(
      "En el salón los productos se venden por unidad; las presentaciones son de los platos",
    );
  }
  const unsellable = unsellableText({ product, ...(size && { packaging: size }) });
  if (unsellable) throw new Error(unsellable);
  const comboParts = buildComboParts(product, productsById, stations, onlyDishesToKitchen);
  // An assembled one is ready.
  const isCooked =
    product.combo?.type === "VIRTUAL" && comboParts?.some(({ noKitchen }) => !noKitchen) === true;
  return {
    ...maker,
    productId: product.id,
    productName: product.name,
    quantity,
    measure: soldMeasure(product),
    unitPriceCents: toCents((size ?? product).price),
    modifiers,
    note: note && normalizeLineNote(note),
    packaging: size && {
      id: size.id,
      name: packagingDisplayName(size),
      unitsPerPackage: size.unitsPerPackage,
    },
    ...newLineRoute(product, stations, onlyDishesToKitchen && !isCooked),
    comboParts,
    isDish: isDish(product),
  };
}

/**
 * The line whose quantity grows instead. Only one of this device: two that raise the same line while they are out of
 * touch would each replace it.
 */
export function lineToAddTo(
  owed: readonly OrderLine[],
  added: OrderLineInput,
): OrderLine | undefined {
  if (!isPlain(added) || !Number.isInteger(added.quantity)) return undefined;
  return owed.find(
    (line) =>
      line.productId === added.productId &&
      line.unitPriceCents === added.unitPriceCents &&
      line.packagingId === added.packaging?.id &&
      line.deviceId === added.deviceId &&
      isPlain(line) &&
      !isSentToKitchen(line),
  );
}

const isPlain = ({ modifiers, note }: Pick<OrderLineInput, "modifiers" | "note">): boolean =>
  !modifiers?.length && !note;

/** The same dish with another quantity or note. */
export function changedOrderLine(
  line: OrderLine,
  change: Partial<Pick<OrderLineInput, "quantity" | "note" | "unitPriceCents">>,
  maker: LineMaker,
): OrderLineInput {
  const { productId, productName, quantity, unitPriceCents, modifiers, note, course, seat } = line;
  const { stationId, noKitchen, comboParts, isDish, measure } = line;
  const { packagingId, packagingName = "", unitsPerPackage = 1 } = line;
  const packaging = packagingId && { id: packagingId, name: packagingName, unitsPerPackage };
  return {
    ...{ productId, productName, quantity, unitPriceCents, modifiers, note, course, seat },
    ...{ stationId, noKitchen, comboParts, isDish, measure },
    ...(packaging && { packaging }),
    ...change,
    ...maker,
  };
}

/** What one more of a line costs this minute. Undefined when it isn't on the menu now. */
export function priceNow(
  { productId, packagingId }: Pick<OrderLine, "productId" | "packagingId">,
  offered: readonly Product[],
): Cents | undefined {
  const product = offered.find(({ id }) => id === productId);
  const sold = packagingId ? product?.packagings?.find(({ id }) => id === packagingId) : product;
  return sold && toCents(sold.price);
}

export const addedQuantity = (quantity: number, more: number): number =>
  sumRounded([quantity, more], 3);

/** What became of a line: it can have been changed again since the screen showed it. */
export function latestOfLine(lines: readonly OrderLine[], line: OrderLine): OrderLine {
  const next = lines.find(({ replacesLineId }) => replacesLineId === line.id);
  return next ? latestOfLine(lines, next) : (lines.find(({ id }) => id === line.id) ?? line);
}

/** The line with which a dish came onto the account, however often it was changed since. */
export function firstOfLine(lines: readonly OrderLine[], line: OrderLine): OrderLine {
  const earlier = lines.find(({ id }) => id === line.replacesLineId);
  return earlier ? firstOfLine(lines, earlier) : line;
}

/**
 * Tells its row from all others for as long as it stands there. Two people who press "+" at once make two rows out of one:
 * from then on each is its own.
 */
export function rowOfLine(lines: readonly OrderLine[], line: OrderLine): OrderLineId {
  const earlier = lines.find(({ id }) => id === line.replacesLineId);
  const isOnlyOne = lines.every(
    ({ id, replacesLineId }) => replacesLineId !== earlier?.id || id === line.id,
  );
  return earlier && isOnlyOne ? rowOfLine(lines, earlier) : line.id;
}

/** A line keeps its place when its quantity changes. */
export function inOrderOfEntry(
  shown: readonly OrderLine[],
  lines: readonly OrderLine[],
): OrderLine[] {
  const places = new Map(lines.map(({ id }, index) => [id, index]));
  const placeOf = (line: OrderLine) => places.get(firstOfLine(lines, line).id) ?? 0;
  return [...shown].sort((a, b) => placeOf(a) - placeOf(b));
}

import type { Soles } from "#core/db/money/cents";
import { moneyText } from "#core/db/money/soles";
import type { Packaging, Product, RawMaterial } from "#core/db/records/product";

// The most that a price, a cost or a quantity may be: a barcode or a key held down must never become one. The server has
// the same limits (`highest_price` in backend/sql/functions).

type Unit = string | undefined;

/** Grams and millilitres: each costs less than a centimo, and there are many of them. */
export const isTinyUnit = (unit: Unit): boolean => unit === "GR" || unit === "ML";

const highestPrice = (unit: Unit): Soles => (isTinyUnit(unit) ? 9_999.99 : 9_999_999.99);
const highestQuantity = (unit: Unit): number => (isTinyUnit(unit) ? 999_999_999 : 999_999);

// They name the limits as a field takes them: without a comma for the thousands.

export const priceLimitError = (amount: Soles, unit?: Unit): string | undefined =>
  amount > highestPrice(unit)
    ? `El monto es muy alto: puede ser hasta ${moneyText(highestPrice(unit))}.`
    : undefined;

export const quantityLimitError = (quantity: number, unit?: Unit): string | undefined =>
  quantity > highestQuantity(unit)
    ? `La cantidad es muy alta: puede ser hasta ${highestQuantity(unit)}.`
    : undefined;

/** Of a packaging or a size, unless the record holds it as it is. */
export const packagingLimitError = (
  { price, unitsPerPackage }: Packaging,
  unit: Unit,
  stored?: Packaging,
): string | undefined =>
  (price === stored?.price ? undefined : priceLimitError(price)) ??
  (unitsPerPackage === stored?.unitsPerPackage
    ? undefined
    : quantityLimitError(unitsPerPackage, unit));

type LimitedItem = Partial<Omit<Product & RawMaterial, "id">>;

/** Why the item can't be stored. What the record holds already doesn't count: it must be possible to put it right. */
export function itemLimitError(item: LimitedItem, stored: LimitedItem = {}): string | undefined {
  const unit = item.unit ?? item.unitOfMeasure;
  const errors = [
    ...typedNumbers(item, stored, [
      "price",
      "priceUSD",
      "costPrice",
      "openingCost",
      "costPerUnit",
    ]).map((amount) => priceLimitError(amount, unit)),
    ...typedNumbers(item, stored, ["openingStock", "minStockAlert", "packageSize"]).map(
      (quantity) => quantityLimitError(quantity, unit),
    ),
    item.promo?.price === stored.promo?.price
      ? undefined
      : priceLimitError(item.promo?.price ?? 0, unit),
    ...(item.packagings ?? []).map((packaging) =>
      packagingLimitError(
        packaging,
        unit,
        stored.packagings?.find(({ id }) => id === packaging.id),
      ),
    ),
  ];
  return errors.find((error) => error !== undefined);
}

const typedNumbers = <Field extends keyof LimitedItem>(
  item: LimitedItem,
  stored: LimitedItem,
  fields: readonly Field[],
): number[] =>
  fields.flatMap((field) => (item[field] === stored[field] ? [] : Number(item[field])));

import { canonicalCategory } from "#catalog/categories/categoryRules";
import {
  isMeasureUnit,
  productSaleMode,
  type SaleMode,
  saleModeError,
  storedSaleMode,
} from "#catalog/saleModeRules";
import type { Soles } from "#core/db/money/cents";
import { formatFixed, parseNumberInput, roundTo } from "#core/db/money/numbers";
import { commaThousandsError, parseQuantityInput } from "#core/db/money/soles";
import type { Packaging, Product, ProductUnit, Promotion } from "#core/db/records/product";
import type { ProductPayload } from "#stock/itemEditRules";
import { validateSchedule } from "#stock/scheduleRules";
import {
  defaultScheduleWindow,
  type ScheduleWindow,
  scheduleFromWindow,
  windowFromSchedule,
} from "./scheduleFormRules";

/** A dish as somebody edits it. */
export interface DishFormState {
  readonly name: string;
  readonly category: string;
  readonly price: string;
  /** A data URL, the name of a stored photo, or empty. */
  readonly photo: string;
  readonly photoSizeKb?: number | undefined;
  readonly sizes: readonly SizeRow[];
  readonly promo: PromoForm | null;
  readonly saleMode: SaleMode;
  readonly unit: ProductUnit;
}

export interface SizeRow {
  readonly id: string;
  readonly name: string;
  readonly units: string;
  readonly price: string;
}

export interface PromoForm {
  readonly price: string;
  readonly window: ScheduleWindow;
  readonly isActive: boolean;
}

export const dishMaxSizes = 10;
const mostUnits = 999;

export const newDishForm = (categories: readonly string[]): DishFormState => ({
  name: "",
  category: canonicalCategory("Platos", categories),
  price: "",
  photo: "",
  sizes: [],
  promo: null,
  saleMode: "DIRECT",
  unit: "UND",
});

export const dishFormOf = (dish: Product, categories: readonly string[]): DishFormState => ({
  name: dish.name,
  category: canonicalCategory(dish.category, categories),
  price: formatFixed(dish.price, 2),
  photo: dish.imageUrl ?? "",
  sizes: (dish.packagings ?? []).map(({ id, name, unitsPerPackage, price }) => ({
    id,
    name,
    units: unitsPerPackage > 1 ? String(unitsPerPackage) : "",
    price: formatFixed(price, 2),
  })),
  promo: dish.promo ? promoFormOf(dish.promo) : null,
  saleMode: productSaleMode(dish),
  unit: dish.unit || "UND",
});

export const newPromoForm: PromoForm = {
  price: "",
  window: defaultScheduleWindow,
  isActive: true,
};

const promoFormOf = ({ price, isActive, ...schedule }: Promotion): PromoForm => ({
  price: formatFixed(price, 2),
  window: windowFromSchedule(schedule),
  isActive,
});

/** A weight only goes with a typed quantity. */
export function withSaleMode(form: DishFormState, saleMode: SaleMode): DishFormState {
  const isMeasured = isMeasureUnit(form.unit);
  if (saleMode === "QUANTITY") return { ...form, saleMode, unit: isMeasured ? form.unit : "KG" };
  return { ...form, saleMode, unit: isMeasured ? "UND" : form.unit };
}

const typedPrice = (text: string): Soles => roundTo(parseNumberInput(text), 2);
const isPrice = (price: Soles): boolean => price > 0;

/** The first thing that is wrong with the form, or nothing. */
export function validateDishForm(form: DishFormState): string | undefined {
  const { saleMode, sizes, unit } = form;
  if (!form.name.trim()) return "El nombre del plato es obligatorio.";
  if (!form.category.trim()) return "Elige o escribe la categoría del plato.";
  const problem =
    saleModeError(saleMode, unit, sizes.length) ??
    thousandsError(form) ??
    (saleMode === "SIZES" ? validateDishSizes(sizes) : undefined);
  if (problem) return problem;
  if (!isPrice(dishPrice(form))) return "El precio de venta debe ser mayor a cero.";
  return validatePromoForm(form.promo);
}

const thousandsError = ({ price, sizes, promo }: DishFormState): string | undefined =>
  [price, ...sizes.map((size) => size.price), promo?.price ?? ""]
    .map(commaThousandsError)
    .find((error) => error !== undefined);

export function validateDishSizes(rows: readonly SizeRow[]): string | undefined {
  if (rows.length > dishMaxSizes) return `Un plato tiene hasta ${dishMaxSizes} presentaciones.`;
  const names = new Set<string>();
  for (const row of rows) {
    const name = row.name.trim();
    if (!name) {
      return 'Cada presentación necesita un nombre, por ejemplo "10 unidades" o "Familiar".';
    }
    if (names.has(name.toLowerCase())) return `La presentación "${name}" está repetida.`;
    names.add(name.toLowerCase());
    if (!isPrice(typedPrice(row.price))) return `El precio de "${name}" debe ser mayor a cero.`;
    const units = sizeUnits(row);
    if (!Number.isInteger(units) || units < 1 || units > mostUnits) {
      return `Las unidades de "${name}" van en número entero, por ejemplo 6.`;
    }
  }
  return undefined;
}

const sizeUnits = ({ units }: SizeRow): number => (units.trim() ? parseQuantityInput(units) : 1);

export function validatePromoForm(promo: PromoForm | null): string | undefined {
  if (!promo) return undefined;
  if (!isPrice(typedPrice(promo.price))) return "El precio de la promo debe ser mayor a cero.";
  return validateSchedule(scheduleFromWindow(promo.window));
}

/** With sizes the cheapest one. */
const dishPrice = ({ saleMode, sizes, price }: DishFormState): Soles =>
  saleMode === "SIZES"
    ? Math.min(...sizes.map((size) => typedPrice(size.price)))
    : typedPrice(price);

/** What a new dish begins with: it has no stock and no cost. */
const newDish = {
  costPrice: 0,
  currentStock: 0,
  barcode: null,
  isProducedInHouse: true,
  currency: "PEN",
  isMenuItem: true,
} as const;

/** The dish that the form describes. Everything that the form doesn't show stays as the dish has it. */
export function dishPayloadOf(
  form: DishFormState,
  dish: Product | null,
  categories: readonly string[],
): ProductPayload {
  const { saleMode, promo, photo } = form;
  const packagings = saleMode === "SIZES" ? sizesOf(form, dish) : [];
  return {
    ...newDish,
    ...dish,
    name: form.name.trim(),
    category: canonicalCategory(form.category, categories),
    price: dishPrice(form),
    imageUrl: photo || undefined,
    packagings: packagings.length > 0 ? packagings : undefined,
    unit: form.unit,
    saleMode: storedSaleMode(saleMode),
    allowFractionalSale: allowsFractions(saleMode, dish),
    promo: promo
      ? {
          ...scheduleFromWindow(promo.window),
          price: typedPrice(promo.price),
          isActive: promo.isActive,
        }
      : undefined,
  };
}

const sizesOf = ({ sizes }: DishFormState, dish: Product | null): Packaging[] =>
  sizes.map((row) => {
    const barcode = dish?.packagings?.find(({ id }) => id === row.id)?.barcode;
    return {
      id: row.id,
      name: row.name.trim(),
      unitsPerPackage: sizeUnits(row),
      price: typedPrice(row.price),
      ...(barcode && { barcode }),
    };
  });

function allowsFractions(saleMode: SaleMode, dish: Product | null): boolean | undefined {
  if (saleMode === "QUANTITY") return true;
  return !dish || dish.saleMode === "QUANTITY" ? false : dish.allowFractionalSale;
}

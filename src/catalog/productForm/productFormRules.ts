import { isBakery } from "#admin/stores/businessTypeRules";
import { costInput, costPlaces, roundCost } from "#catalog/unitCostRules";
import { formatFixed, parseNumberInput, roundTo } from "#core/db/money/numbers";
import { hasCommaThousands, hasDecimals } from "#core/db/money/soles";
import type { SupplierId } from "#core/db/records/ids";
import type { Packaging, Product, ProductUnit } from "#core/db/records/product";
import type { BusinessType } from "#core/db/records/tenant";
import { otherProductUnitError, type ProductPayload } from "#stock/itemEditRules";
import { canonicalBrand, distinctBrands } from "../brands/brandRules";
import { isDish } from "../menuItemRules";
import { parseOpeningStock } from "../openingStockRules";
import type { PackagingError } from "../packagingRules";
import { sunatProductCodeError, withoutBlanks } from "../productCodeRules";
import { categorySuggestionsFor } from "../productSuggestionRules";
import {
  isMeasureUnit,
  lowestPackagingPrice,
  packagingsForSaleMode,
  productSaleMode,
  type SaleMode,
  saleModeError,
  storedSaleMode,
} from "../saleModeRules";
import { amountError } from "../typedAmountRules";
import {
  draftOfPackaging,
  type PackagingDraft,
  packagingDraftErrors,
  packagingOfDraft,
} from "./packagingDraftRules";

/** A product as it is typed. */
export interface ProductForm {
  readonly name: string;
  readonly category: string;
  readonly price: string;
  readonly priceUsd: string;
  readonly cost: string;
  readonly stock: string;
  readonly barcode: string;
  readonly sunatCode: string;
  readonly brand: string;
  readonly supplierId: SupplierId | "";
  /** A data URL, the name of the stored photo, or empty. */
  readonly photo: string;
  /** Known while the photo is new. */
  readonly photoSizeKb?: number | undefined;
  readonly technicalSpecs: string;
  readonly location: string;
  readonly isProducedInHouse: boolean;
  readonly unit: ProductUnit;
  readonly saleMode: SaleMode;
  /** Also sold in parts where neither the unit nor the sale mode says so. */
  readonly allowsParts: boolean;
  readonly packagings: readonly PackagingDraft[];
}

/** What was typed about a new product before its form opened. */
export interface QuickDraft {
  readonly name?: string;
  readonly category?: string;
  readonly price?: string;
  readonly costPrice?: string;
  readonly openingStock?: string;
  readonly barcode?: string;
  readonly imageUrl?: string;
  readonly brand?: string;
}

/** What a form is about. */
export interface FormSubject {
  /** As it was when the form opened; null for a new one. */
  readonly product: Product | null;
  /** A supplier is just bringing it: what there is of it comes in with the receipt. */
  readonly isReceived: boolean;
}

export function newProductForm(
  draft: QuickDraft,
  type: BusinessType | undefined,
  isReceived = false,
): ProductForm {
  const usualCategory = isReceived ? "" : (categorySuggestionsFor(type)[0] ?? "");
  return {
    name: draft.name ?? "",
    category: draft.category?.trim() || usualCategory,
    price: draft.price ?? "",
    priceUsd: "",
    cost: draft.costPrice || "0.00",
    stock: draft.openingStock || "0",
    barcode: draft.barcode ?? "",
    sunatCode: "",
    brand: draft.brand ?? "",
    supplierId: "",
    photo: draft.imageUrl ?? "",
    technicalSpecs: "",
    location: "",
    isProducedInHouse: !isReceived && isBakery(type),
    unit: "UND",
    saleMode: "DIRECT",
    allowsParts: false,
    packagings: [],
  };
}

export function formOfProduct(product: Product, type: BusinessType | undefined): ProductForm {
  const unit = product.unit ?? "UND"; // older records may lack what is required today
  return {
    name: product.name,
    category: product.category,
    price: formatFixed(product.price, 2),
    priceUsd: product.priceUSD ? formatFixed(product.priceUSD, 2) : "",
    cost: costInput(product.costPrice),
    stock: String(product.currentStock),
    barcode: product.barcode ?? "",
    sunatCode: product.sunatProductCode ?? "",
    brand: product.brand ?? "",
    supplierId: product.supplierId ?? "",
    photo: product.imageUrl ?? "",
    technicalSpecs: product.technicalSpecs ?? "",
    location: product.warehouseLocation ?? "",
    isProducedInHouse: product.isProducedInHouse ?? isBakery(type),
    unit,
    saleMode: productSaleMode(product),
    allowsParts: product.allowFractionalSale ?? (unit === "MTR" || unit === "KG"),
    packagings: (product.packagings ?? []).map(draftOfPackaging),
  };
}

/** What changes with the unit: a product that is counted in pieces isn't sold in parts. */
export const withUnit = (
  { allowsParts }: ProductForm,
  unit: ProductUnit,
): Partial<ProductForm> => ({ unit, allowsParts: allowsParts && isMeasureUnit(unit) });

/** Grams are sold whole unless the product says otherwise. */
export const isSoldInParts = ({ allowsParts, unit, saleMode }: ProductForm): boolean =>
  allowsParts || hasDecimals(unit) || saleMode === "QUANTITY";

export const takesOpeningStock = ({ product, isReceived }: FormSubject): boolean =>
  !product && !isReceived;

/** With sizes each of them has its own price. */
export const hasOwnPrice = ({ saleMode }: ProductForm): boolean => saleMode !== "SIZES";

/** Whoever slips by a digit loses with every sale, and no till asks. */
export function isBelowCost(form: ProductForm): boolean {
  const price = parseNumberInput(form.price);
  const isReadable = hasOwnPrice(form) && !hasCommaThousands(form.price);
  return isReadable && price > 0 && price < costOf(form);
}

export type ProductFormErrors = Readonly<Partial<Record<keyof ProductForm, string>>>;

/**
 * What is wrong with each field, the most important first. Empty when the form can be saved. `otherCodes` are those
 * that no packaging may get.
 */
export function productFormErrors(
  form: ProductForm,
  subject: FormSubject,
  otherCodes: ReadonlySet<string>,
): ProductFormErrors {
  const stock = parseOpeningStock(form.stock, isSoldInParts(form), form.unit);
  const checks: readonly (readonly [keyof ProductForm, string | undefined | false])[] = [
    ["name", !form.name.trim() && "El nombre del producto es obligatorio."],
    ["category", !form.category.trim() && "La categoría del producto es obligatoria."],
    ["unit", subject.product ? otherProductUnitError(subject.product, form.unit) : undefined],
    ["saleMode", saleModeError(form.saleMode, form.unit, form.packagings.length)],
    ["price", hasOwnPrice(form) && priceError(form, subject)],
    ["cost", costError(form, subject)],
    ["priceUsd", form.priceUsd.trim() !== "" && dollarError(form, subject)],
    ["stock", takesOpeningStock(subject) && !stock.ok && stock.error],
    [
      "packagings",
      form.saleMode !== "QUANTITY" && packagingErrors(form, subject, otherCodes)[0]?.message,
    ],
    ["sunatCode", sunatProductCodeError(form.sunatCode)],
  ];
  return Object.fromEntries(checks.filter(([, message]) => message));
}

/** What is wrong with which packaging or size. */
export function packagingErrors(
  form: ProductForm,
  { product }: FormSubject,
  otherCodes: ReadonlySet<string>,
): PackagingError[] {
  const edited = {
    barcode: form.barcode,
    allowFractionalSale: isSoldInParts(form),
    packagings: packagingsOf(form),
    isMenuItem: form.saleMode === "SIZES" || (product !== null && isDish(product)),
  };
  return packagingDraftErrors(form.packagings, { ...edited, unit: form.unit }, otherCodes, product);
}

function priceError({ price, unit }: ProductForm, { product }: FormSubject): string | undefined {
  const isPositive = parseNumberInput(price) > 0 || hasCommaThousands(price);
  return isPositive
    ? amountError(price, { unit, stored: product?.price })
    : "El precio de venta debe ser mayor a cero.";
}

function costError({ cost, unit }: ProductForm, { product }: FormSubject): string | undefined {
  if (!cost.trim()) return undefined;
  return parseNumberInput(cost) < 0
    ? "El costo unitario no puede ser negativo."
    : amountError(cost, {
        unit,
        stored: product?.costPrice,
        places: costPlaces(parseNumberInput(cost)),
      });
}

const dollarError = ({ priceUsd, unit }: ProductForm, { product }: FormSubject) =>
  parseNumberInput(priceUsd) < 0
    ? "El precio en dólares no puede ser negativo."
    : amountError(priceUsd, { unit, stored: product?.priceUSD });

const packagingsOf = ({ packagings, saleMode }: ProductForm): Packaging[] =>
  packagings.map((draft) => packagingOfDraft(draft, saleMode === "SIZES"));

/** What the service gets: the whole form. `products` are those of the store, for the spelling of the brand. */
export function productPayloadOf(
  form: ProductForm,
  subject: FormSubject,
  products: readonly Product[],
): ProductPayload {
  const { product } = subject;
  const priceUSD = form.priceUsd.trim() ? parseNumberInput(form.priceUsd) : undefined;
  const stock = parseOpeningStock(form.stock, isSoldInParts(form), form.unit);
  const openingStock = takesOpeningStock(subject) && stock.ok ? stock.value : 0;
  const isDishEdited = product !== null && isDish(product);
  return {
    name: form.name.trim(),
    category: form.category.trim(),
    price: priceToSave(form),
    costPrice: costOf(form),
    currentStock: product ? product.currentStock : openingStock,
    barcode: form.barcode.trim() || null,
    imageUrl: form.photo || undefined,
    isProducedInHouse: form.isProducedInHouse,
    unit: form.unit,
    brand: canonicalBrand(form.brand, distinctBrands(products)) || undefined,
    supplierId: form.supplierId || undefined,
    technicalSpecs: form.technicalSpecs.trim() || undefined,
    warehouseLocation: form.location.trim() || undefined,
    priceUSD,
    currency: priceUSD === undefined ? "PEN" : "USD",
    allowFractionalSale: isSoldInParts(form),
    sunatProductCode: withoutBlanks(form.sunatCode) || undefined,
    packagings: packagingsForSaleMode(form.saleMode, packagingsOf(form), isDishEdited),
    saleMode: storedSaleMode(form.saleMode),
  };
}

const costOf = ({ cost }: ProductForm): number => roundCost(parseNumberInput(cost.trim() || "0"));

const priceToSave = (form: ProductForm): number =>
  hasOwnPrice(form)
    ? roundTo(parseNumberInput(form.price), 2)
    : (lowestPackagingPrice(packagingsOf(form)) ?? 0);

/** A dollar price in soles, as the field for the price gets it; nothing while there is none. */
export function dollarsInSoles(priceUsd: string, rate: number): string | undefined {
  const dollars = parseNumberInput(priceUsd);
  return dollars > 0 ? (dollars * rate).toFixed(2) : undefined;
}

export const typedSunatCode = (text: string): string => text.replace(/\D/g, "").slice(0, 8);

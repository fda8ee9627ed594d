import type { Soles } from "#core/db/money/cents";
import {
  multiplyRounded,
  percentOf,
  roundTo,
  subtractRounded,
  sumRounded,
} from "#core/db/money/numbers";
import { isReadable } from "#core/db/money/soles";
import type { Packaging, Product } from "#core/db/records/product";
import { trimOrEmpty } from "./productCodeRules";

export interface PackagingError {
  /** null: the whole product is concerned. */
  readonly packagingId: string | null;
  readonly message: string;
}

type PackagedProduct = Pick<
  Product,
  "barcode" | "allowFractionalSale" | "packagings" | "isMenuItem"
>;

/**
 * Everything wrong with the packagings of a product. `codesInUse` are the codes of the store's other products.
 * Where packagings are sizes, one unit each is enough: their editors pass `isMenuItem`.
 */
export function validatePackagings(
  product: PackagedProduct,
  codesInUse: ReadonlySet<string>,
): PackagingError[] {
  const { packagings = [] } = product;
  if (packagings.length === 0) return [];
  if (product.allowFractionalSale) {
    const message = "Un producto de venta fraccionada no puede tener empaques.";
    return [{ packagingId: null, message }];
  }

  return packagings.flatMap((packaging, index) => {
    const earlier = packagings.slice(0, index);
    const messages = [
      nameError(packaging, earlier),
      unitsError(packaging, product.isMenuItem === true),
      priceError(packaging),
      codeError(packaging, earlier, product, codesInUse),
    ];
    return messages.flatMap((message) => (message ? [{ packagingId: packaging.id, message }] : []));
  });
}

const labelOf = (packaging: Packaging): string => packaging.name.trim() || "El empaque";

function nameError(packaging: Packaging, earlier: readonly Packaging[]): string | undefined {
  const name = packaging.name.trim();
  if (!name) return "El empaque necesita un nombre.";
  const isRepeated = earlier.some((other) => isSameName(other.name, name));
  return isRepeated ? `Ya hay otro empaque llamado "${name}".` : undefined;
}

/** As packagings were always told apart: stored ones may differ by an accent alone. */
const isSameName = (a: string, b: string): boolean =>
  a.trim().toLowerCase() === b.trim().toLowerCase();

function unitsError(packaging: Packaging, isMenuItem: boolean): string | undefined {
  const { unitsPerPackage } = packaging;
  if (Number.isInteger(unitsPerPackage) && unitsPerPackage >= (isMenuItem ? 1 : 2))
    return undefined;
  return isMenuItem
    ? `${labelOf(packaging)} necesita unidades en numero entero.`
    : `${labelOf(packaging)} debe contener 2 unidades o mas, en numero entero.`;
}

const priceError = (packaging: Packaging): string | undefined =>
  Number.isFinite(packaging.price) && packaging.price > 0
    ? undefined
    : `${labelOf(packaging)} necesita un precio mayor a 0.`;

function codeError(
  packaging: Packaging,
  earlier: readonly Packaging[],
  product: PackagedProduct,
  codesInUse: ReadonlySet<string>,
): string | undefined {
  const code = trimOrEmpty(packaging.barcode);
  if (!code) return undefined;
  if (code === trimOrEmpty(product.barcode)) {
    return `El codigo de ${labelOf(packaging).toLowerCase()} es el mismo del producto.`;
  }
  if (earlier.some((other) => trimOrEmpty(other.barcode) === code)) {
    return `El codigo ${code} se repite en otro empaque.`;
  }
  return codesInUse.has(code)
    ? `El codigo ${code} ya lo usa otro producto de la tienda.`
    : undefined;
}

/** The packaging in which the stock is counted and shown. A size of one unit is none. */
export function largestPackaging(
  product: Pick<Product, "allowFractionalSale" | "packagings">,
): Packaging | undefined {
  if (product.allowFractionalSale) return undefined;
  return product.packagings
    ?.filter(({ unitsPerPackage }) => unitsPerPackage >= 2)
    .reduce<Packaging | undefined>(
      (largest, packaging) =>
        largest && largest.unitsPerPackage >= packaging.unitsPerPackage ? largest : packaging,
      undefined,
    );
}

type PackageSize = Pick<Packaging, "unitsPerPackage">;

export const roundPackagingQty = (quantity: number): number => roundTo(quantity, 3);

/** Whole packages and what is left over. What is below zero stays loose. */
export function splitIntoPackages(
  quantity: number,
  { unitsPerPackage }: PackageSize,
): { readonly packages: number; readonly loose: number } {
  if (quantity <= 0 || !Number.isInteger(unitsPerPackage) || unitsPerPackage < 2) {
    return { packages: 0, loose: roundPackagingQty(quantity) };
  }
  const packages = Math.floor(quantity / unitsPerPackage);
  return { packages, loose: subtractRounded(quantity, packages * unitsPerPackage, 3) };
}

export function unitsFromPackages(
  packages: number,
  loose: number,
  { unitsPerPackage }: PackageSize,
): number {
  const packed = multiplyRounded(Math.floor(countOrZero(packages)), unitsPerPackage, 3);
  return sumRounded([packed, countOrZero(loose)], 3);
}

const countOrZero = (value: number): number => (Number.isFinite(value) && value > 0 ? value : 0);

/** "2 Caja x12 + 3 sueltas (27 unidades)"; nothing while there is no whole package. */
export function packagesText(quantity: number, packaging: Packaging): string | undefined {
  const { packages, loose } = splitIntoPackages(quantity, packaging);
  if (packages < 1) return undefined;
  const rest = loose > 0 ? ` + ${loose} ${looseWord(loose)}` : "";
  const total = roundPackagingQty(quantity);
  return `${packages} ${packaging.name} x${packaging.unitsPerPackage}${rest} (${total} unidades)`;
}

/** "2 cajas y 1 suelta", "2 cajas", "5 sueltas"; nothing without stock. */
export function packagingStockText(
  stock: number,
  packaging: Packaging | undefined,
): string | undefined {
  if (!packaging || !(stock > 0)) return undefined;
  const { packages, loose } = splitIntoPackages(stock, packaging);
  const packed = packages > 0 && `${packages} ${pluralPackageName(packaging.name, packages)}`;
  return [packed, loose > 0 && `${loose} ${looseWord(loose)}`].filter(Boolean).join(" y ");
}

const looseWord = (loose: number): string => (loose === 1 ? "suelta" : "sueltas");

function pluralNoun(noun: string): string {
  if (noun.endsWith("s")) return noun;
  if (noun.endsWith("ón")) return `${noun.slice(0, -2)}ones`;
  return /[lnrdjzxy]$/.test(noun) ? `${noun}es` : `${noun}s`; // bidones, but packs
}

export function pluralPackageName(name: string, count: number): string {
  const singular = name.trim().toLowerCase();
  if (count === 1) return singular;
  // What is in it stays as it is: "baldes 4 galones", "paquetes de 6", "cajas x 12".
  const [, noun = "", contents = ""] =
    /^(.*?)( (?:(?:de|por|con|x) |\S*\d).*)?$/.exec(singular) ?? [];
  return pluralNoun(noun) + contents;
}

/** "Caja x12", or just the name when it says the number itself. */
export function packagingDisplayName({ name, unitsPerPackage }: Packaging): string {
  const label = name.trim();
  const saysUnits = unitsPerPackage < 2 || label.includes(String(unitsPerPackage));
  return saysUnits ? label : `${label} x${unitsPerPackage}`;
}

/** Whether one package may be sold, and whether the person should know that the stock doesn't hold it. */
export function packageSalePolicy(
  availableUnits: number,
  { unitsPerPackage }: PackageSize,
  policy: "ALLOW" | "BLOCK",
): { readonly allowed: boolean; readonly warn: boolean } {
  const isEnough = availableUnits >= unitsPerPackage;
  return policy === "BLOCK"
    ? { allowed: isEnough, warn: false }
    : { allowed: true, warn: !isEnough };
}

/** What a package costs, and what share of its price is left; none while it has no price or no cost. */
export function packagingCostMargin(
  unitCost: Soles,
  { unitsPerPackage, price }: Pick<Packaging, "unitsPerPackage" | "price">,
): { readonly cost: Soles; readonly marginPct?: number } {
  const cost = multiplyRounded(countOrZero(unitCost), unitsPerPackage, 2);
  return price > 0 && cost > 0 && isReadable(price) && isReadable(cost)
    ? { cost, marginPct: percentOf(subtractRounded(price, cost, 2), price) }
    : { cost };
}

/** "Caja x12", also for one that is called "Caja x12" already. */
export function packagingLabel({ name, unitsPerPackage }: Packaging): string {
  const label = name.trim();
  const ending = `x${unitsPerPackage}`;
  return label.toLowerCase().endsWith(ending) ? label : `${label} ${ending}`;
}

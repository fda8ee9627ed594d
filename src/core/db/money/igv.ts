import { assertCents, type Cents, multiplyCents, roundedQuotient, subtractCents } from "./cents";
import { decimalOf, divideHalfAway, formatScaled, powerOfTen } from "./exactDecimal";

/** How a line is taxed: taxed, exempt, not subject, or handed over free. */
export type Affectation = "GRAVADO" | "EXONERADO" | "INAFECTO" | "GRATUITO";

/** A percentage such as "18" or "10.5". */
export type TaxRate = string | number;

export interface TaxLine {
  readonly unitPriceWithTax: Cents;
  readonly quantity: number | string;
  /** The line's amount, where it isn't the unit price times the quantity. */
  readonly amountWithTax?: Cents;
  readonly discount?: Cents;
  readonly affectation: Affectation;
  /** Plastic bags charged on this line. */
  readonly bags?: number;
}

export interface TaxConfiguration {
  readonly igvRate: TaxRate;
  /** The tax on one plastic bag. */
  readonly icbperPerBag?: Cents;
}

export const defaultIgvRate = "18";

export const saleIgvRate = (sale: { readonly igvRate?: string | undefined }): string =>
  sale.igvRate ?? defaultIgvRate;

/** What to multiply an amount with to take the tax out of it. */
export function igvFraction(rate: TaxRate): { numerator: bigint; denominator: bigint } {
  const { mantissa, scale } = decimalOf(rate);
  if (mantissa < 0n) throw new Error("La tasa del IGV no puede ser negativa");
  const numerator = 100n * powerOfTen(scale);
  return { numerator, denominator: numerator + mantissa };
}

/** Base and tax always add up to the amount: the tax takes the rounding. */
export function splitIgv(gross: Cents, rate: TaxRate): { base: Cents; igv: Cents } {
  const { numerator, denominator } = igvFraction(rate);
  const base = roundedQuotient(BigInt(assertCents(gross)) * numerator, denominator);
  return { base, igv: subtractCents(gross, base) };
}

/** The price of one unit without tax, with the ten decimals that electronic documents carry. */
export function unitValueWithoutTax(
  unitPrice: Cents,
  affectation: Affectation,
  rate: TaxRate,
): string {
  const { numerator, denominator } = igvFraction(rate);
  const price = BigInt(assertCents(unitPrice)) * powerOfTen(8);
  const isUntaxed = affectation === "EXONERADO" || affectation === "INAFECTO";
  return formatScaled(isUntaxed ? price : divideHalfAway(price * numerator, denominator), 10);
}

export function icbperCents(bags: number | undefined, { icbperPerBag }: TaxConfiguration): Cents {
  if (!bags) return 0;
  if (!Number.isSafeInteger(bags) || bags < 0) throw new Error(`Bolsas invalidas: ${bags}`);
  if (icbperPerBag === undefined) throw new Error("Falta la tasa del ICBPER");
  return assertCents(bags * icbperPerBag);
}

export const taxLineGrossCents = (line: TaxLine): Cents =>
  line.amountWithTax ?? multiplyCents(line.unitPriceWithTax, line.quantity);

import { addCents, allocateCents, type Cents, subtractCents, sumCents } from "./cents";
import {
  type Affectation,
  icbperCents,
  splitIgv,
  type TaxConfiguration,
  type TaxLine,
  taxLineGrossCents,
  unitValueWithoutTax,
} from "./igv";

/** One line as a tax document shows it. */
export interface LineTax {
  readonly affectation: Affectation;
  /** The price of one unit without IGV, with ten decimals. */
  readonly unitValue: string;
  readonly grossAmount: Cents;
  readonly discount: Cents;
  readonly taxableValue: Cents;
  readonly igv: Cents;
  readonly freeValue: Cents;
  readonly freeIgv: Cents;
  readonly icbper: Cents;
  readonly total: Cents;
}

export interface DocumentTotals {
  readonly operGravadas: Cents;
  readonly operExoneradas: Cents;
  readonly operInafectas: Cents;
  readonly operGratuitas: Cents;
  readonly igv: Cents;
  readonly igvGratuitas: Cents;
  readonly icbper: Cents;
  readonly discounts: Cents;
  readonly total: Cents;
}

/** The taxes of a whole document, after its own discount has been spread over the lines. */
export function computeDocumentTaxes(
  lines: readonly TaxLine[],
  configuration: TaxConfiguration,
  documentDiscount: Cents = 0,
): { lines: LineTax[]; totals: DocumentTotals } {
  const computed = spreadGlobalDiscount(lines, documentDiscount).map((line) =>
    computeLineTax(line, configuration),
  );
  return { lines: computed, totals: sumDocumentTaxes(computed) };
}

export function computeLineTax(line: TaxLine, configuration: TaxConfiguration): LineTax {
  const grossAmount = taxLineGrossCents(line);
  const discount = line.discount ?? 0;
  if (discount < 0 || discount > grossAmount) throw new Error("Descuento de linea fuera de rango");

  const values = valuesOf(
    line.affectation,
    subtractCents(grossAmount, discount),
    configuration.igvRate,
  );
  const icbper = icbperCents(line.bags, configuration);
  return {
    affectation: line.affectation,
    unitValue: unitValueWithoutTax(line.unitPriceWithTax, line.affectation, configuration.igvRate),
    grossAmount,
    discount,
    ...values,
    icbper,
    total: addCents(values.taxableValue, values.igv, icbper),
  };
}

type LineValues = Pick<LineTax, "taxableValue" | "igv" | "freeValue" | "freeIgv">;

function valuesOf(
  affectation: Affectation,
  net: Cents,
  rate: TaxConfiguration["igvRate"],
): LineValues {
  const nothing: LineValues = { taxableValue: 0, igv: 0, freeValue: 0, freeIgv: 0 };
  if (affectation === "EXONERADO" || affectation === "INAFECTO") {
    return { ...nothing, taxableValue: net };
  }
  const { base, igv } = splitIgv(net, rate);
  return affectation === "GRATUITO"
    ? { ...nothing, freeValue: base, freeIgv: igv }
    : { ...nothing, taxableValue: base, igv };
}

/** Adds each line's share of a discount on the whole document to the line's own discount. */
export function spreadGlobalDiscount(lines: readonly TaxLine[], discount: Cents): TaxLine[] {
  if (discount === 0) return [...lines];
  if (discount < 0) throw new Error("El descuento global no puede ser negativo");

  const weights = lines.map((line) =>
    line.affectation === "GRATUITO"
      ? 0
      : subtractCents(taxLineGrossCents(line), line.discount ?? 0),
  );
  if (discount > sumCents(weights)) throw new Error("El descuento global supera el total");

  const shares = allocateCents(discount, weights);
  return lines.map((line, index) => ({
    ...line,
    discount: addCents(line.discount ?? 0, shares[index] ?? 0),
  }));
}

export function sumDocumentTaxes(lines: readonly LineTax[]): DocumentTotals {
  const sum = (field: Exclude<keyof LineTax, "affectation" | "unitValue">, of = lines) =>
    sumCents(of.map((line) => line[field]));
  const taxableValueOf = (affectation: Affectation) =>
    sum(
      "taxableValue",
      lines.filter((line) => line.affectation === affectation),
    );
  return {
    operGravadas: taxableValueOf("GRAVADO"),
    operExoneradas: taxableValueOf("EXONERADO"),
    operInafectas: taxableValueOf("INAFECTO"),
    operGratuitas: sum("freeValue"),
    igv: sum("igv"),
    igvGratuitas: sum("freeIgv"),
    icbper: sum("icbper"),
    discounts: sum("discount"),
    total: sum("total"),
  };
}

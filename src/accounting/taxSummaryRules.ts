/*
 * Adds up the register lines of a month into its IGV and income tax, grades how far the purchases
 * cover the IGV of the sales, and finds the day the declaration is due. buildTaxSummary comes
 * first, and assessTaxHealth works from its result alone plus whether anything was sold. The
 * deadline depends only on the RUC and the month. Nothing here reads or stores data.
 */
import type { Soles } from "#core/db/money/cents";
import { percentOf } from "#core/db/money/numbers";
import { multiplySoles, subtractSoles, sumSoles } from "#core/db/money/soles";
import type { SirePurchaseLine, SireSalesLine } from "./registerLineRules";
import { monthName, periodLabel, type TaxMonth } from "./taxMonthRules";

/** How the business pays its income tax. */
export type TaxRegime = "RER" | "MYPE" | "GENERAL";

/** What it pays of its sales each month in advance. */
const incomeTaxRates: Readonly<Record<TaxRegime, number>> = {
  RER: 0.015,
  MYPE: 0.01,
  GENERAL: 0.015,
};

/** What the business will owe for a month. */
export interface TaxSummary {
  readonly periodYear: number;
  readonly periodMonth: number;
  /** Setiembre 2026 */
  readonly periodLabel: string;
  readonly totalSalesBase: Soles;
  readonly totalSalesIgv: Soles;
  readonly totalSalesAmount: Soles;
  /**
   * Counts register lines, so voided sales that are still declared are among them.
   */
  readonly salesCount: number;
  readonly totalPurchasesBase: Soles;
  readonly totalPurchasesIgv: Soles;
  readonly totalPurchasesAmount: Soles;
  readonly purchasesCount: number;
  /** Below 0 when the purchases hold more tax than the sales. */
  readonly netIgvPayable: Soles;
  readonly regime: TaxRegime;
  /**
   * A fraction, not a percentage: 0.01 stands for 1 %.
   */
  readonly incomeTaxRate: number;
  readonly estimatedIncomeTax: Soles;
  readonly totalEstimatedTaxes: Soles;
}

export function buildTaxSummary(
  taxMonth: TaxMonth,
  sales: readonly SireSalesLine[],
  purchases: readonly SirePurchaseLine[],
  regime: TaxRegime = "MYPE",
): TaxSummary {
  const totalSalesBase = sumSoles(sales.map(({ taxableBase }) => taxableBase));
  const totalSalesIgv = sumSoles(sales.map(({ igvAmount }) => igvAmount));
  const totalPurchasesIgv = sumSoles(purchases.map(({ igvAmount }) => igvAmount));
  // Keeps its sign, so that a surplus of purchase tax stays visible; only the total below cuts it
  // off at 0.
  const netIgvPayable = subtractSoles(totalSalesIgv, totalPurchasesIgv);
  const incomeTaxRate = incomeTaxRates[regime];
  // Reckoned on the sales without IGV. Purchases don't lower it: a base of 1000 under MYPE gives
  // 10, whatever was bought.
  const estimatedIncomeTax = multiplySoles(totalSalesBase, incomeTaxRate);
  return {
    periodYear: taxMonth.year,
    periodMonth: taxMonth.month,
    periodLabel: periodLabel(taxMonth),
    totalSalesBase,
    totalSalesIgv,
    totalSalesAmount: sumSoles(sales.map(({ totalAmount }) => totalAmount)),
    salesCount: sales.length,
    totalPurchasesBase: sumSoles(purchases.map(({ taxableBase }) => taxableBase)),
    totalPurchasesIgv,
    totalPurchasesAmount: sumSoles(purchases.map(({ totalAmount }) => totalAmount)),
    purchasesCount: purchases.length,
    netIgvPayable,
    regime,
    incomeTaxRate,
    estimatedIncomeTax,
    totalEstimatedTaxes: sumSoles([Math.max(0, netIgvPayable), estimatedIncomeTax]),
  };
}

/** By the last digit of the RUC. */
const dueDays = [14, 15, 16, 16, 17, 17, 18, 18, 19, 19] as const;

/** The day by which a month must be declared: 16 de Abril de 2026. */
export function declarationDeadline(ruc: string, { year, month }: TaxMonth): string {
  // Trimmed first, as a space at the end would hide the digit. A RUC ending in 3 takes the entry
  // at index 3, day 16. One that is empty or doesn't end in a digit is treated as ending in 0, day
  // 14.
  const day = dueDays[Number(/\d$/.exec(ruc.trim())?.[0] ?? 0)];
  // Due in the month after the declared one, so December 2026 falls in January 2027.
  const due = month === 12 ? { year: year + 1, month: 1 } : { year, month: month + 1 };
  return `${day} de ${monthName(due)} de ${due.year}`;
}

/** How well the purchases cover the tax on the sales. */
export interface TaxHealth {
  readonly cashReserveRequired: Soles;
  /**
   * False at exactly 0 as well as below it. Income tax may still be due then.
   */
  readonly isNetPayable: boolean;
  readonly creditFiscalCoveragePct: number;
  readonly healthStatus: "OPTIMAL" | "MODERATE" | "LOW_CREDIT" | "NO_DOCUMENTS";
  readonly recommendation: string;
}

export function assessTaxHealth(summary: TaxSummary, hasSales: boolean): TaxHealth {
  const { totalSalesIgv, totalPurchasesIgv, netIgvPayable, totalEstimatedTaxes } = summary;
  // Without IGV on the sales there is nothing to cover and nothing to divide by, so it counts as
  // fully covered.
  const coverage = totalSalesIgv === 0 ? 100 : percentOf(totalPurchasesIgv, totalSalesIgv);
  return {
    cashReserveRequired: totalEstimatedTaxes,
    isNetPayable: netIgvPayable > 0,
    creditFiscalCoveragePct: coverage,
    ...assessment(summary.totalSalesAmount, coverage, hasSales),
  };
}

function assessment(
  salesAmount: Soles,
  coverage: number,
  hasSales: boolean,
): Pick<TaxHealth, "healthStatus" | "recommendation"> {
  // Both checks for an amount of 0 must come before the coverage ones: such a month usually has a
  // coverage of 100 and would be praised as optimal. This one goes first, so that sales without a
  // boleta or factura aren't reported as no sales.
  if (salesAmount === 0 && hasSales) {
    return {
      healthStatus: "NO_DOCUMENTS",
      recommendation:
        "Hubo ventas en el periodo, pero ninguna boleta ni factura que declarar: estas cifras no las cuentan. Consulta con tu contador.",
    };
  }
  if (salesAmount === 0) {
    return {
      healthStatus: "OPTIMAL",
      recommendation: "Sin ventas registradas en el periodo. No se genera impuesto por pagar.",
    };
  }
  // Compares the coverage as percentOf rounds it: 2496 of 10,000 is 24.96 %, becomes 25 and is
  // already moderate, while 24.94 % becomes 24.9 and is low.
  if (coverage < 25) {
    return {
      healthStatus: "LOW_CREDIT",
      recommendation:
        "Tus compras formales con factura cubren menos del 25% de tu IGV. Solicita factura con RUC en todas las compras a tus proveedores para pagar menos impuestos de forma legal.",
    };
  }
  // Exactly 60 is no longer moderate; 59.9 still is.
  if (coverage < 60) {
    return {
      healthStatus: "MODERATE",
      recommendation:
        "Cobertura de crédito fiscal moderada. Asegúrate de registrar todas las facturas de servicios públicos y mantenimiento.",
    };
  }
  return {
    healthStatus: "OPTIMAL",
    recommendation:
      "Carga tributaria óptima. Tu crédito fiscal reduce eficazmente el IGV a pagar a SUNAT.",
  };
}

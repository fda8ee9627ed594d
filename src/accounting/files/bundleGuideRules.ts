import { formatSoles } from "#core/db/money/soles";
import {
  type AccountingPeriod,
  declaringStoreName,
  rucOrPlaceholder,
} from "../accountingPeriodRules";
import { periodWarnings } from "../periodWarningRules";
import { declarationDeadline } from "../taxSummaryRules";
import { incomeTaxPercent } from "./settlementFileRules";

export interface BundledFile {
  readonly filename: string;
  readonly purpose: string;
}

/** Tells the accountant what to declare, and what each file is for. */
export function bundleGuide(period: AccountingPeriod, files: readonly BundledFile[]): string {
  const { tenant, summary } = period;
  const ruc = rucOrPlaceholder(tenant);
  const storeName = declaringStoreName(tenant, period.otherStores);
  return [
    "PAQUETE CONTABLE Y TRIBUTARIO MENSUAL - ZELTO",
    `Empresa: ${tenant.tradeName || tenant.businessName}`,
    ...(storeName ? [`Tienda: ${storeName}`] : []),
    `RUC: ${ruc}`,
    `Periodo: ${summary.periodLabel}`,
    `Fecha Límite SUNAT (según RUC): ${declarationDeadline(ruc, period)}`,
    "",
    "RESUMEN DECLARACIÓN FORMULARIO VIRTUAL 621 (DECLARA FÁCIL):",
    `- Ventas Netas Gravadas (Casilla 100): S/ ${formatSoles(summary.totalSalesBase)}`,
    `- Débito Fiscal IGV Ventas (Casilla 101): S/ ${formatSoles(summary.totalSalesIgv)}`,
    `- Compras Gravadas Acreditadas (Casilla 107): S/ ${formatSoles(summary.totalPurchasesBase)}`,
    `- Crédito Fiscal IGV Compras (Casilla 108): S/ ${formatSoles(summary.totalPurchasesIgv)}`,
    `- IGV Neto Resultante (Casilla 140): S/ ${formatSoles(summary.netIgvPayable)} (${summary.netIgvPayable > 0 ? "A PAGAR" : "SALDO A FAVOR"})`,
    `- Pago a Cuenta Impuesto a la Renta (${incomeTaxPercent(summary)}%): S/ ${formatSoles(summary.estimatedIncomeTax)}`,
    `- TOTAL ESTIMADO A PAGAR A SUNAT: S/ ${formatSoles(summary.totalEstimatedTaxes)}`,
    "",
    "ARCHIVOS INCLUIDOS EN ESTE PAQUETE:",
    ...files.map(({ filename, purpose }, place) => `${place + 1}. ${filename}: ${purpose}`),
    ...periodWarnings(period).flatMap(({ text, details }) => [
      "",
      text,
      ...details.map((detail) => `- ${detail}`),
    ]),
  ].join("\r\n");
}

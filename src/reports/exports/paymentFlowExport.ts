import { type Cents, centsToSoles, sumCents } from "#core/db/money/cents";
import type { Sale } from "#core/db/records/sale";
import { categoryMoneyChart } from "#documents/excelExport/exportChartRules";
import type { ExportDefinition } from "#documents/excelExport/exportDefinitionRules";
import { average, type PaymentGroupId, sumsByPaymentGroup } from "../metrics/paymentStatRules";
import { tallyAtOnce } from "../salesTallyRules";
import { fractionOf } from "./fractionRules";

const columns: Readonly<Record<PaymentGroupId, readonly [key: string, label: string]>> = {
  CASH: ["efectivo", "Efectivo"],
  YAPE: ["yape", "Yape / Plin"],
  CARD: ["tarjeta", "Tarjeta"],
  TRANSFER: ["transferencia", "Transferencia"],
  CREDIT: ["fiado", "Fiado (por cobrar)"],
  MIXED: ["mixto", "Pago mixto"],
  OTHER: ["otro", "Otro medio"],
};

const methods = Object.entries(columns).map(([id, [key, label]]) => ({
  id: id as PaymentGroupId,
  key,
  label,
}));

interface MethodSum {
  readonly key: string;
  readonly label: string;
  readonly total: Cents;
  readonly count: number;
}

function methodSums(sales: readonly Sale[]): MethodSum[] {
  const sums = sumsByPaymentGroup(tallyAtOnce(sales));
  return methods.map(({ id, key, label }) => ({
    ...{ key, label },
    ...(sums.get(id) ?? { total: 0, count: 0 }),
  }));
}

const wholeOf = (sums: readonly MethodSum[]): Cents => sumCents(sums.map(({ total }) => total));

export const paymentFlowExport: ExportDefinition<Sale> = {
  report: "Flujo de pagos",
  filePrefix: "reporte_flujo_pagos",
  columns: [
    { key: "medio", header: "Medio de pago", kind: "text" },
    { key: "operaciones", header: "Operaciones", kind: "integer" },
    { key: "total", header: "Total cobrado", kind: "money" },
    { key: "promedio", header: "Ticket promedio", kind: "money", total: "none" },
    { key: "participacion", header: "Participación", kind: "percent", total: "none" },
  ],
  dateOf: ({ createdAt }) => createdAt,
  toRows(sales) {
    const sums = methodSums(sales);
    const whole = wholeOf(sums);
    return sums
      .filter(({ count }) => count > 0)
      .map(({ label, total, count }) => ({
        medio: label,
        operaciones: count,
        total: centsToSoles(total),
        promedio: centsToSoles(average(total, count)),
        participacion: fractionOf(total, whole),
      }));
  },
  summary: {
    columns: [
      { key: "mes", header: "Mes", kind: "text" },
      ...methods.map(({ key, label }) => ({ key, header: label, kind: "money" as const })),
      {
        key: "total",
        header: "Total",
        kind: "formula",
        formula: methods.map(({ key }) => `{${key}}`).join("+"),
      },
    ],
    row({ name }, sales) {
      const sums = methodSums(sales);
      return {
        mes: name,
        ...Object.fromEntries(sums.map(({ key, total }) => [key, centsToSoles(total)])),
        total: centsToSoles(wholeOf(sums)),
      };
    },
  },
  charts: [
    {
      id: "por_medio",
      label: "Cobrado por medio",
      kinds: ["pie", "doughnut", "bar"],
      build: (sales, kind) =>
        categoryMoneyChart(
          methodSums(sales).filter(({ count }) => count > 0),
          kind,
          { title: "Cobrado por medio", categoryHeader: "Medio", seriesName: "Cobrado" },
          ({ label }) => label,
          ({ total }) => total,
        ),
    },
  ],
};

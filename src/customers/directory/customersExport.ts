import { centsToSoles } from "#core/db/money/cents";
import { roundSoles } from "#core/db/money/soles";
import type { Customer } from "#core/db/records/customer";
import {
  categoryMoneyChart,
  categoryQuantityChart,
  topCategories,
} from "#documents/excelExport/exportChartRules";
import type { ExportDefinition } from "#documents/excelExport/exportDefinitionRules";
import { customerTypeLabels, namesToChoose } from "./customerTextRules";
import type { CustomerPurchases } from "./purchaseRules";

const mostShown = 15;

export const customersExport: ExportDefinition<CustomerPurchases> = {
  report: "Clientes",
  filePrefix: "clientes",
  columns: [
    { key: "cliente", header: "Cliente", kind: "text", width: 30 },
    { key: "tipo", header: "Tipo", kind: "text" },
    { key: "documento", header: "DNI o RUC", kind: "text" },
    { key: "celular", header: "Celular", kind: "text" },
    { key: "limite", header: "Límite de crédito", kind: "money", total: "none" },
    { key: "saldo", header: "Saldo de fiado", kind: "money" },
    { key: "compras", header: "Compras", kind: "integer" },
    { key: "comprado", header: "Total comprado", kind: "money" },
    { key: "ultima", header: "Última compra", kind: "date" },
    { key: "registro", header: "Registrado", kind: "date" },
    { key: "notas", header: "Notas", kind: "text", width: 30 },
  ],
  dateOf: ({ customer }) => customer.createdAt,
  toRows: (rows) =>
    rows.map(({ customer, purchases, purchased, lastPurchaseAt }) => ({
      cliente: customer.name,
      tipo: typeOf(customer),
      documento: customer.documentNumber,
      celular: customer.phone,
      limite: roundSoles(customer.creditLimit),
      saldo: roundSoles(customer.currentBalance),
      compras: purchases,
      comprado: centsToSoles(purchased),
      ultima: lastPurchaseAt,
      registro: customer.createdAt,
      notas: customer.notes,
    })),
  snapshot: { sheetName: "CLIENTES", emptyMessage: "Sin clientes registrados" },
  charts: [
    {
      id: "mas_compran",
      label: `Los ${mostShown} que más compran`,
      kinds: ["bar"],
      build(rows, kind) {
        const names = namesToChoose(rows.map(({ customer }) => customer));
        return topCategories(
          categoryMoneyChart(
            rows.filter(({ purchases }) => purchases > 0),
            kind,
            {
              title: "Clientes que más compran",
              categoryHeader: "Cliente",
              seriesName: "Total comprado",
            },
            ({ customer }) => names.get(customer.id) ?? "",
            ({ purchased }) => purchased,
          ),
          mostShown,
        );
      },
    },
    {
      id: "por_tipo",
      label: "Clientes por tipo",
      kinds: ["pie", "doughnut", "bar"],
      build: (rows, kind) => ({
        ...categoryQuantityChart(
          rows,
          kind,
          { title: "Clientes por tipo", categoryHeader: "Tipo", seriesName: "Clientes" },
          ({ customer }) => typeOf(customer),
          () => 1,
        ),
        valueKind: "integer",
      }),
    },
  ],
};

const typeOf = ({ customerType }: Customer): string => customerTypeLabels[customerType];

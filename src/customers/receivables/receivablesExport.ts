/*
 * Pairs each debtor with the ledger entry of the same customer and defines the Excel report of
 * what is owed now. receivablesOf prepares the records from CreditData, and the definition maps
 * them to cells and two charts. Because the definition has a snapshot, the export form offers no
 * choice of period. Cells take amounts in soles as they come, while the charts get them through
 * balanceCents.
 */
import { toCentsOrZero } from "#core/db/money/cents";
import { roundSoles } from "#core/db/money/soles";
import { categoryMoneyChart, topCategories } from "#documents/excelExport/exportChartRules";
import type { ExportDefinition } from "#documents/excelExport/exportDefinitionRules";
import type { CustomerLedger } from "../ledger/ledgerRules";
import { type Debtor, debtStatusLabels } from "../ledger/receivablesRules";
import type { CreditData } from "./useCreditData";

interface Receivable extends CustomerLedger {
  readonly debtor: Debtor;
  /** No other debtor has it. */
  readonly ownName: string;
}

/**
 * Follows the order of portfolio.debtors. A debtor without a ledger entry is left out, as the rows
 * need figures from both.
 */
export const receivablesOf = ({ portfolio, ledgerById, names }: CreditData): Receivable[] =>
  portfolio.debtors.flatMap((debtor) => {
    const entry = ledgerById.get(debtor.customerId);
    return entry ? [{ ...entry, debtor, ownName: names.get(debtor.customerId) ?? "" }] : [];
  });

const mostShown = 15;

export const receivablesExport: ExportDefinition<Receivable> = {
  report: "Fiados por cobrar",
  filePrefix: "fiados_por_cobrar",
  columns: [
    { key: "cliente", header: "Cliente", kind: "text", width: 30 },
    { key: "documento", header: "DNI o RUC", kind: "text" },
    { key: "celular", header: "Celular", kind: "text" },
    { key: "fiado", header: "Fiado total", kind: "money" },
    { key: "abonado", header: "Abonado", kind: "money" },
    { key: "saldo", header: "Saldo", kind: "money" },
    { key: "desde", header: "Fiado más antiguo", kind: "date" },
    { key: "dias", header: "Días", kind: "integer", total: "none" },
    { key: "estado", header: "Estado", kind: "text" },
    { key: "limite", header: "Límite de crédito", kind: "money", total: "none" },
  ],
  dateOf: ({ ledger }) => ledger.oldestOpenDate,
  // The balance, days and status come from the debtor, the totals and the oldest date from the
  // ledger entry.
  toRows: (receivables) =>
    receivables.map(({ debtor, customer, ledger }) => ({
      cliente: debtor.name,
      documento: customer.documentNumber,
      celular: customer.phone,
      fiado: ledger.creditTotal,
      abonado: ledger.paidTotal,
      saldo: debtor.balance,
      desde: ledger.oldestOpenDate,
      dias: debtor.days,
      estado: debtStatusLabels[debtor.status],
      limite: roundSoles(customer.creditLimit),
    })),
  snapshot: { sheetName: "POR COBRAR", emptyMessage: "Nadie te debe" },
  charts: [
    {
      id: "saldo_por_cliente",
      label: `Los ${mostShown} saldos más altos`,
      kinds: ["bar"],
      // Grouped by ownName and not by the plain name in the sheet: categoryMoneyChart adds up
      // records of equal category, so two debtors called the same would melt into one bar.
      build: (receivables, kind) =>
        topCategories(
          categoryMoneyChart(
            receivables,
            kind,
            { title: "Saldo por cliente", categoryHeader: "Cliente", seriesName: "Saldo" },
            ({ ownName }) => ownName,
            balanceCents,
          ),
          mostShown,
        ),
    },
    {
      id: "por_estado",
      label: "Saldo al día y atrasado",
      kinds: ["pie", "doughnut", "bar"],
      // Only statuses that some debtor has become categories, since these are collected from the
      // records.
      build: (receivables, kind) =>
        categoryMoneyChart(
          receivables,
          kind,
          { title: "Saldo por estado", categoryHeader: "Estado", seriesName: "Saldo" },
          ({ debtor }) => debtStatusLabels[debtor.status],
          balanceCents,
        ),
    },
  ],
};

/**
 * The chart rules add up whole cents, so the balance in soles is converted first.
 */
const balanceCents = ({ debtor }: Receivable) => toCentsOrZero(debtor.balance);

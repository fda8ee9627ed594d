import { ReceiptText } from "lucide-react";
import { EmptyState } from "#app/widgets/EmptyState";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { StatusBadge, type StatusVariant } from "#app/widgets/StatusBadge";
import { moneyText } from "#core/db/money/soles";
import type { PeriodViewProps } from "./periodViewProps";
import { RegisterSection } from "./RegisterSection";
import { registerState, type SireSalesLine } from "./registerLineRules";

export const SalesRegisterTable = ({ period, downloads }: PeriodViewProps) => (
  <RegisterSection
    title="Registro de Ventas e Ingresos Electronico (RVIE)"
    subtitle="Estructura oficial para validar y cargar en el portal SIRE"
    register="SALES"
    textLabel="TXT RVIE"
    downloads={downloads}
  >
    <RecordList
      label="Registro de ventas"
      items={period.sales}
      keyOf={({ rawSaleId }) => rawSaleId}
      columns={columns}
      phoneRow={(line) => ({
        title: numberOf(line),
        subtitle: `${line.issueDate} · ${line.customerName}`,
        more: [
          `Base ${moneyText(line.taxableBase)} · IGV ${moneyText(line.igvAmount)}`,
          registerState(line, ""),
        ]
          .filter(Boolean)
          .join(" · "),
        trailing: moneyText(line.totalAmount),
      })}
      empty={<EmptyState icon={ReceiptText} title="Sin comprobantes de venta en este periodo" />}
    />
  </RegisterSection>
);

const numberOf = ({ series, correlative }: SireSalesLine): string => `${series}-${correlative}`;

const columns: readonly Column<SireSalesLine>[] = [
  { title: "Fecha", cell: ({ issueDate }) => issueDate },
  {
    title: "Tipo",
    cell: ({ docType }) => (
      <StatusBadge variant={docType === "01" ? "brand" : "neutral"} dot={false}>
        {docType === "01" ? "Factura" : "Boleta"}
      </StatusBadge>
    ),
  },
  { title: "Comprobante", cell: (line) => <strong>{numberOf(line)}</strong> },
  {
    title: "Cliente",
    cell: ({ customerName, customerDocNumber }) => (
      <CellLines title={customerName} detail={customerDocNumber} />
    ),
  },
  {
    title: "Base gravada",
    isNumeric: true,
    cell: ({ taxableBase }) => moneyText(taxableBase),
  },
  { title: "IGV", isNumeric: true, cell: ({ igvAmount }) => moneyText(igvAmount) },
  {
    title: "Total",
    isNumeric: true,
    cell: ({ totalAmount }) => <strong>{moneyText(totalAmount)}</strong>,
  },
  {
    title: "Estado",
    cell: (line) => (
      <StatusBadge variant={stateVariant(line)}>{registerState(line, "Aceptado")}</StatusBadge>
    ),
  },
];

function stateVariant({ creditNote, waiting }: SireSalesLine): StatusVariant {
  if (creditNote) return "neutral";
  return waiting ? "warning" : "success";
}

import { ReceiptText } from "lucide-react";
import { EmptyState } from "#app/widgets/EmptyState";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { moneyText } from "#core/db/money/soles";
import type { PeriodViewProps } from "./periodViewProps";
import { RegisterSection } from "./RegisterSection";
import type { SirePurchaseLine } from "./registerLineRules";

export const PurchasesRegisterTable = ({ period, downloads }: PeriodViewProps) => (
  <RegisterSection
    title="Registro de Compras Electronico (RCE)"
    subtitle="Facturas de proveedores para deducir el credito fiscal"
    register="PURCHASES"
    textLabel="TXT RCE"
    downloads={downloads}
  >
    <RecordList
      label="Registro de compras"
      items={period.purchases}
      keyOf={({ rawReceiptId }) => rawReceiptId}
      columns={columns}
      phoneRow={(line) => ({
        title: line.supplierName,
        subtitle: `${line.issueDate} · ${numberOf(line)}`,
        more: `Base ${moneyText(line.taxableBase)} · IGV ${moneyText(line.igvAmount)}`,
        trailing: moneyText(line.totalAmount),
      })}
      empty={<EmptyState icon={ReceiptText} title="Sin compras registradas en este periodo" />}
    />
  </RegisterSection>
);

const numberOf = ({ series, correlative }: SirePurchaseLine): string => `${series}-${correlative}`;

const columns: readonly Column<SirePurchaseLine>[] = [
  { title: "Fecha", cell: ({ issueDate }) => issueDate },
  { title: "Comprobante", cell: (line) => <strong>{numberOf(line)}</strong> },
  {
    title: "Proveedor",
    cell: ({ supplierName, supplierRuc }) => (
      <CellLines title={supplierName} detail={supplierRuc} />
    ),
  },
  {
    title: "Base adquisicion",
    isNumeric: true,
    cell: ({ taxableBase }) => moneyText(taxableBase),
  },
  { title: "Credito fiscal IGV", isNumeric: true, cell: ({ igvAmount }) => moneyText(igvAmount) },
  {
    title: "Total factura",
    isNumeric: true,
    cell: ({ totalAmount }) => <strong>{moneyText(totalAmount)}</strong>,
  },
];

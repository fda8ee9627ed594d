import { Banknote, CreditCard, Printer, ReceiptText, Smartphone, WalletCards } from "lucide-react";
import { useState } from "react";
import { EmptyState } from "#app/widgets/EmptyState";
import { IconButton } from "#app/widgets/IconButton";
import type { IconComponent } from "#app/widgets/icon";
import { ListSection } from "#app/widgets/ListSection";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { SearchInput } from "#app/widgets/SearchInput";
import { displayTime, formatShortDate } from "#core/calendar";
import type { Sale } from "#core/db/records/sale";
import { documentTypeLabels, paymentMethodLabels, saleNumber } from "#pos/sales/saleTextRules";
import { solesText } from "./adviceRules";
import styles from "./PeriodSalesTable.module.css";
import { findPeriodSales } from "./periodSalesRules";

interface PeriodSalesTableProps {
  sales: readonly Sale[];
  onReprintSale: (sale: Sale) => void;
}

/** The receipts behind the figures. */
export function PeriodSalesTable({ sales, onReprintSale }: PeriodSalesTableProps) {
  const [search, setSearch] = useState("");
  const reprint = (sale: Sale) => (
    <IconButton
      icon={Printer}
      label={`Reimprimir ${saleNumber(sale)}`}
      title="Reimprimir Comprobante"
      onClick={() => onReprintSale(sale)}
    />
  );
  const columns: readonly Column<Sale>[] = [
    { title: "Hora / Fecha", cell: timeText },
    {
      title: "Comprobante",
      cell: (sale) => (
        <CellLines isBold title={saleNumber(sale)} detail={documentTypeLabels[sale.documentType]} />
      ),
    },
    { title: "Cajero", cell: ({ cashierName }) => cashierName },
    { title: "Medio de Pago", cell: (sale) => <PaymentMethod sale={sale} /> },
    {
      title: "Monto Total",
      isNumeric: true,
      cell: ({ totalAmount }) => <strong>{solesText(totalAmount)}</strong>,
    },
    { title: "Acciones", isNumeric: true, isTitleHidden: true, cell: reprint },
  ];
  return (
    <ListSection
      title={`Comprobantes del Período (${sales.length})`}
      detail="Detalle ordenado cronológicamente de ventas realizadas"
    >
      <SearchInput
        className={styles.search}
        value={search}
        onChange={setSearch}
        placeholder="Buscar comprobante o cajero..."
      />
      <RecordList
        label="Comprobantes del período"
        items={findPeriodSales(sales, search)}
        keyOf={({ id }) => id}
        columns={columns}
        phoneRow={(sale) => ({
          title: saleNumber(sale),
          subtitle: `${timeText(sale)} · ${sale.cashierName}`,
          more: <PaymentMethod sale={sale} />,
          trailing: solesText(sale.totalAmount),
          actions: reprint(sale),
        })}
        listKey={search}
        empty={<EmptyState icon={ReceiptText} title="No se registraron ventas en este período." />}
      />
    </ListSection>
  );
}

const icons: Partial<Record<Sale["paymentMethod"], IconComponent>> = {
  CASH: Banknote,
  YAPE: Smartphone,
  CARD: CreditCard,
  MIXED: WalletCards,
};

function PaymentMethod({ sale: { paymentMethod } }: { sale: Sale }) {
  const Icon = icons[paymentMethod];
  return (
    <span className={styles.method}>
      {Icon && <Icon size={16} />}
      {paymentMethodLabels[paymentMethod]}
    </span>
  );
}

/** 18:42 · 24 Dic */
const timeText = ({ createdAt }: Sale): string =>
  `${displayTime(createdAt)} · ${formatShortDate(createdAt).slice(0, "24 Dic".length)}`;

import { Printer, Receipt } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { FilterChip } from "#app/widgets/FilterChip";
import { IconButton } from "#app/widgets/IconButton";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { SearchInput } from "#app/widgets/SearchInput";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { formatTime } from "#core/calendar";
import type { CashShift } from "#core/db/records/cashShift";
import type { Sale } from "#core/db/records/sale";
import { SaleTotal } from "#pos/sales/detail/SaleTotal";
import {
  customerName,
  documentTypeLabels,
  isCancelled,
  paymentMethodLabels,
  saleNumber,
} from "#pos/sales/saleTextRules";
import styles from "./ShiftSalesTable.module.css";
import { findShiftSales, isMixed, type PaymentFilter, soldText } from "./shiftSalesRules";

const filters: readonly { readonly value: PaymentFilter; readonly label: string }[] = [
  { value: "ALL", label: "Todos" },
  { value: "CASH", label: "Efectivo" },
  { value: "YAPE", label: "Yape" },
  { value: "CARD", label: "Tarjeta" },
  { value: "MIXED", label: "Mixto" },
];

interface ShiftSalesTableProps {
  shift: CashShift;
  sales: readonly Sale[];
  onOpen: (sale: Sale) => void;
  onReprint: (sale: Sale) => void;
  /** Missing where payments can't be corrected. */
  onChangePayment: ((sale: Sale) => void) | undefined;
}

/** The sales of the shift, to find the one that was charged the wrong way. */
export function ShiftSalesTable(props: ShiftSalesTableProps) {
  const { shift, sales, onOpen, onReprint, onChangePayment } = props;
  const [search, setSearch] = useState("");
  const [filter, setFilter] = useState<PaymentFilter>("ALL");

  const changeButton = (sale: Sale) =>
    onChangePayment &&
    !isCancelled(sale) && (
      <ActionButton
        label="Cambiar"
        variant="secondary"
        size="sm"
        title="Corregir método de pago si te equivocaste al cobrar"
        aria-label={`Cambiar el método de pago de ${saleNumber(sale)}`}
        onClick={() => onChangePayment(sale)}
      />
    );

  const columns: readonly Column<Sale>[] = [
    {
      title: "Comprobante",
      cell: (sale) => (
        <CellLines
          isBold
          title={<span className={styles.whole}>{saleNumber(sale)}</span>}
          detail={
            <StatusBadge variant={sale.documentType === "FACTURA" ? "info" : "neutral"} dot={false}>
              {documentTypeLabels[sale.documentType]}
            </StatusBadge>
          }
        />
      ),
    },
    {
      title: "Hora",
      cell: ({ createdAt }) => <span className={styles.whole}>{formatTime(createdAt, true)}</span>,
    },
    { title: "Cliente", cell: customerName },
    { title: "Productos", isWideOnly: true, cell: productsText },
    { title: "Método de Pago", cell: methodText },
    { title: "Total (S/)", isNumeric: true, cell: (sale) => <SaleTotal sale={sale} /> },
    {
      title: "Acción de Cuadre",
      cell: (sale) => (
        <div className={styles.actions}>
          <IconButton icon={Printer} label="Reimprimir ticket" onClick={() => onReprint(sale)} />
          {changeButton(sale)}
        </div>
      ),
    },
  ];

  return (
    <section className={styles.section}>
      <header className={styles.header}>
        <h2>Ventas Registradas en este Turno</h2>
        <StatusBadge variant="brand" dot={false}>
          {soldText(sales, shift)}
        </StatusBadge>
        {onChangePayment && (
          <p className={styles.hint}>
            Si te equivocaste de método de pago al cobrar, pulsa <strong>"Cambiar"</strong> en la
            fila correspondiente para corregirlo antes del cierre.
          </p>
        )}
      </header>
      <div className={styles.tools}>
        <SearchInput
          value={search}
          onChange={setSearch}
          placeholder="Buscar ticket o cliente..."
          className={styles.search}
        />
        <div className={styles.filters}>
          {filters.map(({ value, label }) => (
            <FilterChip
              key={value}
              label={label}
              isActive={filter === value}
              onClick={() => setFilter(value)}
            />
          ))}
        </div>
      </div>
      <RecordList
        label="Ventas del turno"
        items={findShiftSales(sales, filter, search)}
        listKey={`${filter} ${search}`}
        keyOf={({ id }) => id}
        columns={columns}
        phoneRow={(sale) => ({
          title: saleNumber(sale),
          subtitle: `${methodText(sale)} · ${formatTime(sale.createdAt, true)}`,
          more: [sale.customerBusinessName, productsText(sale)].filter(Boolean).join(" · "),
          trailing: <SaleTotal sale={sale} />,
          actions: changeButton(sale),
        })}
        onOpen={onOpen}
        openLabel={(sale) => `Ver ${saleNumber(sale)}`}
        isFaded={isCancelled}
        empty={
          <EmptyState
            icon={Receipt}
            title="No hay ventas registradas"
            description={
              search ? "No coinciden con la búsqueda." : "No se han emitido ventas en este turno."
            }
          />
        }
      />
    </section>
  );
}

/** A pack is one thing: what is in it isn't named. */
const productsText = ({ items = [] }: Sale): string =>
  items
    .filter(({ comboParentId }) => !comboParentId)
    .map(({ quantity, productName, packagingName }) =>
      [`${quantity}x ${productName}`, packagingName].filter(Boolean).join(" - "),
    )
    .join(" · ");

const methodText = (sale: Sale): string =>
  paymentMethodLabels[isMixed(sale) ? "MIXED" : sale.paymentMethod];

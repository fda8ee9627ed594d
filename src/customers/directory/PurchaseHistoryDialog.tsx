import { ShoppingBag } from "lucide-react";
import { useId } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { ModalShell } from "#app/widgets/ModalShell";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { formatDateTime } from "#core/calendar";
import { divideCents, formatMoney } from "#core/db/money/cents";
import { moneyText } from "#core/db/money/soles";
import type { Customer } from "#core/db/records/customer";
import type { Sale } from "#core/db/records/sale";
import { documentTypeLabels, isCancelled } from "#pos/sales/saleTextRules";
import styles from "./PurchaseHistoryDialog.module.css";
import { purchasedCents } from "./purchaseRules";

interface PurchaseHistoryDialogProps {
  customer: Customer;
  /** All of the customer, the newest first. */
  sales: readonly Sale[];
  onClose: () => void;
}

export function PurchaseHistoryDialog({ customer, sales, onClose }: PurchaseHistoryDialogProps) {
  const total = purchasedCents(sales);
  const count = sales.length;
  return (
    <ModalShell
      id={useId()}
      title={`Historial de Compras: ${customer.name}`}
      icon={ShoppingBag}
      onClose={onClose}
      wide
      footer={<ActionButton label="Cerrar" variant="secondary" onClick={onClose} />}
    >
      <div className={styles.content}>
        <p className={styles.purpose}>Registro de todas las compras y comprobantes del cliente</p>
        <KpiBand>
          <KpiCard label="Total Comprado" value={formatMoney(total)} variant="brand" />
          <KpiCard
            label="Tickets Emitidos"
            value={`${count} ${count === 1 ? "compra" : "compras"}`}
          />
          <KpiCard
            label="Ticket Promedio"
            value={formatMoney(count > 0 ? divideCents(total, count) : 0)}
          />
        </KpiBand>
        <RecordList
          label="Compras"
          items={sales}
          keyOf={({ id }) => id}
          isFaded={isCancelled}
          columns={columns}
          phoneRow={(sale) => ({
            title: productsText(sale),
            subtitle: timeText(sale),
            more: `${documentText(sale)} · ${paymentLabels[sale.paymentMethod]}`,
            trailing: moneyText(sale.totalAmount),
          })}
          empty={
            <EmptyState
              icon={ShoppingBag}
              title="No hay compras registradas"
              description="Este cliente no registra compras aún en el punto de venta."
            />
          }
        />
      </div>
    </ModalShell>
  );
}

const columns: readonly Column<Sale>[] = [
  {
    title: "Compra",
    cell: (sale) => (
      <CellLines
        isBold
        title={`${productsText(sale)} · ${documentText(sale)}`}
        detail={timeText(sale)}
      />
    ),
  },
  { title: "Método de pago", cell: ({ paymentMethod }) => paymentLabels[paymentMethod] },
  { title: "Total", isNumeric: true, cell: ({ totalAmount }) => moneyText(totalAmount) },
];

/** "Compra (3 productos)" */
const productsText = ({ items = [] }: Sale): string =>
  `Compra (${items.length} ${items.length === 1 ? "producto" : "productos"})`;

const documentText = ({ documentType = "BOLETA" }: Sale): string =>
  documentTypeLabels[documentType].toUpperCase();

const timeText = (sale: Sale): string =>
  `${formatDateTime(sale.createdAt)}${isCancelled(sale) ? " · anulada" : ""}`;

const paymentLabels: Readonly<Record<Sale["paymentMethod"], string>> = {
  CASH: "Efectivo",
  YAPE: "Yape / Plin",
  CARD: "Tarjeta",
  TRANSFER: "Transferencia",
  MIXED: "Pago Mixto",
  CREDIT: "Crédito",
};

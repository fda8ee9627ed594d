import { FileCode2, Printer, ReceiptText } from "lucide-react";
import { useId } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { ModalShell } from "#app/widgets/ModalShell";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { formatDateTime } from "#core/calendar";
import type { Sale } from "#core/db/records/sale";
import { documentTypeLabels, saleNumber } from "../saleTextRules";
import { OutsidePartsSection } from "./OutsidePartsSection";
import styles from "./SaleDetailDrawer.module.css";
import { SaleItemsTable } from "./SaleItemsTable";
import { SalePayments, SaleTotals } from "./SalePayments";
import { SaleSummaryCards } from "./SaleSummaryCards";

interface SaleDetailDrawerProps {
  sale: Sale;
  onClose: () => void;
  onReprintSale: (sale: Sale) => void;
  /** Missing where nobody looks at electronic documents. */
  onOpenCpeModal?: ((sale: Sale) => void) | undefined;
}

/** Everything about one sale, to read. */
export function SaleDetailDrawer(props: SaleDetailDrawerProps) {
  const { sale, onClose, onReprintSale, onOpenCpeModal } = props;
  const isCancelled = sale.status === "CANCELLED";
  return (
    <ModalShell
      id={useId()}
      title={`Comprobante ${saleNumber(sale)}`}
      icon={ReceiptText}
      wide
      onClose={onClose}
      footer={
        <>
          <ActionButton label="Cerrar" variant="secondary" onClick={onClose} />
          {onOpenCpeModal && (
            <ActionButton
              label="Ver Comprobante UBL 2.1"
              icon={FileCode2}
              variant="secondary"
              onClick={() => {
                onClose();
                onOpenCpeModal(sale);
              }}
            />
          )}
          <ActionButton
            label="Imprimir Ticket"
            icon={Printer}
            onClick={() => onReprintSale(sale)}
          />
        </>
      }
    >
      <div className={styles.content}>
        <div className={styles.facts}>
          <StatusBadge dot={false}>{documentTypeLabels[sale.documentType]}</StatusBadge>
          <StatusBadge variant={isCancelled ? "danger" : "success"}>
            {isCancelled ? "Anulado" : "Cobrado"}
          </StatusBadge>
          <span>Fecha y hora: {formatDateTime(sale.createdAt)}</span>
        </div>
        <SaleSummaryCards sale={sale} />
        <SaleItemsTable sale={sale} />
        <OutsidePartsSection sale={sale} />
        <div className={styles.columns}>
          <SalePayments sale={sale} />
          <SaleTotals sale={sale} />
        </div>
      </div>
    </ModalShell>
  );
}

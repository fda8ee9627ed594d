import { Printer, X } from "lucide-react";
import { useId } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { IconButton } from "#app/widgets/IconButton";
import { Overlay } from "#app/widgets/Overlay";
import { StatusBadge } from "#app/widgets/StatusBadge";
import type { CashShift } from "#core/db/records/cashShift";
import styles from "./ShiftReportReceiptModal.module.css";
import { ZReportReceipt } from "./ZReportReceipt";

interface ShiftReportReceiptModalProps {
  isOpen: boolean;
  /** A closed one. */
  shift: CashShift;
  onClose: () => void;
}

/** The report of a shift that was just closed, ready to be printed and signed. */
export function ShiftReportReceiptModal(props: ShiftReportReceiptModalProps) {
  const { isOpen, shift, onClose } = props;
  const id = useId();
  if (!isOpen) return null;
  return (
    <Overlay labelledBy={id} onClose={onClose} className={styles.overlay}>
      <div className={styles.panel}>
        <header className={styles.header}>
          <h2 id={id}>Arqueo de caja (Corte Z)</h2>
          <StatusBadge dot={false}>Papel 80mm</StatusBadge>
          <IconButton icon={X} label="Cerrar" onClick={onClose} />
        </header>
        <div className={styles.body}>
          <ZReportReceipt shift={shift} />
        </div>
        <footer className={styles.footer}>
          <ActionButton label="Cerrar" variant="secondary" onClick={onClose} />
          <ActionButton label="Imprimir ticket" icon={Printer} onClick={() => window.print()} />
        </footer>
      </div>
    </Overlay>
  );
}

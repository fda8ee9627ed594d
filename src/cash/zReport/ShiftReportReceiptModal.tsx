import type { CashShift } from "#core/db/records/cashShift";
import { TicketDialog } from "#documents/tickets/TicketDialog";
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
  if (!isOpen) return null;
  return (
    <TicketDialog
      title="Arqueo de caja (Corte Z)"
      badge="Papel 80mm"
      paper="80mm"
      printLabel="Imprimir ticket"
      onPrint={() => window.print()}
      onClose={onClose}
    >
      <ZReportReceipt shift={shift} />
    </TicketDialog>
  );
}

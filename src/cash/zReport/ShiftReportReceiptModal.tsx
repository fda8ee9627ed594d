import { useMemo } from "react";
import { useSession } from "#app/session";
import { PreBillModal } from "#documents/tickets/PreBillModal";
import type { KnownShift } from "../shiftTotalsRules";
import { zReportBlocks } from "./zReportRules";

interface ShiftReportReceiptModalProps {
  isOpen: boolean;
  /** A closed one. */
  shift: KnownShift;
  onClose: () => void;
}

/** The report of a shift that was just closed, ready to be printed and signed. */
export function ShiftReportReceiptModal(props: ShiftReportReceiptModalProps) {
  const { isOpen, shift, onClose } = props;
  const { store } = useSession();
  const blocks = useMemo(() => zReportBlocks(shift, store), [shift, store]);
  return (
    <PreBillModal
      blocks={isOpen ? blocks : null}
      title="Arqueo de caja (Corte Z)"
      badge="Papel 80mm"
      closeLabel="Cerrar"
      printLabel="Imprimir ticket"
      onClose={onClose}
    />
  );
}

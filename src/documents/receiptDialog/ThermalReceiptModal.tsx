import type { ReactNode } from "react";
import { useSession } from "#app/session";
import { Notice } from "#app/widgets/Notice";
import type { Sale } from "#core/db/records/sale";
import { receiptNumber } from "../receipt/receiptFactsRules";
import { TicketDialog } from "../tickets/TicketDialog";
import { Receipt } from "./Receipt";
import { ReceiptShare } from "./ReceiptShare";
import { useCustomerCreditBalance } from "./useCustomerCreditBalance";
import { useDirectReceiptPrint } from "./useDirectReceiptPrint";
import { useStoredSale } from "./useStoredSale";

interface ThermalReceiptModalProps {
  isOpen: boolean;
  sale: Sale | null | undefined;
  onClose: () => void;
  /** The sale was just charged: where this device has its own printer, the ticket comes out by itself. */
  autoPrint?: boolean;
  /** What the cashier must see while the receipt is open, such as the change to hand back. */
  notice?: ReactNode;
}

/** The receipt of a sale as it prints, ready to be handed over on paper, by message or as a file. */
export function ThermalReceiptModal({ isOpen, sale, ...props }: ThermalReceiptModalProps) {
  return isOpen && sale ? <OpenReceipt sale={sale} {...props} /> : null;
}

type OpenReceiptProps = Omit<ThermalReceiptModalProps, "isOpen"> & { sale: Sale };

function OpenReceipt({ onClose, autoPrint = false, notice, ...props }: OpenReceiptProps) {
  const { store } = useSession();
  const sale = useStoredSale(props.sale);
  const paper = store?.paperWidth === "58mm" ? "58mm" : "80mm";
  const creditBalance = useCustomerCreditBalance(sale);
  const direct = useDirectReceiptPrint(sale, autoPrint, creditBalance);
  return (
    <TicketDialog
      title="Vista previa de impresión"
      subtitle={receiptNumber(sale)}
      badge={`Papel ${paper}`}
      paper={paper}
      printLabel={
        direct.enabled ? `Imprimir en ${direct.printerName}` : `Imprimir Ticket (${paper})`
      }
      onPrint={direct.enabled ? direct.reprint : () => window.print()}
      isPrinting={direct.status === "printing"}
      onClose={onClose}
      notice={notice}
      extras={
        <>
          <PrintStatus {...direct} />
          <ReceiptShare key={sale.id} sale={sale} />
        </>
      }
    >
      <Receipt sale={sale} creditBalance={creditBalance} />
    </TicketDialog>
  );
}

function PrintStatus(props: ReturnType<typeof useDirectReceiptPrint>) {
  const { status, printerName, error } = props;
  switch (status) {
    case "idle":
      return null;
    case "printing":
      return <Notice>Imprimiendo en {printerName}...</Notice>;
    case "printed":
      return <Notice variant="success">Ticket enviado a {printerName}</Notice>;
    case "failed":
      return (
        <Notice variant="danger">No se pudo imprimir: {error}. La venta quedó guardada.</Notice>
      );
  }
}

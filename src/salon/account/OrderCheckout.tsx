import { useSession } from "#app/session";
import { Notice } from "#app/widgets/Notice";
import { sumSoles } from "#core/db/money/soles";
import type { Customer } from "#core/db/records/customer";
import { ThermalReceiptModal } from "#documents/receiptDialog/ThermalReceiptModal";
import { todayIgvRate } from "#einvoice/igvScheduleRules";
import { ChangeToHandBack } from "#pos/counter/checkout/ChangeToHandBack";
import { PosCheckoutModal } from "#pos/counter/checkout/PosCheckoutModal";
import { cartTotals } from "#pos/sales/saleTaxRules";
import type { OrderCharge } from "./useOrderCharge";

interface OrderCheckoutProps {
  charge: OrderCharge;
  customers: readonly Customer[];
  /** Why no kitchen knows of what was paid, or null. */
  unsentReason: string | null;
  onReceiptClosed: () => void;
}

/** Takes the payment of an account, then shows its receipt. */
export function OrderCheckout(props: OrderCheckoutProps) {
  const { charge, customers, unsentReason, onReceiptClosed } = props;
  const { store } = useSession();
  const { lines, completedSale } = charge;

  function closeReceipt() {
    charge.handleCloseReceipt();
    onReceiptClosed();
  }

  return (
    <>
      <PosCheckoutModal
        isOpen={charge.isCheckoutOpen}
        total={sumSoles(lines.map(({ subtotal }) => subtotal))}
        taxAmount={cartTotals(lines, todayIgvRate(store?.igvSchedule, Date.now())).taxAmount}
        cashInDrawer={charge.cashInDrawer}
        customers={customers}
        initialCustomer={null}
        onClose={charge.handleCloseCheckout}
        onConfirmPayment={charge.handleConfirmPayment}
      />
      {completedSale && (
        <ThermalReceiptModal
          isOpen
          sale={completedSale}
          autoPrint
          notice={
            <>
              <ChangeToHandBack sale={completedSale} onClose={closeReceipt} />
              {unsentReason && (
                <Notice variant="danger">
                  Cocina no recibió este pedido: avísale tú. {unsentReason}
                </Notice>
              )}
            </>
          }
          onClose={closeReceipt}
        />
      )}
    </>
  );
}

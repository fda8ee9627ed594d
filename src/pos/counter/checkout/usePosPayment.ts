import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { errorMessage } from "#app/widgets/errorMessage";
import { showToast } from "#app/widgets/toasts";
import { expectedCashOf } from "#cash/shiftTotalsRules";
import type { CashShift } from "#core/db/records/cashShift";
import type { Sale } from "#core/db/records/sale";
import type { CartLine } from "#pos/sales/cartRules";
import type { ConfirmedPayment, ProcessSale } from "./chargeService";

interface PosPaymentOptions {
  readonly lines: readonly CartLine[];
  readonly currentShift: CashShift | null;
  readonly onRequestOpenShift: () => void;
  /** Empties the ticket: its sale is stored. */
  readonly onClearCart?: () => void;
  /** Stores the sale in place of the counter. */
  readonly onProcessSale?: ProcessSale;
}

/** From the ticket through the checkout to the stored sale, whose receipt is then to be shown. */
export function usePosPayment(options: PosPaymentOptions) {
  const { lines, currentShift } = options;
  const { user, storeId, isReadOnly } = useSession();
  const [isCheckoutOpen, setIsCheckoutOpen] = useState(false);
  const ticket = lines.map(({ product, quantity }) => `${product.id} ${quantity}`).join();
  const [awaitingTicket, setAwaitingTicket] = useState("");
  const [completedSale, setCompletedSale] = useState<Sale | null>(null);

  // Whoever had to open the shift first goes on with the charge, unless another ticket was begun meanwhile.
  if (awaitingTicket && currentShift) {
    setAwaitingTicket("");
    if (awaitingTicket === ticket) setIsCheckoutOpen(true);
  }

  /** The shift whose drawer takes the money. Without one the cashier is asked to open it. */
  function shiftToCharge(): CashShift | null {
    if (isReadOnly) {
      showToast(
        "Modo Soporte Tecnico: No se permite emitir ventas en cuentas de clientes.",
        "ERROR",
      );
      return null;
    }
    if (!currentShift) options.onRequestOpenShift();
    return currentShift;
  }

  /** Fails with a sentence for the cashier, and only while nothing is stored. The checkout then stays as it is. */
  async function handleConfirmPayment(payment: ConfirmedPayment): Promise<void> {
    const shift = shiftToCharge(); // it can have been closed since the checkout opened
    if (!shift) return;
    const { onProcessSale } = options;
    const charge = { storeId, lines, payment, shift, user, onProcessSale };
    const sale = await serviceRegistry.charges.charge(charge).catch((cause: unknown) => {
      console.error("Error al registrar venta:", cause);
      throw new Error(`Error al registrar venta: ${errorMessage(cause)}`);
    });
    setCompletedSale(sale);
    setIsCheckoutOpen(false);
    options.onClearCart?.();
  }

  return {
    isCheckoutOpen,
    cashInDrawer: currentShift ? expectedCashOf(currentShift) : 0,
    handleOpenCheckout() {
      setIsCheckoutOpen(shiftToCharge() !== null);
      setAwaitingTicket(isReadOnly || currentShift ? "" : ticket);
    },
    handleCloseCheckout: () => setIsCheckoutOpen(false),
    handleConfirmPayment,
    completedSale,
    handleCloseReceipt: () => setCompletedSale(null),
  };
}

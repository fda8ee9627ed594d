/*
 * Turns the unpaid lines of an account into a cart, hands that cart to the general payment hook
 * and closes the account into the sale that comes out of it. The cart lines feed both the payment
 * and the list of line ids that are settled, so the two agree. Confirming first looks for news,
 * then runs the caller's step for the kitchen, and then takes the payment.
 */
import { useMemo } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { lookForNews } from "#app/sync/lookForNews";
import { errorMessage } from "#app/widgets/errorMessage";
import type { CashShift } from "#core/db/records/cashShift";
import type { Product } from "#core/db/records/product";
import type { OpenOrder, OrderLine } from "#core/db/records/salon";
import type { ConfirmedPayment } from "#pos/counter/checkout/chargeService";
import { usePosPayment } from "#pos/counter/checkout/usePosPayment";
import { type OrderCartLine, orderLinesToCart } from "../orders/orderCartRules";

interface OrderChargeOptions {
  order: OpenOrder | null;
  /** All of them are charged in one sale. */
  pending: readonly OrderLine[];
  products: readonly Product[];
  currentShift: CashShift | null;
  onRequestOpenShift: () => void;
  /** What the kitchen must know before the money is taken. */
  onBeforeCharge: () => Promise<void>;
}

/** From an account to the sale that pays it. */
export function useOrderCharge(options: OrderChargeOptions) {
  const { order, pending, products } = options;
  const { storeId } = useSession();
  // Memoized so that the cart keeps its identity until the account's lines or the products change.
  const { lines, cartError } = useMemo(() => toCart(pending, products), [pending, products]);

  const payment = usePosPayment({
    lines,
    currentShift: options.currentShift,
    onRequestOpenShift: options.onRequestOpenShift,
    onProcessSale: async (sale) => {
      // Thrown inside an async function, so it reaches the payment hook as a rejected promise, and
      // closeToSale is not called.
      if (!order) throw new Error("No hay cuenta que cobrar");
      return serviceRegistry.openOrders.closeToSale({
        scope: { tenantId: storeId, storeId },
        orderId: order.id,
        lineIds: lines.map(({ lineId }) => lineId),
        sale,
        now: new Date().toISOString(),
      });
    },
  });

  // The spread comes first, so that the handleConfirmPayment below replaces the one from the
  // payment hook. Spread last, it would skip the two steps before the charge.
  return {
    ...payment,
    lines,
    cartError,
    /** Another device may have charged or changed the account a moment ago. */
    handleConfirmPayment: async (confirmed: ConfirmedPayment) => {
      await lookForNews();
      // Awaited before the payment: if this rejects, no money is taken.
      await options.onBeforeCharge();
      await payment.handleConfirmPayment(confirmed);
    },
  };
}

/**
 * Runs while rendering, so a cart that can't be built becomes a message beside an empty cart
 * instead of an exception that would break the screen.
 */
function toCart(
  pending: readonly OrderLine[],
  products: readonly Product[],
): { lines: OrderCartLine[]; cartError: string | null } {
  try {
    return { lines: orderLinesToCart(pending, products), cartError: null };
  } catch (cause) {
    return { lines: [], cartError: errorMessage(cause, "No se pudo armar el cobro") };
  }
}

export type OrderCharge = ReturnType<typeof useOrderCharge>;

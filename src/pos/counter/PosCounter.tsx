/*
 * Joins the product grid, the ticket and the dialogs of a sale into one screen. A product that is
 * touched or scanned goes into the cart, whose lines feed the ticket panel, the discount dialog
 * and the payment. Checkout opens through `open`, which ends typing and lets the cart refuse for
 * lack of stock first. A completed sale lives in the payment's state and shows its receipt until
 * that is closed. Parents hear through callbacks whether a ticket or a receipt is in progress.
 */
import { Utensils } from "lucide-react";
import { useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import { hasSalonModule } from "#admin/modules/storeModuleRules";
import { useSession } from "#app/session";
import { useMinuteClock } from "#app/widgets/useMinuteClock";
import { limaDate } from "#core/calendar";
import { sumSoles } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import type { Customer } from "#core/db/records/customer";
import type { Product } from "#core/db/records/product";
import type { Sale } from "#core/db/records/sale";
import { ThermalReceiptModal } from "#documents/receiptDialog/ThermalReceiptModal";
import { todayIgvRate } from "#einvoice/igvScheduleRules";
import { useSoldOutMarks } from "#salon/soldOut/useSoldOutMarks";
import { applyCombosAndPromos } from "#stock/comboStockRules";
import { isNegativeStockAllowed } from "#stock/negativeStockRules";
import { unitsInCart } from "../sales/cartRules";
import { cartTotals } from "../sales/saleTaxRules";
import { ChangeToHandBack } from "./checkout/ChangeToHandBack";
import { PosCheckoutModal } from "./checkout/PosCheckoutModal";
import { usePosPayment } from "./checkout/usePosPayment";
import { CustomerPickerDialog } from "./customerPicker/CustomerPickerDialog";
import { DiscountModal } from "./discount/DiscountModal";
import { PosProductGrid } from "./grid/PosProductGrid";
import { useShortcuts } from "./keyboard/useShortcuts";
import styles from "./PosCounter.module.css";
import { PosToast } from "./ticket/PosToast";
import { usePosCart } from "./ticket/usePosCart";
import { PosTicketPanel } from "./ticketPanel/PosTicketPanel";
import { useSaleBeforeStart } from "./ticketPanel/useSaleBeforeStart";
import { MissingCodeFlow } from "./unknownCode/MissingCodeFlow";

export interface PosCounterProps {
  /**
   * As they are stored: combos and promotions are applied to them in here.
   */
  products: readonly Product[];
  customers: readonly Customer[];
  /** The newest first. */
  sales: readonly Sale[];
  currentShift: CashShift | null;
  onRequestOpenShift: () => void;
  /** Whether a ticket is in progress. */
  onCartChange: (hasLines: boolean) => void;
  /** Whether the receipt of the last sale is still shown. */
  onReceiptChange?: (isOpen: boolean) => void;
  /** For a sale that was made before. */
  onShowReceipt: (sale: Sale) => void;
  onBackToApps: () => void;
  /** A product was created here. Resolves once `products` holds it. */
  onProductCreated: () => Promise<void>;
  /** Leads to where products are made; missing for whoever may not. */
  onCreateProducts?: (() => void) | undefined;
}

/** Products on one side, the ticket on the other, and everything that leads from there to a sale. */
export function PosCounter(props: PosCounterProps) {
  const { products, customers } = props;
  const { store, isReadOnly } = useSession();
  // The cart, the grid and the ticket panel all get this one answer, so that they agree on whether
  // a product without stock can be sold.
  const allowNegativeStock = isNegativeStockAllowed(store);
  const now = useMinuteClock();
  // Depends on the clock as well as on the products, because a promotion can begin or end while
  // the screen stays open. The memo keeps the same list between ticks, so that renders in between
  // don't compute it again.
  const sellable = useMemo(
    () => applyCombosAndPromos(products, limaDate(now), now),
    [products, now],
  );
  const soldOutIds = useSoldOutMarks();
  // Scanned codes that no product has, in the order in which they wait to be dealt with.
  const [missingCodes, setMissingCodes] = useState<readonly string[]>([]);
  // The cart looks codes up in `sellable`, the same list that the grid shows, so scanning and
  // touching give the same product. A code that is scanned again moves to the end instead of being
  // listed twice: A, B and again A leaves B, A. Where the session is read-only, unknown codes
  // aren't collected.
  const cart = usePosCart({
    products: sellable,
    allowNegativeStock,
    soldOutIds,
    onCodeNotFound: isReadOnly
      ? undefined
      : (code) => setMissingCodes((codes) => [...codes.filter((other) => other !== code), code]),
    onCartChange: props.onCartChange,
  });
  const { lines } = cart.ticket;
  // Gets the cart's own clearing function, since the ticket belongs to the cart and the payment
  // has no other way to empty it.
  const payment = usePosPayment({
    lines,
    currentShift: props.currentShift,
    onRequestOpenShift: props.onRequestOpenShift,
    onClearCart: cart.handleClearCart,
  });
  const lastSale = useSaleBeforeStart(props.sales, props.currentShift, lines.length > 0);
  const { completedSale } = payment;
  const isReceiptOpen = completedSale !== null;
  // An effect event calls the newest callback without being a dependency. Otherwise a parent that
  // passes a new function on each render would set the effect off each time.
  const tellReceiptChange = useEffectEvent((isOpen: boolean) => props.onReceiptChange?.(isOpen));
  // The cleanup also runs before a change, so opening a receipt tells false and then true. On
  // leaving the screen it tells false, and the parent doesn't keep believing that a receipt is
  // open.
  useEffect(() => {
    tellReceiptChange(isReceiptOpen);
    return () => tellReceiptChange(false);
  }, [isReceiptOpen]);
  // One value for both dialogs, so they can't be open together. Checkout isn't among them: the
  // payment holds whether it is open.
  const [openDialog, setOpenDialog] = useState<"DISCOUNT" | "CUSTOMER" | null>(null);
  const closeDialog = () => setOpenDialog(null);
  /** Whatever opens, the digits that follow it are another quantity. */
  function open(dialog: "DISCOUNT" | "CUSTOMER" | "CHECKOUT") {
    // Must come before the dialog opens, for shortcuts and buttons alike; both go through here for
    // that reason.
    cart.handleTypingEnd();
    if (dialog !== "CHECKOUT") setOpenDialog(dialog);
    else if (!cart.refuseShortage()) payment.handleOpenCheckout();
  }

  const page = useRef<HTMLDivElement>(null);
  // Searches inside this screen alone, and does nothing if the element isn't there.
  const focus = (selector: string) => page.current?.querySelector<HTMLElement>(selector)?.focus();
  // F9 does nothing on an empty ticket, so no checkout opens without lines.
  useShortcuts({
    F2: () => focus("[data-role=pos-search]"),
    F4: () => open("CUSTOMER"),
    F9: () => lines.length > 0 && open("CHECKOUT"),
  });

  // The grid gets `sellable`, but the flow for missing codes gets the plain `products`. The
  // customer picker has the ticket's number as its key: a new ticket mounts it afresh, without
  // what was typed for the one before. The receipt is mounted just while there is a completed
  // sale.
  return (
    <div ref={page} className={styles.counter}>
      <div className={styles.products}>
        {hasSalonModule(store?.businessType, store?.activeModules) && (
          <p className={styles.salonHint}>
            <Utensils size={16} />
            Para pedidos de cocina usa el Salón.
          </p>
        )}
        <PosProductGrid
          products={sellable}
          onSelectProduct={cart.actions.handleSelectProduct}
          onBack={props.onBackToApps}
          onCreateProducts={props.onCreateProducts}
          allowNegativeStock={allowNegativeStock}
          unitsInCart={(id) => unitsInCart(lines, id)}
          soldOutIds={soldOutIds}
        />
        <div className={styles.messages}>
          {cart.toast && <PosToast toast={cart.toast} />}
          <MissingCodeFlow
            missingCodes={missingCodes}
            onChange={setMissingCodes}
            products={products}
            onProduct={(product) => {
              // The cart takes the product straight from the flow, without waiting for `products`
              // to hold it. The promise is returned so that the flow can tell when the list has
              // caught up.
              cart.takeProduct(product);
              return props.onProductCreated();
            }}
          />
        </div>
      </div>
      <PosTicketPanel
        cart={cart}
        lastSale={lastSale}
        onShowReceipt={props.onShowReceipt}
        allowNegativeStock={allowNegativeStock}
        onOpenCustomerModal={() => open("CUSTOMER")}
        onOpenDiscount={() => open("DISCOUNT")}
        onOpenCheckout={() => open("CHECKOUT")}
      />
      <PosCheckoutModal
        isOpen={payment.isCheckoutOpen}
        total={sumSoles(lines.map(({ subtotal }) => subtotal))}
        taxAmount={cartTotals(lines, todayIgvRate(store?.igvSchedule, now)).taxAmount}
        cashInDrawer={payment.cashInDrawer}
        customers={customers}
        initialCustomer={cart.customer}
        onClose={payment.handleCloseCheckout}
        onConfirmPayment={payment.handleConfirmPayment}
      />
      <DiscountModal
        isOpen={openDialog === "DISCOUNT"}
        items={lines}
        onClose={closeDialog}
        onApply={cart.actions.handleApplyDiscounts}
      />
      <CustomerPickerDialog
        key={cart.ticketNumber}
        isOpen={openDialog === "CUSTOMER"}
        onClose={closeDialog}
        customers={customers}
        selectedCustomerId={cart.customer?.id ?? null}
        onSelectCustomer={cart.setCustomer}
      />
      {completedSale && (
        <ThermalReceiptModal
          isOpen
          sale={completedSale}
          autoPrint
          notice={<ChangeToHandBack sale={completedSale} onClose={payment.handleCloseReceipt} />}
          onClose={payment.handleCloseReceipt}
        />
      )}
    </div>
  );
}

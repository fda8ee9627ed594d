import { type FormEventHandler, useRef, useState } from "react";
import { useTillKeyboard } from "#app/scanner/useTillKeyboard";
import { useSession } from "#app/session";
import { Notice } from "#app/widgets/Notice";
import { Overlay } from "#app/widgets/Overlay";
import { type Action, useAction } from "#app/widgets/useAction";
import { useTypedMark, useUnsavedDialog } from "#app/widgets/useUnsavedDialog";
import type { Soles } from "#core/db/money/cents";
import { exchangeRateOf } from "#core/db/money/exchangeRate";
import { moneyText } from "#core/db/money/soles";
import type { Customer } from "#core/db/records/customer";
import type { Tenant } from "#core/db/records/tenant";
import { SaleDialogLayout } from "../saleDialog/SaleDialogLayout";
import { CheckoutCustomerSection } from "./CheckoutCustomerSection";
import { CheckoutFooter } from "./CheckoutFooter";
import { ClockNotice } from "./ClockNotice";
import { CurrencySwitch } from "./CurrencySwitch";
import type { ConfirmedPayment } from "./chargeService";
import { missingChangeText } from "./checkoutRules";
import { documentMaxLength } from "./customerFieldRules";
import { PaymentMethodButtons } from "./PaymentMethodButtons";
import { PaymentNumpad } from "./PaymentNumpad";
import { PaymentSummary } from "./PaymentSummary";
import { activePayment } from "./paymentEntryRules";
import { type CheckoutOptions, useCheckoutState } from "./useCheckoutState";

interface PosCheckoutModalProps extends CheckoutOptions {
  isOpen: boolean;
  /** The IGV in the total. */
  taxAmount: Soles;
  /** The soles from which change is given. */
  cashInDrawer: Soles;
  onClose: () => void;
  customers: readonly Customer[];
  /** Charges the ticket. Where it fails, the sentence is shown here and nothing that was typed is lost. */
  onConfirmPayment: (payment: ConfirmedPayment) => Promise<void>;
}

/** Takes the payment of a sale, whatever is sold. */
export function PosCheckoutModal({ isOpen, ...props }: PosCheckoutModalProps) {
  return isOpen && <OpenCheckout {...props} />;
}

function OpenCheckout(props: Omit<PosCheckoutModalProps, "isOpen">) {
  const { store } = useSession();
  const confirm = useAction(props.onConfirmPayment);
  const { isTyped, noteInput } = useTypedMark();
  const { guard, question } = useUnsavedDialog(isTyped, props.onClose);
  const unlessRunning = (close: () => void) => () => {
    if (!confirm.isRunning) close();
  };

  return (
    <Overlay label="Cobro" onClose={unlessRunning(guard.onLeave)}>
      <Checkout
        key={resetKey(props, store)}
        {...props}
        confirm={confirm}
        onCustomerInput={noteInput}
        onClose={unlessRunning(props.onClose)}
      />
      {question}
    </Overlay>
  );
}

/**
 * What was typed is worth nothing once one of these changes. Records that are merely read again leave it alone, and so
 * does another total: the guests have handed over their money already when somebody changes a dish.
 */
const resetKey = ({ initialCustomer }: CheckoutOptions, store: Tenant | null): string =>
  JSON.stringify([
    initialCustomer?.id,
    store?.id,
    store?.enableDualCurrency,
    exchangeRateOf(store),
    store?.sunatBillingMode,
    store?.isSandbox,
  ]);

interface CheckoutProps extends CheckoutOptions {
  taxAmount: Soles;
  cashInDrawer: Soles;
  customers: readonly Customer[];
  confirm: Action<[ConfirmedPayment]>;
  onCustomerInput: FormEventHandler<HTMLElement>;
  onClose: () => void;
}

function Checkout(props: CheckoutProps) {
  const { total, customers, confirm, onClose } = props;
  const checkout = useCheckoutState(props);
  const frame = useRef<HTMLDivElement>(null);
  const [firstTotal] = useState(total);
  // Nothing is owed any more as soon as the sale is stored: that is no change to tell.
  const hasChanged = total !== firstTotal && !confirm.isRunning;

  function handleConfirm() {
    if (confirm.isRunning) return;
    const payment = checkout.confirmedPayment();
    if (payment) void confirm.run(payment);
  }

  useTillKeyboard({
    within: frame,
    onKey(key) {
      if (key !== "Enter") checkout.handleNumpadPress(key === "Backspace" ? "BACK" : key);
      else if (checkout.isDocumentActive) endCustomer();
      else handleConfirm();
    },
    remember: checkout.rememberEntry,
    ...(checkout.isDocumentActive && {
      maxDigits: documentMaxLength(checkout.documentNumberType),
    }),
  });

  /** Back to the amount: digits and Enter mean the payment again, not the button that was just pressed. */
  const focusAmount = () => frame.current?.closest("dialog")?.focus();

  function endCustomer() {
    checkout.openCustomer(false);
    focusAmount();
  }

  // Once the sale is stored, the drawer has given its change already.
  const missingChange =
    checkout.currency === "USD" && !confirm.isRunning
      ? missingChangeText(checkout.entry.lines, checkout, props.cashInDrawer)
      : null;
  const message = checkout.validationError ?? confirm.error;
  return (
    <SaleDialogLayout
      ref={frame}
      area="Punto de Venta"
      title="Cobro"
      grows="controls"
      onClose={onClose}
      tools={
        checkout.isDualCurrency && (
          <CurrencySwitch
            currency={checkout.currency}
            exchangeRate={checkout.exchangeRate}
            onCurrencyChange={checkout.handleCurrencyChange}
          />
        )
      }
      controls={
        <>
          <PaymentMethodButtons
            activeMethod={activePayment(checkout.entry)?.method}
            currency={checkout.currency}
            onSelectMethod={(method) => {
              checkout.handleSelectMethod(method);
              focusAmount();
            }}
          />
          <CheckoutCustomerSection
            checkout={checkout}
            customers={customers}
            onInput={props.onCustomerInput}
            onDone={endCustomer}
          />
          <PaymentNumpad
            onNumpadPress={checkout.handleNumpadPress}
            onQuickAdd={checkout.handleQuickAdd}
          />
          <CheckoutFooter
            onClose={onClose}
            onConfirm={handleConfirm}
            isPaymentComplete={checkout.isPaymentComplete}
            isProcessing={confirm.isRunning}
          />
        </>
      }
      result={
        <>
          <ClockNotice />
          {hasChanged && (
            <Notice variant="warning">La cuenta cambió: ahora {moneyText(total)}</Notice>
          )}
          {missingChange && <Notice variant="warning">{missingChange}</Notice>}
          {message && <Notice variant="danger">{message}</Notice>}
          <PaymentSummary
            checkout={checkout}
            total={total}
            taxAmount={props.taxAmount}
            onSelectPayment={(id) => {
              checkout.handleSelectPayment(id);
              focusAmount();
            }}
          />
        </>
      }
    />
  );
}

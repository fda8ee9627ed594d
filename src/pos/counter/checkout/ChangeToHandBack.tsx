import { useRef, useState } from "react";
import { useTillKeyboard } from "#app/scanner/useTillKeyboard";
import { moneyText } from "#core/db/money/soles";
import type { Sale } from "#core/db/records/sale";
import { saleChange } from "#pos/sales/paymentSplitRules";
import { BalanceBox } from "./BalanceBox";
import { currencySymbols, equivalentAmount, otherCurrencyText } from "./checkoutRules";
import { paidAmount } from "./paymentEntryRules";

interface ChangeToHandBackProps {
  sale: Sale;
  /** Closes the receipt around it. */
  onClose: () => void;
}

/** An Enter that comes sooner was meant for the payment. */
const readingTimeMs = 1000;

/** What the cashier counts out of the drawer while the receipt is open. */
export function ChangeToHandBack({ sale, onClose }: ChangeToHandBackProps) {
  const [shownAt] = useState(() => performance.now());
  const box = useRef<HTMLParagraphElement>(null);

  useTillKeyboard({
    within: box,
    onKey(key) {
      if (key === "Enter" && performance.now() - shownAt > readingTimeMs) onClose();
    },
  });

  const { currency = "PEN", exchangeRate } = sale;
  const money = (amount: number) => moneyText(amount, currencySymbols[currency]);
  const change = saleChange(sale);
  const isInDollars = currency === "USD" && change > 0;
  const { payments = [] } = sale;
  const cash = paidAmount(payments.filter(({ method }) => method === "CASH"));
  return (
    <BalanceBox
      ref={box}
      label="Vuelto (Cambio):"
      amount={money(change)}
      equivalent={
        isInDollars &&
        `≈ ${otherCurrencyText(equivalentAmount(change, "USD", exchangeRate), "USD")}`
      }
      detail={
        cash > 0 ? `Efectivo recibido: ${money(cash)}` : `Recibido: ${money(paidAmount(payments))}`
      }
    />
  );
}

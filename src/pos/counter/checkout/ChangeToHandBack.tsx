import { useRef, useState } from "react";
import { moneyText } from "#core/db/money/soles";
import type { Sale } from "#core/db/records/sale";
import { saleChange } from "#pos/sales/paymentSplitRules";
import { useTillKeyboard } from "../keyboard/useTillKeyboard";
import { BalanceBox } from "./BalanceBox";
import { currencySymbols } from "./checkoutRules";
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

  const money = (amount: number) => moneyText(amount, currencySymbols[sale.currency ?? "PEN"]);
  const { payments = [] } = sale;
  const cash = paidAmount(payments.filter(({ method }) => method === "CASH"));
  return (
    <BalanceBox
      ref={box}
      label="Vuelto (Cambio):"
      amount={money(saleChange(sale))}
      detail={
        cash > 0 ? `Efectivo recibido: ${money(cash)}` : `Recibido: ${money(paidAmount(payments))}`
      }
    />
  );
}

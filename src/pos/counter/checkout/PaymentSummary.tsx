import { X } from "lucide-react";
import { useSession } from "#app/session";
import { classNames } from "#app/widgets/classNames";
import { IconButton } from "#app/widgets/IconButton";
import { trimDecimalZeros } from "#core/db/money/exactDecimal";
import { exchangeRateText } from "#core/db/money/exchangeRate";
import { moneyText, subtractSoles } from "#core/db/money/soles";
import type { Currency } from "#core/db/records/sale";
import { todayIgvRate } from "#einvoice/igvScheduleRules";
import { coinsForDollars } from "#pos/sales/paymentSplitRules";
import { splitTaxInclusive } from "#pos/sales/saleTaxRules";
import { BalanceBox } from "./BalanceBox";
import {
  currencySymbols,
  equivalentAmount,
  isChangeFromCash,
  onlyCashGivesChange,
  otherCurrencyText,
} from "./checkoutRules";
import styles from "./PaymentSummary.module.css";
import { activePayment, type CheckoutMethod } from "./paymentEntryRules";
import type { CheckoutState } from "./useCheckoutState";

interface PaymentSummaryProps {
  checkout: CheckoutState;
  /** In soles. */
  total: number;
  /** What of it is IGV, as the receipt says: of each line on its own. */
  taxAmount: number;
  onSelectPayment: (id: string) => void;
}

const lineLabels: Readonly<Record<CheckoutMethod, Readonly<Record<Currency, string>>>> = {
  CASH: { PEN: "Efectivo", USD: "Efectivo USD" },
  YAPE: { PEN: "Yape / Plin", USD: "Zelle / Transferencia" },
  CARD: { PEN: "Tarjeta POS", USD: "Tarjeta USD" },
};

/** What is owed, what was handed over, and what goes back. */
export function PaymentSummary({
  checkout,
  total,
  taxAmount,
  onSelectPayment,
}: PaymentSummaryProps) {
  const { store } = useSession();
  const { currency, exchangeRate, effectiveTotal, entry, isDualCurrency } = checkout;
  const money = (amount: number) => moneyText(amount, currencySymbols[currency]);
  const igvRate = todayIgvRate(store?.igvSchedule, Date.now());
  const { base, igv } =
    currency === "PEN"
      ? { base: subtractSoles(total, taxAmount), igv: taxAmount }
      : splitTaxInclusive(effectiveTotal, igvRate);
  const otherTotal = currency === "USD" ? total : equivalentAmount(total, "PEN", exchangeRate);

  return (
    <>
      <div>
        <p className={styles.caption}>Total a cobrar</p>
        <p className={styles.total}>{money(effectiveTotal)}</p>
        {isDualCurrency && (
          <p className={styles.caption}>
            Equivalente: {otherCurrencyText(otherTotal, currency)} (TC: S/{" "}
            {exchangeRateText(exchangeRate)})
          </p>
        )}
      </div>
      <ul aria-label="Pagos" className={styles.lines}>
        {entry.lines.map(({ id, method, amount }) => {
          const isActive = !checkout.isDocumentActive && id === activePayment(entry)?.id;
          return (
            <li key={id} className={classNames(styles.line, isActive && styles.active)}>
              <button
                type="button"
                aria-pressed={isActive}
                className={styles.choose}
                onClick={() => onSelectPayment(id)}
              >
                {lineLabels[method][currency]}
                <strong>{money(amount)}</strong>
              </button>
              <IconButton
                icon={X}
                label="Eliminar línea"
                onClick={() => checkout.handleRemovePayment(id)}
              />
            </li>
          );
        })}
      </ul>
      <PaymentBalance checkout={checkout} />
      <p className={styles.taxes}>
        <span>Op. Gravada: {money(base)}</span>
        <span>
          IGV ({trimDecimalZeros(igvRate)}%): {money(igv)}
        </span>
      </p>
    </>
  );
}

function PaymentBalance({ checkout }: { checkout: CheckoutState }) {
  const { currency, exchangeRate, effectiveTotal, paid, change } = checkout;
  const symbol = currencySymbols[currency];
  if (!checkout.isPaymentComplete) {
    const missing = subtractSoles(effectiveTotal, paid);
    return <BalanceBox isMissing label="Falta cubrir:" amount={moneyText(missing, symbol)} />;
  }
  if (!isChangeFromCash(checkout.entry.lines, effectiveTotal)) {
    return <BalanceBox isMissing label={onlyCashGivesChange} amount={moneyText(change, symbol)} />;
  }
  const inDollars = currency === "USD" ? change : equivalentAmount(change, "PEN", exchangeRate);
  const hasDollars = checkout.isDualCurrency && change > 0;
  return (
    <BalanceBox
      label="Vuelto (Cambio):"
      amount={moneyText(currency === "USD" ? coinsForDollars(change, exchangeRate) : change)}
      detail={hasDollars && `≈ ${otherCurrencyText(inDollars, "PEN")}`}
    />
  );
}

import { MobileSegmented } from "#app/widgets/MobileSegmented";
import { exchangeRateText } from "#core/db/money/exchangeRate";
import type { Currency } from "#core/db/records/sale";
import styles from "./CurrencySwitch.module.css";

interface CurrencySwitchProps {
  currency: Currency;
  exchangeRate: number;
  onCurrencyChange: (currency: Currency) => void;
}

const currencies = [
  { value: "PEN", label: "Soles (S/)" },
  { value: "USD", label: "Dólares ($ USD)" },
] as const;

/** For stores that also take dollars. */
export function CurrencySwitch({ currency, exchangeRate, onCurrencyChange }: CurrencySwitchProps) {
  return (
    <div className={styles.tools}>
      <MobileSegmented
        label="Moneda"
        options={currencies}
        value={currency}
        onChange={onCurrencyChange}
      />
      <span className={styles.rate}>TC: S/ {exchangeRateText(exchangeRate)}</span>
    </div>
  );
}

import { Banknote, CreditCard, Smartphone } from "lucide-react";
import { classNames } from "#app/widgets/classNames";
import type { IconComponent } from "#app/widgets/icon";
import type { Currency } from "#core/db/records/sale";
import styles from "./PaymentMethodButtons.module.css";
import type { CheckoutMethod } from "./paymentEntryRules";

interface PaymentMethodButtonsProps {
  activeMethod: CheckoutMethod | undefined;
  currency: Currency;
  onSelectMethod: (method: CheckoutMethod) => void;
}

interface MethodButton extends Readonly<Record<Currency, string>> {
  readonly method: CheckoutMethod;
  readonly icon: IconComponent;
}

const methods: readonly MethodButton[] = [
  { method: "CASH", icon: Banknote, PEN: "Efectivo (Soles)", USD: "Efectivo (Dólares USD)" },
  { method: "YAPE", icon: Smartphone, PEN: "Yape / Plin", USD: "Transferencia / Zelle" },
  { method: "CARD", icon: CreditCard, PEN: "Tarjeta (POS)", USD: "Tarjeta (POS USD)" },
];

export function PaymentMethodButtons(props: PaymentMethodButtonsProps) {
  const { activeMethod, currency, onSelectMethod } = props;
  return (
    <fieldset aria-label="Forma de pago" className={styles.methods}>
      {methods.map(({ method, icon: Icon, [currency]: label }) => (
        <button
          key={method}
          type="button"
          aria-pressed={method === activeMethod}
          className={classNames(styles.method, method === activeMethod && styles.active)}
          onClick={() => onSelectMethod(method)}
        >
          <Icon size={20} />
          {label}
        </button>
      ))}
    </fieldset>
  );
}

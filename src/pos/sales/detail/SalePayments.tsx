import { Banknote, CreditCard, Smartphone } from "lucide-react";
import type { ReactNode } from "react";
import type { IconComponent } from "#app/widgets/icon";
import { trimDecimalZeros } from "#core/db/money/exactDecimal";
import { saleIgvRate } from "#core/db/money/igv";
import { moneyText } from "#core/db/money/soles";
import type { Sale } from "#core/db/records/sale";
import { changeText } from "#documents/receipt/receiptFactsRules";
import { sumLineDiscounts } from "../discountRules";
import { saleTaxBreakdown } from "../saleTaxRules";
import { paymentMethodLabels } from "../saleTextRules";
import styles from "./SalePayments.module.css";

const icons: Partial<Record<Sale["paymentMethod"], IconComponent>> = {
  CASH: Banknote,
  YAPE: Smartphone,
  CARD: CreditCard,
};

/** What was handed over, in the currency of the payment, and what went back. */
export function SalePayments({ sale }: { sale: Sale }) {
  const { paymentMethod, payments = [], totalAmount } = sale;
  const symbol = sale.currency === "USD" ? "$" : "S/";
  const change = changeText(sale);
  return (
    <section>
      <h3 className={styles.caption}>Medios de Pago Aplicados</h3>
      <dl>
        {payments.map(({ id, method, amount, referenceCode }) => (
          <Line key={id} icon={icons[method]} amount={moneyText(amount, symbol)}>
            {paymentMethodLabels[method]}
            {referenceCode && ` (${referenceCode})`}
          </Line>
        ))}
        {payments.length === 0 && (
          <Line icon={icons[paymentMethod]} amount={moneyText(totalAmount)}>
            {paymentMethodLabels[paymentMethod]}
          </Line>
        )}
        {change && <Line amount={change}>Vuelto entregado:</Line>}
      </dl>
    </section>
  );
}

export function SaleTotals({ sale }: { sale: Sale }) {
  const discounts = sumLineDiscounts(sale.items ?? []);
  const { base, igv } = saleTaxBreakdown(sale);
  return (
    <dl>
      {discounts > 0 && <Line amount={`- ${moneyText(discounts)}`}>Descuentos aplicados:</Line>}
      <Line amount={moneyText(base)}>Op. Gravada:</Line>
      <Line amount={moneyText(igv)}>I.G.V. ({trimDecimalZeros(saleIgvRate(sale))}%):</Line>
      <Line isTotal amount={moneyText(sale.totalAmount)}>
        Total Cancelado:
      </Line>
    </dl>
  );
}

interface LineProps {
  icon?: IconComponent | undefined;
  amount: string;
  isTotal?: boolean;
  children: ReactNode;
}

const Line = ({ icon: Icon, amount, isTotal, children }: LineProps) => (
  <div className={isTotal ? styles.total : styles.line}>
    <dt>
      {Icon && <Icon size={16} />}
      {children}
    </dt>
    <dd>{amount}</dd>
  </div>
);

import type { Soles } from "#core/db/money/cents";
import { moneyText, subtractSoles } from "#core/db/money/soles";
import type { Currency } from "#core/db/records/sale";
import { Difference } from "../Difference";
import { SummaryLine } from "../SummaryLine";
import type { DrawerFigures } from "../shiftFigureRules";
import type { DigitalAmounts } from "../shiftTotalsRules";
import type { Declaration } from "../useDigitalDeclarations";
import styles from "./ClosingSummary.module.css";
import { currencyTexts } from "./currencyTexts";

interface CashSummaryProps {
  currency: Currency;
  drawer: DrawerFigures;
  counted: Soles;
}

/** What the drawer must hold, what was counted, and what that means. */
export function CashSummary({ currency, drawer, counted }: CashSummaryProps) {
  const { symbol, name } = currencyTexts[currency];
  const { fund, cashSales, deposits, withdrawals, expected } = drawer;
  return (
    <section className={styles.summary}>
      <h3>Efectivo esperado en {name.toLowerCase()}</h3>
      <dl>
        <SummaryLine label="Fondo inicial" amount={fund} symbol={symbol} />
        <SummaryLine label="Ventas en efectivo" amount={cashSales} kind="plus" symbol={symbol} />
        {deposits > 0 && (
          <SummaryLine label="Entradas" amount={deposits} kind="plus" symbol={symbol} />
        )}
        {withdrawals > 0 && (
          <SummaryLine label="Retiros" amount={withdrawals} kind="minus" symbol={symbol} />
        )}
        <SummaryLine label="Debe haber" amount={expected} kind="total" symbol={symbol} />
        <SummaryLine label="Contaste" amount={counted} symbol={symbol} />
      </dl>
      <p className={styles.result}>
        <span>Resultado</span>
        <span role="status">
          <Difference amount={subtractSoles(counted, expected)} symbol={symbol} />
        </span>
      </p>
    </section>
  );
}

interface DigitalSummaryProps {
  expected: DigitalAmounts;
  declarations: Readonly<Record<keyof DigitalAmounts, Declaration>>;
  /** On the shift's own screen. */
  wasDeclaredBefore: boolean;
}

const labels: Record<keyof DigitalAmounts, string> = { yape: "Yape / Plin", card: "Tarjetas" };

export function DigitalSummary(props: DigitalSummaryProps) {
  const { expected, declarations, wasDeclaredBefore } = props;
  const kinds = (["yape", "card"] as const).filter(
    (kind) => expected[kind] !== 0 || declarations[kind].amount !== 0,
  );
  if (kinds.length === 0) return null;
  return (
    <section className={styles.summary}>
      <h3>
        {wasDeclaredBefore ? "Medios digitales (cuadrados en el arqueo)" : "Medios digitales"}
      </h3>
      {kinds.map((kind) => (
        <p key={kind} className={styles.result}>
          <span>
            {labels[kind]}: {moneyText(declarations[kind].amount)}
          </span>
          <Difference amount={declarations[kind].difference} />
        </p>
      ))}
    </section>
  );
}

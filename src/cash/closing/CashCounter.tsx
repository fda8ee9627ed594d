import { ActionButton } from "#app/widgets/ActionButton";
import { moneyText } from "#core/db/money/soles";
import type { Currency } from "#core/db/records/sale";
import { currencyTexts } from "../currencyTexts";
import { DenominationTable } from "../DenominationTable";
import type { Denomination } from "../denominationData";
import type { DenominationCounter } from "../useDenominationCounts";
import styles from "./CashCounter.module.css";

interface CashCounterProps {
  currency: Currency;
  denominations: readonly Denomination[];
  counter: DenominationCounter;
}

/** The coins and bills of one currency, counted one kind after the other. */
export function CashCounter(props: CashCounterProps) {
  const { currency, denominations, counter } = props;
  const { title, symbol } = currencyTexts[currency];
  const table = { counts: counter.counts, onChange: counter.change, hasHeadings: true };
  return (
    <section className={styles.counter}>
      <header className={styles.heading}>
        <h3>{title}</h3>
        <ActionButton label="Poner en cero" variant="secondary" size="sm" onClick={counter.reset} />
        <p className={styles.hint}>Escribe cuántas monedas y billetes hay de cada valor.</p>
      </header>
      <div className={styles.tables}>
        <DenominationTable
          {...table}
          title="Monedas"
          denominations={denominations.filter(({ type }) => type === "COIN")}
        />
        <DenominationTable
          {...table}
          title="Billetes"
          denominations={denominations.filter(({ type }) => type === "BILL")}
        />
      </div>
      <p className={styles.total}>
        <span>Total contado</span>
        <strong>{moneyText(counter.total, symbol)}</strong>
      </p>
    </section>
  );
}

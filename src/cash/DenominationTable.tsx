import type { Soles } from "#core/db/money/cents";
import { formatSoles, moneyText } from "#core/db/money/soles";
import styles from "./DenominationTable.module.css";
import { type Counts, type Denomination, denominationAmount } from "./denominationData";
import { goToNextAmount } from "./goToNextAmount";

interface DenominationTableProps {
  title: string;
  /** Beside the title: what these coins or bills make together. */
  total?: Soles | undefined;
  denominations: readonly Denomination[];
  counts: Counts;
  onChange: (key: string, text: string) => void;
  /** Names the columns once, instead of their values in every row. */
  hasHeadings?: boolean | undefined;
}

/** The coins or the bills of a count, one row for each value. */
export function DenominationTable(props: DenominationTableProps) {
  const { title, total, denominations, counts, onChange, hasHeadings = false } = props;
  return (
    <table className={styles.table}>
      <caption className={styles.caption}>
        <div>
          <strong>{title}</strong>
          {total !== undefined && <strong>{moneyText(total)}</strong>}
        </div>
      </caption>
      <thead className={hasHeadings ? styles.headings : "visually-hidden"}>
        <tr>
          <th scope="col">
            <span className="visually-hidden">Valor</span>
          </th>
          <th scope="col">Cantidad</th>
          <th scope="col">Subtotal</th>
        </tr>
      </thead>
      <tbody>
        {denominations.map((denomination) => {
          const { key, label } = denomination;
          const count = counts[key] ?? 0;
          const amount = denominationAmount(denomination, count);
          return (
            <tr key={key}>
              <th scope="row" className={styles.label}>
                {label}
              </th>
              <td className={styles.number}>
                {!hasHeadings && <span className={styles.countLabel}>Cant:</span>}
                <input
                  inputMode="numeric"
                  enterKeyHint="next"
                  data-count
                  autoComplete="off"
                  placeholder="0"
                  aria-label={`${title}: cantidad de ${label}`}
                  className={styles.count}
                  value={count === 0 ? "" : count}
                  onFocus={(event) => event.target.select()}
                  onChange={(event) => onChange(key, event.target.value)}
                  onKeyDown={goToNextAmount}
                />
              </td>
              <td className={styles.number}>
                {hasHeadings ? formatSoles(amount) : moneyText(amount)}
              </td>
            </tr>
          );
        })}
      </tbody>
    </table>
  );
}

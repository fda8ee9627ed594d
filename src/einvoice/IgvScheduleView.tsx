import { displayDate, type Instant } from "#core/calendar";
import { trimDecimalZeros } from "#core/db/money/exactDecimal";
import { defaultIgvRate } from "#core/db/money/igv";
import type { IgvPeriod } from "#core/db/records/tenant";
import styles from "./IgvScheduleView.module.css";
import { sortIgvPeriods, todayIgvRate } from "./igvScheduleRules";

interface IgvScheduleViewProps {
  schedule: readonly IgvPeriod[] | null | undefined;
  now?: Instant | undefined;
}

/** The IGV that a business pays today, and the periods in which it pays another one. */
export function IgvScheduleView({ schedule, now = Date.now() }: IgvScheduleViewProps) {
  const periods = sortIgvPeriods(schedule ?? []);
  return (
    <div className={styles.schedule}>
      <p>
        Tasa de hoy: <strong>{trimDecimalZeros(todayIgvRate(periods, now))} %</strong>
      </p>
      {periods.length === 0 ? (
        <p className={styles.hint}>Sin tasa especial: se cobra {defaultIgvRate} % siempre.</p>
      ) : (
        <>
          <ul className={styles.periods}>
            {periods.map(({ validFrom, validUntil, rate, note }) => (
              <li key={`${validFrom} ${validUntil}`}>
                <strong>{trimDecimalZeros(rate)} %</strong> desde {displayDate(validFrom)}
                {validUntil ? ` hasta ${displayDate(validUntil)}` : ", sin fecha de fin"}
                {note && <span className={styles.hint}> {note}</span>}
              </li>
            ))}
          </ul>
          <p className={styles.hint}>Fuera de estos periodos se cobra {defaultIgvRate} %.</p>
        </>
      )}
    </div>
  );
}

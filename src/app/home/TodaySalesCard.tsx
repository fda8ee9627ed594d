import { classNames } from "#app/widgets/classNames";
import { formatMoney } from "#core/db/money/cents";
import { changeText, type SalesToday } from "./salesTodayRules";
import styles from "./TodaySalesCard.module.css";

interface TodaySalesCardProps {
  /** Null while the sales are being read. */
  today: SalesToday | null;
  onOpenSales?: (() => void) | undefined;
}

export function TodaySalesCard({ today, onOpenSales }: TodaySalesCardProps) {
  const percent = today?.changePercent ?? null;
  const change = changeText(percent);
  return (
    <section className={styles.card}>
      <h2 className={styles.title}>Ventas de hoy</h2>
      <p className={styles.amount}>{today ? formatMoney(today.todayCents) : "…"}</p>
      <p className={styles.detail}>
        {today &&
          (today.ticketsToday === 1 ? "1 comprobante" : `${today.ticketsToday} comprobantes`)}
        {change && (
          <>
            {" · "}
            <span className={classNames(styles.change, toneOf(percent ?? 0))}>
              {change} a esta hora
            </span>
          </>
        )}
      </p>
      {onOpenSales && (
        <button type="button" className={styles.button} onClick={onOpenSales}>
          Ver ventas
        </button>
      )}
    </section>
  );
}

function toneOf(percent: number): string | undefined {
  if (percent === 0) return undefined;
  return percent > 0 ? styles.more : styles.less;
}

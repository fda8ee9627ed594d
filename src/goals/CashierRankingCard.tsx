import { SectionCard } from "#app/widgets/SectionCard";
import { ShareBar } from "#app/widgets/ShareBar";
import { groupedMoney } from "#core/db/money/groupedNumbers";
import styles from "./CashierRankingCard.module.css";
import { percentText } from "./goalTextRules";
import type { CashierRanking } from "./monthSalesRules";

/** Who sold the most this month. */
export const CashierRankingCard = ({ rankings }: { rankings: readonly CashierRanking[] }) => (
  <SectionCard title="Ranking de Personal">
    {rankings.length === 0 ? (
      <p className={styles.empty}>No hay datos de rendimiento disponibles</p>
    ) : (
      <ol className={styles.ranking}>
        {rankings.map((ranking, index) => (
          <li key={ranking.cashierId} className={styles.cashier}>
            <span className={styles.position}>{index + 1}</span>
            <strong className={styles.name}>{ranking.cashierName}</strong>
            <strong>{groupedMoney(ranking.salesAmount)}</strong>
            <span>
              <ShareBar percent={Math.min(100, ranking.contributionPercentage)} />
            </span>
            <span className={styles.share}>{percentText(ranking.contributionPercentage)}</span>
          </li>
        ))}
      </ol>
    )}
  </SectionCard>
);

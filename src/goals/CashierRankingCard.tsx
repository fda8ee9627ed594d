/*
 * Lists cashiers with their position, name, amount sold and share of the sales, or a line of text
 * when there are none. It keeps no state and works out no ranking: the figures arrive ready and
 * are only formatted here. The bar stops at 100 percent, while the text beside it shows the
 * percentage as it came.
 */
import { SectionCard } from "#app/widgets/SectionCard";
import { ShareBar } from "#app/widgets/ShareBar";
import { groupedMoney } from "#core/db/money/groupedNumbers";
import styles from "./CashierRankingCard.module.css";
import { type GoalMonth, monthTitle } from "./goalMonthRules";
import { percentText } from "./goalTextRules";
import type { CashierRanking } from "./monthSalesRules";

interface CashierRankingCardProps {
  month: GoalMonth;
  /**
   * Has to arrive sorted, best first: the position shown is just the index plus one.
   */
  rankings: readonly CashierRanking[];
}

/** Who sold the most in the month, whichever of its days is looked at beside it. */
export const CashierRankingCard = ({ month, rankings }: CashierRankingCardProps) => (
  <SectionCard title="Ranking de Personal" subtitle={monthTitle(month)}>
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

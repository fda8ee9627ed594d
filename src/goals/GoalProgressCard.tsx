/*
 * Compares what a month sold with its goal, in amounts, as a bar and as the daily average still
 * needed. The arithmetic is left to goalProgress; this code feeds it and decides which notices fit
 * the result. Those are the needed pace, the missing goal and the reached goal, each with its own
 * condition.
 */
import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import { ProgressBar } from "#app/widgets/ProgressBar";
import { SectionCard } from "#app/widgets/SectionCard";
import { groupedMoney } from "#core/db/money/groupedNumbers";
import styles from "./GoalProgressCard.module.css";
import { goalProgress } from "./goalProgressRules";
import { noGoalText, percentText, remainingTodayText } from "./goalTextRules";
import { soldOn } from "./monthSalesRules";
import type { StoreMonth } from "./useStoreMonth";

interface GoalProgressCardProps {
  shown: StoreMonth;
  /**
   * Compared as text with the date of each day, so it has to be written the same way, as in
   * 2026-06-29.
   */
  today: string;
  /** Absent for who only looks. */
  onSetGoal: (() => void) | undefined;
}

/** How much of the month's goal is sold, and what each day that is left has to bring. */
export function GoalProgressCard({ shown, today, onSetGoal }: GoalProgressCardProps) {
  // Zero stands for a month without a goal: it hides the missing amount and brings up the notice
  // that asks for one.
  const goal = shown.goal?.targetAmount ?? 0;
  // Today's sales go in apart from the total so that they don't lower today's own quota. With a
  // goal of 10,000, 9,300 sold, 300 of it today, and two days left, the pace is 500 and 200 remain
  // for today.
  const progress = goalProgress(goal, { ...shown, soldToday: soldOn(shown.days, today) }, today);
  const { percent, remaining, daysLeft, dailyPace, remainingToday } = progress;
  // A month to come has days left too, but today isn't one of them, so the sentence about today is
  // left out.
  const hasToday = shown.days.some(({ date }) => date === today);
  // Only the bar is capped: 12,000 sold of 10,000 fills it and the text still says 120 percent.
  // The pace needs both days left and an amount missing, so a month that is over shows none.
  return (
    <SectionCard
      title="Progreso de Meta Mensual"
      subtitle="Avance de ventas versus el objetivo del mes"
    >
      <div className={styles.progress}>
        <div>
          <p className={styles.label}>Ventas Actuales / Meta</p>
          <p className={styles.amounts}>
            <strong>{groupedMoney(shown.sold)}</strong> / {groupedMoney(goal)}
          </p>
        </div>
        <ProgressBar label="Progreso de Meta Mensual" percent={Math.min(100, percent)} />
        <p className={styles.line}>
          <strong>{percentText(percent)} completado</strong>
          {goal > 0 && <span>Faltan {groupedMoney(remaining)}</span>}
        </p>
        {daysLeft > 0 && remaining > 0 && (
          <Notice>
            <strong>Ritmo Diario Requerido (Run-Rate)</strong>
            <p className={styles.text}>
              Para alcanzar la meta en{" "}
              {daysLeft === 1 ? "el día restante" : `los ${daysLeft} días restantes`}, se requiere
              un promedio de {groupedMoney(dailyPace)} diarios.
              {hasToday && ` ${remainingTodayText(remainingToday)}`}
            </p>
          </Notice>
        )}
        {goal <= 0 && (
          <Notice
            variant="warning"
            action={
              onSetGoal && (
                <ActionButton label="Establecer Meta" variant="secondary" onClick={onSetGoal} />
              )
            }
          >
            {noGoalText}
          </Notice>
        )}
        {progress.isReached && (
          <Notice variant="success">
            <strong>¡Meta Alcanzada!</strong>
            <p className={styles.text}>Se ha cumplido y superado la meta del mes.</p>
          </Notice>
        )}
      </div>
    </SectionCard>
  );
}

/*
 * Shows the day's sales target and advice on how to reach it. `GoalsCoachCard` loads the store's
 * month and works out the goal figures; only with these does `DayCoach` mount and `useCoachPlan`
 * start building. The figures in the band follow each render, whereas the plan is built anew only
 * for a changed store field or on request. A plan without advice of its own gets `localAdvice`,
 * worked out from the current figures.
 */
import { RefreshCw } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { ActionButton } from "#app/widgets/ActionButton";
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { SectionCard } from "#app/widgets/SectionCard";
import { formatFixed } from "#core/db/money/numbers";
import { monthOfDay } from "#goals/goalMonthRules";
import { noGoalText } from "#goals/goalTextRules";
import { soldOn } from "#goals/monthSalesRules";
import { useStoreMonth } from "#goals/useStoreMonth";
import { type GoalFigures, goalFigures } from "../context/assistantContextRules";
import { buildCoachPlan, type CoachedStore } from "./buildCoachPlan";
import {
  type CashierPlan,
  type CoachAdvice,
  type CoachPlan,
  coachSituation,
  localAdvice,
} from "./coachPlanRules";
import styles from "./GoalsCoachCard.module.css";

interface GoalsCoachCardProps {
  store: CoachedStore;
  today: string;
}

/** What to sell today to reach the month's goal. Of another store it shows another card. */
export function GoalsCoachCard({ store, today }: GoalsCoachCardProps) {
  const { shown } = useStoreMonth(store, monthOfDay(today));
  // Without a goal the card shows one of three texts: `noGoalText` when the month is loaded,
  // `failedText` when `shown` is null, and `buildingText` while it is still undefined.
  const goal =
    shown &&
    goalFigures(
      shown.goal?.targetAmount,
      { ...shown, soldToday: soldOn(shown.days, today) },
      today,
    );
  // `useCoachPlan` lives in a component of its own so that no plan is asked for before there are
  // figures to build it from.
  if (goal) return <DayCoach store={store} goal={goal} />;
  return (
    <SectionCard {...titles}>
      <p role="status">{shown ? noGoalText : shown === null ? failedText : buildingText}</p>
    </SectionCard>
  );
}

const titles = {
  title: "Coach Virtual de Ventas",
  subtitle: "Estrategia diaria en tiempo real",
};
const buildingText = "Calculando ritmo de venta y asignando combos a cajeros...";
const failedText = "No se pudo calcular el plan táctico en este momento.";

function DayCoach({ store, goal }: { store: CoachedStore; goal: GoalFigures }) {
  const { plan, isBuilding, rebuild } = useCoachPlan(store, goal);
  return (
    <SectionCard
      {...titles}
      actions={
        <ActionButton
          label="Actualizar Estrategia"
          icon={RefreshCw}
          variant="secondary"
          isBusy={isBuilding}
          className={isBuilding ? styles.building : undefined}
          onClick={rebuild}
        />
      }
    >
      <div className={styles.plan}>
        <KpiBand>
          <KpiCard label="Cuota del Día" value={soles(goal.dailyPace)} detail="Ritmo requerido" />
          <KpiCard label="Venta Lograda" value={soles(goal.soldToday)} detail="Facturado hoy" />
          <KpiCard
            label="Por Cubrir Hoy"
            value={soles(goal.remainingToday)}
            detail="Objetivo restante"
          />
        </KpiBand>
        {plan ? (
          <Advice advice={plan.advice ?? localAdvice(coachSituation(goal, plan))} />
        ) : (
          <p role="status">{isBuilding ? buildingText : failedText}</p>
        )}
      </div>
    </SectionCard>
  );
}

function useCoachPlan(store: CoachedStore, goal: GoalFigures) {
  // Taken apart so that the effect depends on the four values: a new `store` object with the same
  // content doesn't start another build.
  const { currentStoreId, storeId, businessType, seesStock } = store;
  const [plan, setPlan] = useState<CoachPlan | null>(null);
  const [attempt, setAttempt] = useState(0);
  // Holds the number of the last attempt that ended. It starts at -1, which differs from attempt
  // 0, so the card counts as building from its first render.
  const [finished, setFinished] = useState(-1);
  // Its figures are part of what a model is asked, but no sale asks it anew.
  const build = useEffectEvent((asked: CoachedStore) =>
    buildCoachPlan(asked, goal, serviceRegistry.inventory),
  );

  useEffect(() => {
    // Set by the cleanup, so a slow build for an earlier store or attempt can't overwrite the plan
    // of a later one.
    let isOver = false;
    const show = (built: CoachPlan | null) => {
      if (isOver) return;
      setPlan(built);
      // Marked for a failure as well, or the button would stay busy and nobody could try again.
      setFinished(attempt);
    };
    // A failed build is logged and shown as null, which replaces an earlier plan with
    // `failedText`.
    build({ currentStoreId, storeId, businessType, seesStock }).then(show, (error: unknown) => {
      console.error("[metas] No se pudo calcular el plan del día:", error);
      show(null);
    });
    return () => {
      isOver = true;
    };
  }, [currentStoreId, storeId, businessType, seesStock, attempt]);

  return {
    plan,
    isBuilding: finished !== attempt,
    // Counting up runs the effect again and makes `isBuilding` true at once: attempt 1 against
    // finished 0. The former plan stays on screen until the new one arrives.
    rebuild: () => setAttempt((count) => count + 1),
  };
}

const Advice = ({ advice: { executiveSummary, cashierPlans } }: { advice: CoachAdvice }) => (
  <>
    <p>{executiveSummary}</p>
    {cashierPlans.map((cashier, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: two cashiers can have one name, and a plan never changes
      <CashierCard key={index} plan={cashier} />
    ))}
  </>
);

function CashierCard({ plan }: { plan: CashierPlan }) {
  // The quota is compared with undefined so that a quota of 0 is still shown; an empty tip, by
  // contrast, leaves its paragraph out.
  const { cashierName, dailyQuotaAmount, strategyTip } = plan;
  // Combos and single products become one list, combos first. Three units of a combo read "Colocar
  // 3x" and its name, a product "Sugerir 3x" and its name. The text also serves as the row's key.
  const targets = [
    ...plan.combosTarget.map(({ bundleName, unitsToSell, subtotal }) => {
      return { text: `Colocar ${unitsToSell}x ${bundleName}`, subtotal };
    }),
    ...plan.highMarginProductsTarget.map(({ productName, unitsToSell, subtotal }) => {
      return { text: `Sugerir ${unitsToSell}x ${productName}`, subtotal };
    }),
  ];
  return (
    <article className={styles.cashier}>
      <header>
        <h3>{cashierName}</h3>
        {dailyQuotaAmount !== undefined && <span>Cuota: {soles(dailyQuotaAmount)}</span>}
      </header>
      <ul>
        {targets.map(({ text, subtotal }) => (
          <li key={text}>
            <span>• {text}</span>
            <strong>+{soles(subtotal)}</strong>
          </li>
        ))}
      </ul>
      {strategyTip && <p>{strategyTip}</p>}
    </article>
  );
}

const soles = (amount: number): string => `S/ ${formatFixed(amount, 2)}`;

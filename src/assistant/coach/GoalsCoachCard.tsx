import { RefreshCw } from "lucide-react";
import { useEffect, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { ActionButton } from "#app/widgets/ActionButton";
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { SectionCard } from "#app/widgets/SectionCard";
import { formatFixed } from "#core/db/money/numbers";
import { buildCoachPlan, type CoachedStore } from "./buildCoachPlan";
import type { CashierPlan, CoachPlan } from "./coachPlanRules";
import styles from "./GoalsCoachCard.module.css";

/** What to sell today to reach the month's goal. Of another store it shows another card. */
export function GoalsCoachCard({ store }: { store: CoachedStore }) {
  const { plan, isBuilding, rebuild } = useCoachPlan(store);
  return (
    <SectionCard
      title="Coach Virtual de Ventas"
      subtitle="Estrategia diaria en tiempo real"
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
      {plan ? (
        <Plan plan={plan} />
      ) : (
        <p role="status">
          {isBuilding
            ? "Calculando ritmo de venta y asignando combos a cajeros..."
            : "No se pudo calcular el plan táctico en este momento."}
        </p>
      )}
    </SectionCard>
  );
}

function useCoachPlan({ currentStoreId, storeId, businessType, seesStock }: CoachedStore) {
  const [plan, setPlan] = useState<CoachPlan | null>(null);
  const [attempt, setAttempt] = useState(0);
  const [finished, setFinished] = useState(-1);

  useEffect(() => {
    let isOver = false;
    const show = (built: CoachPlan | null) => {
      if (isOver) return;
      setPlan(built);
      setFinished(attempt);
    };
    buildCoachPlan({ currentStoreId, storeId, businessType, seesStock }, serviceRegistry).then(
      show,
      (error: unknown) => {
        console.error("[metas] No se pudo calcular el plan del día:", error);
        show(null);
      },
    );
    return () => {
      isOver = true;
    };
  }, [currentStoreId, storeId, businessType, seesStock, attempt]);

  return {
    plan,
    isBuilding: finished !== attempt,
    rebuild: () => setAttempt((count) => count + 1),
  };
}

function Plan({ plan: { figures, executiveSummary, cashierPlans } }: { plan: CoachPlan }) {
  return (
    <div className={styles.plan}>
      <KpiBand>
        <KpiCard
          label="Cuota del Día"
          value={soles(figures.todayTarget)}
          detail="Ritmo requerido"
        />
        <KpiCard label="Venta Lograda" value={soles(figures.todayActual)} detail="Facturado hoy" />
        <KpiCard
          label="Por Cubrir Hoy"
          value={soles(figures.todayRemaining)}
          detail="Objetivo restante"
        />
      </KpiBand>
      <p>{executiveSummary}</p>
      {cashierPlans.map((cashier, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two cashiers can have one name, and a plan never changes
        <CashierCard key={index} plan={cashier} />
      ))}
    </div>
  );
}

function CashierCard({ plan }: { plan: CashierPlan }) {
  const { cashierName, dailyQuotaAmount, strategyTip } = plan;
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

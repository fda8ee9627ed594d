/*
 * Puts together the goals page of a store: progress, daily sales, ranking, summary, coach and
 * advice. The store looked at, the month and the open dialog are states held here; useStoreMonth
 * turns the first two into the data that the cards share. Someone can look at another store of the
 * same group while the session's store stays as it is, and both ids travel together to the code
 * that reads, exports and saves. The cards appear once the data is there, with a loading or a
 * failure state until then.
 */
import { Target, UserRound } from "lucide-react";
import { use, useState } from "react";
import { storeGroupOf } from "#admin/stores/storeScopeRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { ConsultationNotice } from "#app/widgets/ConsultationNotice";
import { listedStoreName } from "#app/widgets/displayNameRules";
import { FailedState } from "#app/widgets/FailedState";
import { Loading } from "#app/widgets/Loading";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { SelectField } from "#app/widgets/SelectField";
import { ShellHeaderContext } from "#app/widgets/ShellHeaderContext";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { useMinuteClock } from "#app/widgets/useMinuteClock";
import { GoalsCoachCard } from "#assistant/coach/GoalsCoachCard";
import { limaDate } from "#core/calendar";
import { ExportExcelButton } from "#documents/excelExport/ExportExcelButton";
import { CashierRankingCard } from "./CashierRankingCard";
import { DailySalesCard } from "./DailySalesCard";
import { GoalAdviceCard } from "./GoalAdviceCard";
import { GoalProgressCard } from "./GoalProgressCard";
import { GoalSummaryCard } from "./GoalSummaryCard";
import { type GoalMonth, monthOfDay } from "./goalMonthRules";
import { goalsExport, loadGoalRows } from "./goalsExport";
import { SalesGoalDialog } from "./SalesGoalDialog";
import styles from "./SalesGoalsScreen.module.css";
import { useStoreMonth } from "./useStoreMonth";

interface SalesGoalsScreenProps {
  /** May this person know what runs out? */
  seesStock: boolean;
  /**
   * Leaves the whole screen; the notice for another store has its own way back, which only resets
   * the store.
   */
  onBackToApps: () => void;
}

/** Does the month reach its goal? For each store of the business. */
export function SalesGoalsScreen({ seesStock, onBackToApps }: SalesGoalsScreenProps) {
  const { storeId: currentStoreId, store: currentStore, stores, isReadOnly } = useSession();
  const shell = use(ShellHeaderContext); // names the module and leads back already
  // Follows the clock, so a screen left open past midnight in Lima moves on to the new day.
  const today = limaDate(useMinuteClock());
  // Starts at the session's store and changes only what is looked at, not the session.
  const [storeId, setStoreId] = useState(currentStoreId);
  // Null means the month of today, so an untouched screen goes from July to August by itself. Once
  // a month is chosen it stays, also when another store is picked.
  const [chosenMonth, setChosenMonth] = useState<GoalMonth | null>(null);
  const [isSettingGoal, setIsSettingGoal] = useState(false);
  // Both ids are needed: whether a goal may be set depends on the store worked in as well as on
  // the one looked at.
  const lookedAt = { currentStoreId, storeId };
  // Three outcomes are told apart below: undefined is still loading, null has failed and offers
  // another try, anything else is the month's data.
  const { shown, tryAgain } = useStoreMonth(lookedAt, chosenMonth ?? monthOfDay(today));

  // The stores offered are those in the group of the session's store; with a single one the select
  // isn't drawn.
  const group = storeGroupOf(currentStoreId, stores);
  // Falls back to the session's store when the id isn't in the group. It can still be missing,
  // hence the substitute names further down.
  const store = group.find(({ id }) => id === storeId) ?? currentStore;
  const isElsewhere = storeId !== currentStoreId;
  // Undefined for a read-only session, which takes away both ways in at once: the button in the
  // header and the one in the progress card.
  const openDialog = isReadOnly ? undefined : () => setIsSettingGoal(true);

  // The export button and the coach card are keyed by store, so a change of store mounts them anew
  // and nothing they held carries over. A month step is applied to the month asked for last, not
  // to the one on screen: two quick taps from July lead to September even if August hasn't loaded.
  return (
    <PageContainer>
      <PageHeader
        title={shell?.title ?? "Metas de Ventas"}
        onBack={onBackToApps}
        badge={isReadOnly && "Solo lectura"}
        actions={
          <>
            {group.length > 1 && (
              <SelectField
                label="Tienda"
                isLabelHidden
                options={group.map((listed) => ({
                  value: listed.id,
                  label: `${listedStoreName(listed, group)} ${listed.id === currentStoreId ? "(Sede Actual)" : "(Consulta)"}`,
                }))}
                value={storeId}
                onChange={setStoreId}
              />
            )}
            {shown && (
              <StatusBadge dot={false}>
                <UserRound size={14} />
                {shown.supervisor?.name ?? "Sin supervisor asignado"}
              </StatusBadge>
            )}
            <ExportExcelButton
              key={storeId}
              definition={goalsExport}
              load={(_scope, range) => loadGoalRows(serviceRegistry.salesGoals, lookedAt, range)}
              storeOnScreen={store}
            />
            {openDialog && (
              <ActionButton
                label="Configurar meta"
                icon={Target}
                onClick={openDialog}
                disabled={!shown}
              />
            )}
          </>
        }
      />
      {isElsewhere && (
        <ConsultationNotice
          store={store ? listedStoreName(store, group, "Otra Sede") : "Otra Sede"}
          onBack={() => setStoreId(currentStoreId)}
        />
      )}
      {shown === undefined && <Loading />}
      {shown === null && (
        <FailedState
          title="No se pudieron leer las ventas de esta tienda"
          description="Sus datos siguen guardados en este equipo."
          onAction={tryAgain}
        />
      )}
      {shown && (
        <>
          <GoalProgressCard shown={shown} today={today} onSetGoal={openDialog} />
          <div className={styles.columns}>
            <DailySalesCard
              shown={shown}
              onChangeMonth={(step) => setChosenMonth((asked) => step(asked ?? monthOfDay(today)))}
            />
            <div className={styles.side}>
              <CashierRankingCard month={shown.month} rankings={shown.rankings} />
              <GoalSummaryCard
                storeName={store ? listedStoreName(store, group, "Desconocida") : "Desconocida"}
                supervisor={shown.supervisor}
              />
            </div>
          </div>
          <GoalsCoachCard
            key={storeId}
            store={{ ...lookedAt, businessType: store?.businessType, seesStock }}
            today={today}
          />
          <GoalAdviceCard goal={shown.goal?.targetAmount ?? 0} sold={shown.sold} today={today} />
        </>
      )}
      {isSettingGoal && shown && (
        <SalesGoalDialog
          store={lookedAt}
          shown={shown}
          today={today}
          onClose={() => setIsSettingGoal(false)}
        />
      )}
    </PageContainer>
  );
}

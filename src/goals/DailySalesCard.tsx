/*
 * Draws a month's sales per day as a chart and puts the day inspector below it. Both work on one
 * selected day that is held here: a tap on the chart, a choice in the inspector or the button in
 * the header changes it, and all of them are drawn from it again. The month itself belongs to the
 * parent, which is asked for another one through a step function.
 */
import { ChartSpline, X } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { AreaChart } from "#app/widgets/AreaChart";
import { EmptyState } from "#app/widgets/EmptyState";
import { SectionCard } from "#app/widgets/SectionCard";
import { groupedMoney } from "#core/db/money/groupedNumbers";
import { salesCountText } from "#pos/sales/saleTextRules";
import { DayInspector } from "./DayInspector";
import { type GoalMonth, monthTitle, nameOfMonth } from "./goalMonthRules";
import type { StoreMonth } from "./useStoreMonth";

interface DailySalesCardProps {
  shown: StoreMonth;
  /** Gets how the wanted month follows from the one that was asked for last. */
  onChangeMonth: (step: (month: GoalMonth) => GoalMonth) => void;
}

/** What the month sold day by day. A tap on the chart picks a day. */
export function DailySalesCard({ shown, onChangeMonth }: DailySalesCardProps) {
  const { month, days, sold } = shown;
  // Null stands for the whole month. Days count from 1, so a plain truth test is enough to tell a
  // day from none.
  const [selectedDay, setSelectedDay] = useState<number | null>(null);

  function changeMonth(step: (month: GoalMonth) => GoalMonth) {
    // The selection goes first, or day 31 of one month would carry over into a month that may not
    // have it.
    setSelectedDay(null);
    onChangeMonth(step);
  }

  // The chart counts its points from 0 and days count from 1: a tap on index 14 picks day 15, and
  // a second tap on it clears the choice. This needs the days to be complete and in order from the
  // first.
  return (
    <SectionCard
      title={`Evolución de Ventas — ${monthTitle(month)}`}
      actions={
        selectedDay && (
          <ActionButton
            label={`Día ${selectedDay} seleccionado`}
            title="Quitar filtro de día y ver todo el mes"
            icon={X}
            variant="secondary"
            size="sm"
            onClick={() => setSelectedDay(null)}
          />
        )
      }
    >
      {sold > 0 ? (
        <AreaChart
          label={`Ventas por día de ${monthTitle(month)}`}
          points={days.map(({ day, amount, count }) => ({
            name: String(day),
            value: amount,
            texts: [
              `Día ${day} de ${nameOfMonth(month)}`,
              groupedMoney(amount),
              salesCountText(count),
            ],
          }))}
          tickText={(value) => `S/${value}`}
          selectedIndex={selectedDay ? selectedDay - 1 : undefined}
          onPick={(index) => setSelectedDay((day) => (day === index + 1 ? null : index + 1))}
        />
      ) : (
        <EmptyState icon={ChartSpline} title="No hay datos de ventas disponibles" />
      )}
      <DayInspector
        shown={shown}
        selectedDay={selectedDay}
        onSelectDay={setSelectedDay}
        onChangeMonth={changeMonth}
      />
    </SectionCard>
  );
}

/*
 * Gives the controls for moving between months and picking a day, and shows the figures of the
 * picked day. It holds no state: the selected day and the month come from the parent, and every
 * click goes back there through a callback. Without a matching day only the controls are drawn.
 */
import { ChevronLeft, ChevronRight } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { IconButton } from "#app/widgets/IconButton";
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { SelectField } from "#app/widgets/SelectField";
import { groupedMoney } from "#core/db/money/groupedNumbers";
import { formatSoles } from "#core/db/money/soles";
import { salesCountText } from "#pos/sales/saleTextRules";
import styles from "./DayInspector.module.css";
import { type GoalMonth, monthAfter, monthBefore, monthTitle, nameOfMonth } from "./goalMonthRules";
import { percentText } from "./goalTextRules";
import { dayFigures } from "./monthSalesRules";
import type { StoreMonth } from "./useStoreMonth";

interface DayInspectorProps {
  shown: StoreMonth;
  selectedDay: number | null;
  /**
   * Null goes back to the whole month.
   */
  onSelectDay: (day: number | null) => void;
  /**
   * Takes a step and not a finished month, so the owner can apply it to the month asked for last,
   * even while an older one is still shown.
   */
  onChangeMonth: (step: (month: GoalMonth) => GoalMonth) => void;
}

/** Leads from month to month, and looks into a single day. */
export function DayInspector(props: DayInspectorProps) {
  const { shown, selectedDay, onSelectDay, onChangeMonth } = props;
  const { month, days, sold } = shown;
  // Undefined when nothing is selected and also when the month has no such day; the figures and
  // the button back to the whole month then disappear together.
  const selected = days.find(({ day }) => day === selectedDay);
  // The month's total goes along because the day's share is reckoned against it.
  const figures = selected && dayFigures(selected, sold);
  // A select works with strings, so "0" stands for the whole month: Number("0") || null gives
  // null, while "15" gives 15. A day whose amount is below zero is listed with zero in the
  // options, but its card shows the real amount.
  return (
    <div className={styles.inspector}>
      <h3>Inspeccionar mes de venta</h3>
      <div className={styles.controls}>
        <IconButton
          icon={ChevronLeft}
          label="Mes anterior"
          framed
          onClick={() => onChangeMonth(monthBefore)}
        />
        <SelectField
          label="Seleccionar día del mes"
          isLabelHidden
          options={[
            { value: "0", label: nameOfMonth(month) },
            ...days.map(({ day, amount }) => ({
              value: String(day),
              label: `Día ${day} (S/ ${formatSoles(Math.max(0, amount))})`,
            })),
          ]}
          value={String(selectedDay ?? 0)}
          onChange={(day) => onSelectDay(Number(day) || null)}
        />
        <IconButton
          icon={ChevronRight}
          label="Mes siguiente"
          framed
          onClick={() => onChangeMonth(monthAfter)}
        />
        {selected && (
          <ActionButton
            label="Ver todo el mes"
            variant="secondary"
            onClick={() => onSelectDay(null)}
          />
        )}
      </div>
      {selected && figures && (
        <section>
          <h3>
            Ventas del Día {selected.day} de {monthTitle(month)}
          </h3>
          <p className={styles.share}>{percentText(figures.share)} del total del mes</p>
          <KpiBand>
            <KpiCard label="Monto Vendido" value={groupedMoney(selected.amount)} />
            <KpiCard label="Transacciones" value={salesCountText(selected.count)} />
            <KpiCard label="Ticket Promedio" value={groupedMoney(figures.averageTicket)} />
          </KpiBand>
        </section>
      )}
    </div>
  );
}

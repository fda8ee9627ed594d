/*
 * Lays out a finished summary and works out no figures itself: what it receives is already counted
 * for the chosen period or for today. A band of cards on top shows what needs attention, and the
 * panels below break down income, orders, technicians and warranties. Amounts arrive in cents and
 * are turned into soles or formatted text only at the moment they are shown, while the wording of
 * averages and deliveries comes from summaryTextRules.
 */
import type { ReactNode } from "react";
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { SectionCard } from "#app/widgets/SectionCard";
import { SummaryLine } from "#cash/SummaryLine";
import { centsToSoles, formatMoney } from "#core/db/money/cents";
import type { ServiceOrderSummary } from "../lists/serviceSummaryRules";
import { serviceStatusLabel } from "../orders/serviceStatusRules";
import styles from "./ServiceSummaryPanels.module.css";
import { averageDaysText, deliveriesText } from "./summaryTextRules";

/** The figures of a period, beside those of today. */
export function ServiceSummaryPanels({ summary }: { summary: ServiceOrderSummary }) {
  // Money takes two ways out of here. SummaryLine is given soles, so the income passes through
  // centsToSoles first; formatMoney is given a technician's labor just as it comes. Swapping the
  // two would show amounts wrong by a factor of 100.
  const { ready, unclaimed, overdue, income, open, technicians } = summary;
  // Zero is treated on purpose in several places. A card takes its colour only above 0, so 0
  // overdue orders stay neutral and 1 turns the card to danger. Discounts and unpaid deliveries
  // get a line only when there are some; the discounts come after the total because they are
  // already taken off the amounts above it. With no open status to list, a single "Abiertas" line
  // with 0 stands in, so that the panel doesn't seem to have left them out.
  return (
    <>
      <KpiBand>
        <KpiCard label="Para recoger" value={ready} variant={ready > 0 ? "success" : "default"} />
        <KpiCard
          label="Sin recoger"
          value={unclaimed}
          variant={unclaimed > 0 ? "warning" : "default"}
        />
        <KpiCard label="Atrasadas" value={overdue} variant={overdue > 0 ? "danger" : "default"} />
        <KpiCard
          label="Tiempo promedio"
          value={averageDaysText(summary.averageDays)}
          detail="De recibido a entregado"
        />
      </KpiBand>
      <div className={styles.panels}>
        <SectionCard title="Ingresos cobrados">
          <dl>
            <SummaryLine label="Mano de obra" amount={centsToSoles(income.labor)} />
            <SummaryLine label="Repuestos" amount={centsToSoles(income.parts)} />
            <SummaryLine
              label="Ganancia de repuestos comprados afuera"
              amount={centsToSoles(income.outsideProfit)}
            />
            <SummaryLine
              label="Ventas agregadas a la orden"
              amount={centsToSoles(income.products)}
            />
            <SummaryLine label="Total" amount={centsToSoles(income.total)} kind="total" />
            {income.discounts > 0 && (
              <SummaryLine
                label="Descuentos (ya restados arriba)"
                amount={centsToSoles(income.discounts)}
              />
            )}
          </dl>
        </SectionCard>
        <SectionCard title="Órdenes">
          <dl>
            {open.map(({ status, count }) => (
              <Row key={status} label={serviceStatusLabel(status)} value={count} />
            ))}
            {open.length === 0 && <Row label="Abiertas" value={0} />}
            <Row label="Entregadas en el periodo" value={summary.delivered} />
            {summary.deliveredUnpaid > 0 && (
              <Row
                label="Entregadas sin cobrar, con líneas anuladas"
                value={summary.deliveredUnpaid}
              />
            )}
            <Row label="Anuladas en el periodo" value={summary.cancelled} />
            <Row label="Abandonadas en el periodo" value={summary.abandoned} />
          </dl>
        </SectionCard>
        <SectionCard title="Por técnico">
          {technicians.length === 0 ? (
            <p>Sin entregas ni mano de obra cobrada en el periodo.</p>
          ) : (
            <dl>
              {technicians.map(({ name, delivered, labor }) => (
                <Row
                  key={name}
                  label={`${name} · ${deliveriesText(delivered)}`}
                  value={formatMoney(labor)}
                />
              ))}
            </dl>
          )}
        </SectionCard>
        <SectionCard title="Garantías">
          <dl>
            <Row label="Vigentes hoy" value={summary.activeWarranties} />
            <Row label="Reingresos en el periodo" value={summary.reentries} />
          </dl>
        </SectionCard>
      </div>
      <p className={styles.note}>
        Lo cobrado cuenta el día de su venta; una venta anulada no suma.
      </p>
    </>
  );
}

/**
 * Yields a dt and dd pair, so it belongs inside a dl. A value of 0 is printed as "0", since React
 * leaves out null and false but not numbers.
 */
const Row = ({ label, value }: { label: string; value: ReactNode }) => (
  <div className={styles.row}>
    <dt>{label}</dt>
    <dd>{value}</dd>
  </div>
);

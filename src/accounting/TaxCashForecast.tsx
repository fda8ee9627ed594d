import { CircleCheck, TriangleAlert } from "lucide-react";
import type { ReactNode } from "react";
import { classNames } from "#app/widgets/classNames";
import { SectionCard } from "#app/widgets/SectionCard";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { formatFixed } from "#core/db/money/numbers";
import { moneyText } from "#core/db/money/soles";
import { type AccountingPeriod, rucOrPlaceholder } from "./accountingPeriodRules";
import styles from "./TaxCashForecast.module.css";
import { assessTaxHealth, declarationDeadline, type TaxHealth } from "./taxSummaryRules";

/** How much money must be there, and by when. */
export function TaxCashForecast({ period }: { period: AccountingPeriod }) {
  const { summary, hasSales, tenant } = period;
  const ruc = rucOrPlaceholder(tenant);
  const health = assessTaxHealth(summary, hasSales);
  const isOptimal = health.healthStatus === "OPTIMAL";
  const HealthIcon = isOptimal ? CircleCheck : TriangleAlert;
  return (
    <SectionCard
      title="Prevision de caja tributaria"
      actions={
        <StatusBadge variant="warning">Vence SUNAT: {declarationDeadline(ruc, period)}</StatusBadge>
      }
    >
      <dl className={styles.tiles}>
        <Tile
          name="Dinero a reservar en banco"
          value={moneyText(health.cashReserveRequired)}
          detail={
            health.isNetPayable
              ? "Monto proyectado a transferir a SUNAT"
              : "Saldo a favor: no pagas IGV este periodo"
          }
        />
        <Tile
          name="Cobertura por compras con factura"
          value={`${formatFixed(health.creditFiscalCoveragePct, 1)}%`}
          detail="Del IGV de ventas respaldado por compras con RUC"
        />
        <Tile
          name="Salud tributaria del mes"
          value={
            <span className={classNames(styles.health, isOptimal ? styles.good : styles.low)}>
              <HealthIcon size={20} />
              {healthTexts[health.healthStatus]}
            </span>
          }
          detail={`Regimen ${summary.regime} · RUC terminado en ${ruc.slice(-1)}`}
        />
      </dl>
      <p className={styles.advice}>
        <strong>Recomendacion:</strong> {health.recommendation}
      </p>
    </SectionCard>
  );
}

const healthTexts: Readonly<Record<TaxHealth["healthStatus"], string>> = {
  OPTIMAL: "Carga fiscal optima",
  MODERATE: "Compras bajas",
  LOW_CREDIT: "Compras bajas",
  NO_DOCUMENTS: "Sin boletas ni facturas",
};

interface TileProps {
  name: string;
  value: ReactNode;
  detail: string;
}

const Tile = ({ name, value, detail }: TileProps) => (
  <div className={styles.tile}>
    <dt>{name}</dt>
    <dd className={styles.value}>{value}</dd>
    <dd className={styles.detail}>{detail}</dd>
  </div>
);

/*
 * Shows the platform's figures, the sync state of the stores, the health of the tills and how many
 * businesses use each module. Metrics and health are two separate reads, each with its own error,
 * and one button reloads both. The metrics lead: the till section is drawn only inside their
 * answer, so until that arrives no health is shown either.
 */
import { RefreshCw } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { KpiCard } from "#app/widgets/KpiCard";
import { Loading } from "#app/widgets/Loading";
import { Notice } from "#app/widgets/Notice";
import { SectionCard } from "#app/widgets/SectionCard";
import { displayTime } from "#core/calendar";
import { moduleLabel } from "../moduleCatalogRules";
import { DeviceHealthPanel } from "./DeviceHealthPanel";
import styles from "./PlatformMetricsTab.module.css";
import { countLateStores, type PlatformMetrics } from "./platformMetricRules";
import { StoreSyncTable } from "./StoreSyncTable";
import { usePlatformHealth } from "./usePlatformHealth";

/** Which shops are in trouble, before they call. */
export function PlatformMetricsTab() {
  const { metrics, health } = usePlatformHealth();
  const { answer: figures } = metrics;
  // The loading text is only for the first read. During a reload the previous figures stay on
  // screen and the button is disabled. If the first read fails, the bar with its button and the
  // error remain, so the user can try again.
  if (metrics.isLoading && !figures) return <Loading label="Calculando metricas..." />;
  return (
    <>
      <div className={styles.bar}>
        <p>{figures?.generatedAt && `Datos de las ${displayTime(figures.generatedAt)}`}</p>
        <ActionButton
          label="Actualizar"
          icon={RefreshCw}
          size="sm"
          variant="secondary"
          disabled={metrics.isLoading || health.isLoading}
          onClick={() => void Promise.all([metrics.reload(), health.reload()])}
        />
      </div>
      {metrics.error && <Notice variant="danger">{metrics.error}</Notice>}
      {figures && (
        <>
          <Figures {...figures} />
          <SectionCard title="Sincronizacion por tienda" noPadding>
            <StoreSyncTable stores={figures.stores} />
          </SectionCard>
          <SectionCard title="Estado por caja">
            {health.error && (
              <div className={styles.problem}>
                <Notice variant="danger">{health.error}</Notice>
              </div>
            )}
            {health.answer && <DeviceHealthPanel health={health.answer} />}
          </SectionCard>
          <SectionCard title="Modulos activos en los negocios">
            <ul className={styles.modules}>
              {figures.modules.map(({ module, tenants }) => (
                <li key={module}>
                  <span>{moduleLabel(module)}</span>
                  <span>{`${tenants} ${tenants === 1 ? "negocio" : "negocios"}`}</span>
                </li>
              ))}
            </ul>
          </SectionCard>
        </>
      )}
    </>
  );
}

/**
 * Mixes two sources: late stores are counted here, while the device numbers come ready in the
 * answer.
 */
function Figures({ stores, devices }: PlatformMetrics) {
  // Measured against the clock at each render, so the count can rise between reloads although the
  // figures are the same. With 2 late among 9 stores the card reads "2 de 9".
  const late = countLateStores(stores, Date.now());
  // For counts where 0 is merely unremarkable: they turn neutral, whereas the card for late stores
  // turns to success at 0.
  const warnsAbove0 = (count: number) => (count > 0 ? "warning" : "default");
  return (
    <div className={styles.figures}>
      <KpiCard
        label="Tiendas sin sincronizar"
        value={`${late} de ${stores.length}`}
        variant={late > 0 ? "warning" : "success"}
        detail="Mas de 24 horas sin enviar datos"
      />
      <KpiCard label="Equipos con acceso" value={devices.approved} variant="success" />
      <KpiCard
        label="Equipos esperando aprobacion"
        value={devices.pending}
        variant={warnsAbove0(devices.pending)}
      />
      <KpiCard
        label="Equipos sin conexion hace 24 h"
        value={devices.offline24h}
        variant={warnsAbove0(devices.offline24h)}
      />
    </div>
  );
}

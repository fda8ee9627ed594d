/*
 * Shows four transfer counters taken from the kpis of the given list state. The band is marked
 * unread while the list loads or after it failed, because the counts say nothing then. The
 * counters for open work and for differences react to their own number: with 1 in transit the card
 * turns "warning" and pulses, with 0 it stays "default" and still.
 */
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import type { useStoreTransfers } from "./useStoreTransfers";

/** Of all transfers, whatever the list shows. */
export function TransferKpis({ list }: { list: ReturnType<typeof useStoreTransfers> }) {
  const { totalCount, inTransitCount, receivedCount, discrepancyCount } = list.kpis;
  return (
    <KpiBand isUnread={list.isLoading || list.hasFailed}>
      <KpiCard
        label="Total Envíos"
        value={totalCount}
        detail="Historial registrado"
        variant="brand"
      />
      <KpiCard
        label="En Tránsito"
        value={inTransitCount}
        detail="Pendientes de recibir"
        variant={inTransitCount > 0 ? "warning" : "default"}
        pulse={inTransitCount > 0}
      />
      <KpiCard
        label="Recibidos Conforme"
        value={receivedCount}
        detail="Existencias sumadas"
        variant="success"
      />
      <KpiCard
        label="Con Discrepancia"
        value={discrepancyCount}
        detail="Diferencias en cotejo"
        variant={discrepancyCount > 0 ? "danger" : "default"}
        pulse={discrepancyCount > 0}
      />
    </KpiBand>
  );
}

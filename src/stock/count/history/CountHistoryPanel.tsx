/*
 * Lists the finished counts of the signed-in store as cards and offers them as an Excel export.
 * The cards come from a live query over count headers and are drawn in portions; choosing one
 * passes its id up through a callback, so the parent decides how the full record is opened. The
 * export doesn't reuse the listed headers but loads complete counts for the chosen period.
 */
import { ClipboardCheck, FileText } from "lucide-react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { Loading } from "#app/widgets/Loading";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { useLongList } from "#app/widgets/useLongList";
import { formatDateTime } from "#core/calendar";
import { ExportExcelButton } from "#documents/excelExport/ExportExcelButton";
import { countScopeTitle } from "../countScopeRules";
import type { CountHeader } from "../countService";
import { auditorText, plainQuantity, signedSoles } from "../countTextRules";
import styles from "./CountHistoryPanel.module.css";
import { impactTone } from "./impactTone";
import { loadFinalizedCounts, physicalCountExport } from "./physicalCountExport";

/** The store's finished counts. */
export function CountHistoryPanel({ onOpen }: { onOpen: (countId: string) => void }) {
  const { storeId } = useSession();
  // The store id is a dependency, so the history is queried again when the session moves to
  // another store.
  const counts = useLiveQuery(() => serviceRegistry.counts.getHistory(storeId), [storeId]);
  // The hook has to run on each render, also before the history has arrived, so it gets an empty
  // list until then instead of standing after the early return.
  const { visibleItems, end } = useLongList(counts ?? [], "");
  // No result yet means loading; an empty array means the store has no finished counts and leads
  // to the empty state further down.
  if (!counts) return <Loading />;

  return (
    <section className={styles.history}>
      <header className={styles.header}>
        <h2>Historial de Auditorías Físicas y Actas</h2>
        <span>{counts.length} auditoría(s) registrada(s)</span>
        <PhysicalCountExportButton />
      </header>
      {counts.length === 0 ? (
        <EmptyState
          icon={ClipboardCheck}
          title="No hay inventarios finalizados aún"
          description="Inicia una nueva toma de inventario y finalízala para generar actas oficiales."
        />
      ) : (
        <ul aria-label="Actas" className={styles.list}>
          {visibleItems.map((count) => (
            <CountCard key={count.id} count={count} onOpen={() => onOpen(count.id)} />
          ))}
          {end}
        </ul>
      )}
    </section>
  );
}

/**
 * The store comes from the session and the period from the export button. The scope the button
 * passes first is ignored, since this export is bound to the current store anyway.
 */
function PhysicalCountExportButton() {
  const { storeId } = useSession();
  return (
    <ExportExcelButton
      definition={physicalCountExport}
      load={(_scope, range) => loadFinalizedCounts(serviceRegistry.counts, storeId, range)}
    />
  );
}

function CountCard({ count, onOpen }: { count: CountHeader; onOpen: () => void }) {
  // The signed net cost sets both the text and its tone. It can be zero although units differ,
  // when shortages and surpluses cost the same: -5 and +5 soles net to 0, while their units still
  // add up in the line above.
  const { totalDiscrepancyCost: impact } = count;
  return (
    <li className={styles.card}>
      <div className={styles.top}>
        <span>{count.sessionNumber}</span>
        <StatusBadge variant="success">{count.status}</StatusBadge>
      </div>
      <h3>{countScopeTitle(count.scope)}</h3>
      <dl className={styles.facts}>
        <dt>Auditor:</dt>
        <dd>{auditorText(count)}</dd>
        <dt>Fecha:</dt>
        <dd>{formatDateTime(count.createdAt)}</dd>
        <dt>Diferencias Totales:</dt>
        <dd>{plainQuantity(count.totalDiscrepancyUnits)} unidades</dd>
        <dt>Impacto Neto:</dt>
        <dd className={impactTone(impact)}>{signedSoles(impact)}</dd>
      </dl>
      <ActionButton
        label="Ver Acta Formal y Exportar"
        icon={FileText}
        variant="secondary"
        onClick={onOpen}
      />
    </li>
  );
}

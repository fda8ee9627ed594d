import { ClipboardCheck } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { ListSection } from "#app/widgets/ListSection";
import { Loading } from "#app/widgets/Loading";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { StatusBadge } from "#app/widgets/StatusBadge";
import type { CountSummary } from "#cash/audit/auditDatasetRules";
import { displayDateTime } from "#core/calendar";
import { auditorText } from "#stock/count/countTextRules";
import { AuditAmount } from "../AuditAmount";
import { CountSessionDetailModal } from "../CountSessionDetailModal";
import type { AuditHubData } from "../useAuditHubData";

/** The counts of the shelves, and what they cost. */
export function CountSection({ hub }: { hub: AuditHubData }) {
  const [openSession, setOpenSession] = useState<CountSummary | null>(null);

  const columns: readonly Column<CountSummary>[] = [
    {
      title: "Acta",
      cell: ({ sessionNumber, createdAt }) => (
        <CellLines isBold title={sessionNumber} detail={displayDateTime(createdAt)} />
      ),
    },
    { title: "Tienda", cell: ({ storeName }) => storeName },
    { title: "Auditor", cell: auditorText },
    { title: "Items", isNumeric: true, isWideOnly: true, cell: ({ itemCount }) => itemCount },
    { title: "Diferencia", cell: differenceBadge },
    {
      title: "Impacto",
      isNumeric: true,
      cell: ({ totalDiscrepancyCost }) => <AuditAmount amount={totalDiscrepancyCost} />,
    },
    {
      title: "Estado",
      isWideOnly: true,
      cell: ({ status }) => <StatusBadge dot={false}>{status}</StatusBadge>,
    },
    {
      title: "Accion",
      cell: (session) => (
        <ActionButton
          label="Ver acta"
          variant="secondary"
          size="sm"
          onClick={() => setOpenSession(session)}
        />
      ),
    },
  ];

  return (
    <ListSection
      title="Tomas de inventario fisico"
      detail={`${hub.inventorySessions.length} actas`}
    >
      <RecordList
        label="Tomas de inventario fisico"
        items={hub.inventorySessions}
        keyOf={({ id }) => id}
        listKey={hub.listKey}
        columns={columns}
        phoneRow={(session) => ({
          title: session.sessionNumber,
          subtitle: `${displayDateTime(session.createdAt)} · ${session.storeName}`,
          more: (
            <>
              {auditorText(session)}
              {differenceBadge(session)}
            </>
          ),
          trailing: <AuditAmount amount={session.totalDiscrepancyCost} />,
        })}
        onOpen={setOpenSession}
        openLabel={({ sessionNumber }) => `Ver el acta ${sessionNumber}`}
        empty={
          hub.hasCounts || !hub.isLoading ? (
            <EmptyState icon={ClipboardCheck} title="Sin sesiones de inventario fisico" />
          ) : (
            <Loading />
          )
        }
      />
      {openSession && (
        <CountSessionDetailModal session={openSession} onClose={() => setOpenSession(null)} />
      )}
    </ListSection>
  );
}

const differenceBadge = ({ totalDiscrepancyUnits }: CountSummary) => (
  <StatusBadge variant={totalDiscrepancyUnits === 0 ? "success" : "warning"}>
    {totalDiscrepancyUnits} u
  </StatusBadge>
);

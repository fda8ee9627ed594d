import { ClipboardCheck } from "lucide-react";
import { useId } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { ActionButton } from "#app/widgets/ActionButton";
import { KpiCard } from "#app/widgets/KpiCard";
import { Loading } from "#app/widgets/Loading";
import { ModalShell } from "#app/widgets/ModalShell";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { PhysicalInventoryItem } from "#core/db/records/stock";
import { auditorText } from "#stock/count/countTextRules";
import { countReasonLabel } from "#stock/countReasonRules";
import type { CountSummary } from "../auditDatasetRules";
import { signedAmount } from "../shiftDetail/shiftTextRules";
import { AuditAmount } from "./AuditAmount";
import styles from "./CountSessionDetailModal.module.css";

interface CountSessionDetailModalProps {
  session: CountSummary;
  onClose: () => void;
}

/** What a count found that the books didn't say. */
export function CountSessionDetailModal({ session, onClose }: CountSessionDetailModalProps) {
  const { totalDiscrepancyCost, totalDiscrepancyUnits } = session;
  const count = useLiveQuery(
    () => serviceRegistry.audit.getInventorySession(session.id),
    [session.id],
  );
  return (
    <ModalShell
      id={useId()}
      title={session.sessionNumber}
      icon={ClipboardCheck}
      wide
      onClose={onClose}
      footer={<ActionButton label="Cerrar" variant="secondary" onClick={onClose} />}
    >
      <div className={styles.content}>
        <p className={styles.eyebrow}>Acta oficial de auditoria</p>
        <div className={styles.figures}>
          <KpiCard
            label="Auditor"
            value={auditorText(session)}
            detail={`Tienda: ${session.storeName}`}
          />
          <KpiCard
            label="Impacto financiero neto"
            value={signedAmount(totalDiscrepancyCost)}
            detail={`Diferencias: ${totalDiscrepancyUnits} unidades`}
            variant={totalDiscrepancyCost < 0 ? "danger" : "default"}
          />
        </div>
        {count ? (
          <RecordList
            label="Diferencias"
            items={count.items.filter(({ difference }) => difference !== 0)}
            keyOf={({ productId }) => productId}
            columns={columns}
            phoneRow={(item) => ({
              title: item.productName,
              subtitle: `Sistema ${item.systemStock} · Fisico ${item.physicalCount} · ${signedAmount(item.discrepancyCost)}`,
              more: causeText(item),
              trailing: <Difference item={item} />,
            })}
            empty={<p>Todo lo contado coincidió con el sistema.</p>}
          />
        ) : (
          <Loading />
        )}
      </div>
    </ModalShell>
  );
}

const causeText = ({ reason }: PhysicalInventoryItem) =>
  reason && `Causa: ${countReasonLabel(reason)}`;

const columns: readonly Column<PhysicalInventoryItem>[] = [
  {
    title: "Producto",
    cell: (item) => <CellLines isBold title={item.productName} detail={causeText(item)} />,
  },
  { title: "Sistema", isNumeric: true, cell: ({ systemStock }) => systemStock },
  { title: "Fisico", isNumeric: true, cell: ({ physicalCount }) => physicalCount },
  { title: "Dif.", isNumeric: true, cell: (item) => <Difference item={item} /> },
  {
    title: "Costo",
    isNumeric: true,
    cell: ({ discrepancyCost }) => <AuditAmount amount={discrepancyCost} />,
  },
];

const Difference = ({ item: { difference } }: { item: PhysicalInventoryItem }) => (
  <span className={difference < 0 ? styles.lost : undefined}>
    {difference > 0 && "+"}
    {difference}
  </span>
);

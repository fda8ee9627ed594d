import {
  ArrowLeftRight,
  Calculator,
  ChevronRight,
  Coins,
  TriangleAlert,
  Wallet,
} from "lucide-react";
import { useId, useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { Loading } from "#app/widgets/Loading";
import { ModalShell } from "#app/widgets/ModalShell";
import { Notice } from "#app/widgets/Notice";
import { type Tab, TabBar } from "#app/widgets/TabBar";
import type { KnownShift } from "#cash/shiftTotalsRules";
import { AlertsTab } from "./AlertsTab";
import { CloseLooseShift } from "./CloseLooseShift";
import { DenominationsTab } from "./DenominationsTab";
import { MovementsTab } from "./MovementsTab";
import { ShiftBalanceTab } from "./ShiftBalanceTab";
import styles from "./ShiftDetailModal.module.css";
import { ShiftFiguresBand } from "./ShiftFiguresBand";
import { shiftDurationText, shiftTimeLabels } from "./shiftTextRules";
import { useShiftDetail } from "./useShiftDetail";

interface ShiftDetailModalProps {
  shift: KnownShift;
  onClose: () => void;
  /** The shift isn't any more what is shown. */
  onChanged: () => void;
}

type TabId = "CUADRE" | "MOVIMIENTOS" | "ALERTAS" | "ARQUEO";

/** Everything that an auditor asks about one shift. */
export function ShiftDetailModal({ shift, onClose, onChanged }: ShiftDetailModalProps) {
  const { detail, alerts, isLoading, error } = useShiftDetail(shift);
  const [activeTab, setActiveTab] = useState<TabId>("CUADRE");
  const { opened, closed } = shiftTimeLabels(shift);
  const graveCount = alerts.filter(({ severity }) => severity === "danger").length;
  const movementCount = detail.movements.length + detail.betweenShiftMovements.length;

  const tabs: readonly Tab<TabId>[] = [
    { id: "CUADRE", label: "Cuadre", icon: Calculator },
    { id: "MOVIMIENTOS", label: "Movimientos", icon: ArrowLeftRight, count: movementCount },
    { id: "ALERTAS", label: "Alertas", icon: TriangleAlert, count: alerts.length },
    { id: "ARQUEO", label: "Arqueo", icon: Coins },
  ];
  const contents = {
    CUADRE: <ShiftBalanceTab shift={shift} detail={detail} />,
    MOVIMIENTOS: <MovementsTab detail={detail} />,
    ALERTAS: <AlertsTab alerts={alerts} />,
    ARQUEO: <DenominationsTab shift={shift} />,
  };

  return (
    <ModalShell
      id={useId()}
      title={`${opened} · ${closed}`}
      icon={Wallet}
      wide
      onClose={onClose}
      footer={
        <>
          <CloseLooseShift shift={shift} onClosed={onChanged} />
          <ActionButton label="Cerrar" variant="secondary" onClick={onClose} />
        </>
      }
    >
      <div className={styles.content}>
        <p className={styles.eyebrow}>
          {shift.cashierName} · {shift.terminalName || "Caja"} ·{" "}
          {shiftDurationText(shift, Date.now())}
        </p>
        <ShiftFiguresBand shift={shift} salesCount={detail.sales.length} />
        {graveCount > 0 && activeTab !== "ALERTAS" && (
          <button type="button" className={styles.banner} onClick={() => setActiveTab("ALERTAS")}>
            <TriangleAlert size={20} />
            <span>{graveCount} alerta(s) grave(s) en este turno. Ver alertas</span>
            <ChevronRight size={20} />
          </button>
        )}
        <TabBar tabs={tabs} activeTab={activeTab} onTabChange={setActiveTab} />
        {error && <Notice variant="danger">{error}</Notice>}
        {isLoading ? <Loading /> : contents[activeTab]}
      </div>
    </ModalShell>
  );
}

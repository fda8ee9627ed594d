import { Wallet } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { ListSection } from "#app/widgets/ListSection";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { DrawerDifferences } from "#cash/audit/shiftDetail/DrawerDifferences";
import { ShiftDetailModal } from "#cash/audit/shiftDetail/ShiftDetailModal";
import { shiftTimeLabels } from "#cash/audit/shiftDetail/shiftTextRules";
import { Difference } from "#cash/Difference";
import {
  auditedKinds,
  countedDrawers,
  type DigitalKind,
  digitalAccounts,
  shiftFiguresOf,
} from "#cash/shiftFigureRules";
import type { KnownShift } from "#cash/shiftTotalsRules";
import { moneyText } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import { shiftStatusLabel } from "../auditFilterRules";
import type { AuditHubData } from "../useAuditHubData";
import styles from "./ShiftSection.module.css";

/** Every drawer from its opening to its close: what it had to hold, and what was counted. */
export function ShiftSection({ hub }: { hub: AuditHubData }) {
  const [openShift, setOpenShift] = useState<KnownShift | null>(null);
  const placeOf = ({ terminalName, tenantId }: CashShift) =>
    [terminalName, hub.storeNameOf(tenantId)].filter(Boolean).join(" · ");

  const columns: readonly Column<KnownShift>[] = [
    {
      title: "Turno",
      cell: (shift) => {
        const { opened, closed } = shiftTimeLabels(shift);
        return (
          <span className={styles.whole}>
            <CellLines isBold title={opened} detail={closed} />
          </span>
        );
      },
    },
    {
      title: "Cajero",
      cell: (shift) => <CellLines title={shift.cashierName} detail={placeOf(shift)} />,
    },
    {
      title: "Inicial",
      isNumeric: true,
      isWideOnly: true,
      cell: ({ initialCash }) => moneyText(initialCash),
    },
    {
      title: "Ventas",
      isNumeric: true,
      isWideOnly: true,
      cell: soldText,
    },
    { title: "Esperado", isNumeric: true, cell: (shift) => amounts(shift, "expected") },
    { title: "Contado", isNumeric: true, cell: (shift) => amounts(shift, "counted") },
    {
      title: "Diferencia",
      cell: (shift) => (
        <>
          {shift.status !== "CLOSED" && "-"} <DrawerDifferences shift={shift} />
        </>
      ),
    },
    ...auditedKinds.map(
      (kind): Column<KnownShift> => ({
        title: digitalAccounts[kind].name,
        isNumeric: true,
        isWideOnly: true,
        cell: (shift) => <Digital shift={shift} kind={kind} />,
      }),
    ),
    { title: "Estado", isWideOnly: true, cell: (shift) => <ShiftStatus shift={shift} /> },
    {
      title: "Accion",
      cell: (shift) => (
        <ActionButton
          label="Detalles"
          variant="secondary"
          size="sm"
          onClick={() => setOpenShift(shift)}
        />
      ),
    },
  ];

  return (
    <ListSection title="Cuadres y turnos de caja" detail={`${hub.shifts.length} turnos`}>
      <RecordList
        label="Cuadres y turnos de caja"
        items={hub.shifts}
        keyOf={({ id }) => id}
        listKey={hub.listKey}
        columns={columns}
        phoneRow={(shift) => ({
          title: shift.cashierName,
          subtitle: placeOf(shift),
          more: (
            <>
              {Object.values(shiftTimeLabels(shift)).join(" · ")}
              <DrawerDifferences shift={shift} />
            </>
          ),
          trailing: soldText(shift),
        })}
        onOpen={setOpenShift}
        openLabel={(shift) =>
          `Ver el turno de ${shift.cashierName}, ${shiftTimeLabels(shift).opened}`
        }
        empty={<EmptyState icon={Wallet} title="Sin turnos que coincidan con los filtros" />}
      />
      {openShift && (
        <ShiftDetailModal
          shift={openShift}
          onClose={() => setOpenShift(null)}
          onChanged={() => {
            setOpenShift(null);
            void hub.loadAuditData();
          }}
        />
      )}
    </ListSection>
  );
}

const ShiftStatus = ({ shift }: { shift: CashShift }) => (
  <StatusBadge variant={shift.status === "OPEN" ? "brand" : "neutral"}>
    {shiftStatusLabel(shift)}
  </StatusBadge>
);

const soldText = (shift: KnownShift): string => moneyText(shiftFiguresOf(shift).sold.total);

/** In soles, with the dollars below them. */
function amounts(shift: KnownShift, figure: "expected" | "counted") {
  const [soles, dollars] = countedDrawers(shift).map((drawer) => {
    const amount = drawer[figure];
    if (amount !== null) return moneyText(amount, drawer.symbol);
    return shift.status === "OPEN" ? "Pendiente" : `${drawer.symbol} sin contar`;
  });
  return <CellLines title={soles} detail={dollars} />;
}

function Digital({ shift, kind }: { shift: KnownShift; kind: DigitalKind }) {
  const { expected, counted, difference } = shiftFiguresOf(shift).digital[kind];
  return (
    <CellLines
      title={moneyText(expected)}
      detail={
        <>
          {counted === null ? "Sin contar" : `Contado ${moneyText(counted)}`}
          {difference !== null && (
            <>
              <br />
              <Difference amount={difference} />
            </>
          )}
        </>
      }
    />
  );
}

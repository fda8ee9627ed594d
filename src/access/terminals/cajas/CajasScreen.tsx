/*
 * Joins the tills of a store group on one page: figures on top, then devices waiting for an
 * answer, the device in use, a how-to card and one list per store. The terminals it is given flow
 * through useCajasOverview, whose result feeds the notices, the actions and each CajaList, so
 * these work from the same listing. Managing rights decide whether notices can be answered, the
 * how-to card appears and a store's list counts as managed. Rename and removal are asked in
 * dialogs at the end of the page, each open as long as its state is not null.
 */
import { use, useState } from "react";
import { canManageTerminals } from "#admin/modules/modulePermissionRules";
import { userStoreScope } from "#admin/stores/storeScopeRules";
import { downloadPage, httpsNeededText } from "#app/host/nativeHost";
import { useSession } from "#app/session";
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { SectionCard } from "#app/widgets/SectionCard";
import { ShellHeaderContext } from "#app/widgets/ShellHeaderContext";
import { setPendingAuditFilter } from "#cash/audit/auditShiftLink";
import type { Terminal } from "../cajaRules";
import { KnownTerminals } from "../KnownTerminals";
import { TerminalQuestion } from "../removal/TerminalQuestion";
import type { TerminalControls } from "../useTerminals";
import { CajaList } from "./CajaList";
import { DeviceNotices } from "./DeviceNotices";
import { RenameCajaDialog } from "./RenameCajaDialog";
import { ThisDeviceCard } from "./ThisDeviceCard";
import { useCajaActions } from "./useCajaActions";
import { useCajasOverview } from "./useCajasOverview";
import { useDeviceAccessNotices } from "./useDeviceAccessNotices";

interface CajasScreenProps {
  terminals: TerminalControls;
  thisDevice: Terminal;
  /**
   * Starts the activation of the device in use as a till; ThisDeviceCard offers it in a button,
   * and the outcome is left to the parent.
   */
  onActivateThisDevice: () => void;
  /** Answers why it couldn't, or null. */
  onActivateWaiterDevice: () => Promise<string | null>;
  /** Missing where nobody may look into the shifts. */
  onOpenAuditHub: (() => void) | undefined;
  /**
   * Handed to the page header as its way back; the screen itself keeps no navigation state.
   */
  onBack: () => void;
}

/** The tills of a business: how they are doing, who waits to be let in, and what becomes of them. */
export function CajasScreen(props: CajasScreenProps) {
  const { terminals, thisDevice, onOpenAuditHub } = props;
  const { user, stores: knownStores } = useSession();
  const shell = use(ShellHeaderContext); // names the module already
  const canManage = canManageTerminals(user);
  // Without managing rights this stays empty, so isManaged is false for every group below while
  // the lists themselves are still drawn.
  const managedStores = canManage ? userStoreScope(user, knownStores) : [];
  const cajas = useCajasOverview(terminals, thisDevice);
  const { overview, groups, shiftsByTerminal } = cajas;
  const notices = useDeviceAccessNotices(cajas.storeIds, cajas.listed, terminals);
  // The till whose rename dialog is open. CajaList sets it through the rename action, and closing
  // the dialog puts it back to null, which unmounts the dialog and drops what was typed.
  const [renamed, setRenamed] = useState<Terminal | null>(null);
  const actions = useCajaActions(cajas, terminals, thisDevice);

  // Leaves the filter first and opens the hub second, so that the filter is already set when the
  // hub opens. A till without a store is looked up under "ALL". The lists receive this function
  // only if onOpenAuditHub exists; otherwise their viewShifts is undefined.
  function viewShifts({ id, deviceName, tenantId }: Terminal) {
    setPendingAuditFilter({ terminalId: id, terminalName: deviceName, storeId: tenantId ?? "ALL" });
    onOpenAuditHub?.();
  }

  // Flattened for the count of open shifts, which counts tills rather than shifts: with three
  // listed tills of which two have an entry in shiftsByTerminal, the card shows 2. Until
  // allTerminals has arrived it shows a dash, because a 0 would claim that nothing is open.
  const listedCajas = groups.flatMap((group) => group.cajas);
  return (
    <PageContainer>
      <PageHeader title={shell?.title ?? "Terminales y Cajas"} onBack={props.onBack} />
      <KpiBand>
        <KpiCard
          label="Cajas activadas"
          value={overview?.used ?? "–"}
          detail={overview && overview.waiters > 0 && `Más ${overview.waiters} de mesero`}
        />
        <KpiCard
          label="Turnos abiertos"
          value={
            terminals.allTerminals
              ? listedCajas.filter(({ id }) => shiftsByTerminal.has(id)).length
              : "–"
          }
        />
        <KpiCard
          label="Avisos pendientes"
          value={notices.length}
          variant={notices.length > 0 ? "warning" : "default"}
        />
      </KpiBand>
      <DeviceNotices notices={notices} canAnswer={canManage} />
      <ThisDeviceCard
        terminal={thisDevice}
        overview={overview}
        onActivate={props.onActivateThisDevice}
        onActivateAsWaiterDevice={props.onActivateWaiterDevice}
      />
      {canManage && <NewCajaCard />}
      <KnownTerminals terminals={terminals}>
        {groups.map((group) => (
          <CajaList
            key={group.store.id}
            store={group.store}
            cajas={group.cajas}
            cajasOverview={cajas}
            thisDevice={thisDevice}
            isManaged={managedStores.includes(group.store.id)}
            actions={{
              ...actions,
              viewShifts: onOpenAuditHub && viewShifts,
              rename: setRenamed,
            }}
          />
        ))}
      </KnownTerminals>
      {renamed && (
        <RenameCajaDialog
          caja={renamed}
          onRename={terminals.rename}
          onClose={() => setRenamed(null)}
        />
      )}
      {actions.question && (
        <TerminalQuestion question={actions.question} onClose={actions.closeQuestion} />
      )}
    </PageContainer>
  );
}

/**
 * Words the instructions by where the download address can be reached. If isForOthers is true, the
 * text speaks of the till's computer; if not, it speaks of this same computer and adds the
 * sentence about what another computer needs.
 */
function NewCajaCard() {
  const { address, isForOthers } = downloadPage();
  return (
    <SectionCard title="Agregar una caja">
      <p>
        En {isForOthers ? "la computadora de la caja" : "esta misma computadora"} abre {address} e
        inicia lo que descarga. Quien atiende entra ahí con su correo, y tú apruebas el equipo en
        esta pantalla.
      </p>
      {!isForOthers && <p>Para una caja en otra computadora, {httpsNeededText}</p>}
    </SectionCard>
  );
}

/*
 * Shows the platform's businesses, devices, catalog, metrics and activity in tabs, with a drawer
 * for one business and dialogs over the page. Stores come from the session and devices from
 * `terminals`; both are refreshed on mounting and whenever the browser comes back online. The tabs
 * and the drawer change nothing themselves: they call back to here, which opens a dialog or runs
 * one of the console actions. The test domain, fetched along with the refresh, decides whether a
 * trial's administrator can be given a password instead of an invitation.
 */
import { Activity, Building2, History, LibraryBig, MonitorSmartphone, Plus } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import type { Terminal } from "#access/terminals/cajaRules";
import { TerminalManagementTab } from "#access/terminals/owner/TerminalManagementTab";
import { useTerminalAdmin } from "#access/terminals/owner/useTerminalAdmin";
import { TerminalQuestion } from "#access/terminals/removal/TerminalQuestion";
import type { TerminalControls } from "#access/terminals/useTerminals";
import { mainTenantId } from "#admin/stores/protectedCompany";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { errorMessage } from "#app/widgets/errorMessage";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { type Tab, TabBar } from "#app/widgets/TabBar";
import { showToast } from "#app/widgets/toasts";
import { useAction } from "#app/widgets/useAction";
import { CatalogPackEditor } from "#catalog/packs/editor/CatalogPackEditor";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import { PlatformActivityTab } from "../activity/PlatformActivityTab";
import { PlatformMetricsTab } from "../health/PlatformMetricsTab";
import { BusinessDrawer } from "./BusinessDrawer";
import { BusinessesTab } from "./BusinessesTab";
import { type Business, businessesOf } from "./directoryRules";
import { EndBusinessDialog } from "./EndBusinessDialog";
import { NewTenantDialog } from "./NewTenantDialog";
import { isTestAccountEmail } from "./newTenantRules";
import { SetRealTenantDialog } from "./SetRealTenantDialog";
import { TenantModulesDialog } from "./TenantModulesDialog";
import { TestAccessDialog } from "./TestAccessDialog";
import { type ConsoleActionsOptions, useConsoleActions } from "./useConsoleActions";

/**
 * Extends the options of useConsoleActions, so the whole props object can be handed to that hook.
 */
interface SuperAdminScreenProps extends ConsoleActionsOptions {
  terminals: TerminalControls;
  thisDevice: Terminal;
  /** Opens a store, to look at it. */
  onEnter: (storeId: TenantId) => Promise<void>;
  onLogout: () => void;
}

/** What is open over the page. */
type Dialog =
  | { readonly kind: "NEW" }
  | { readonly kind: "MODULES" | "REAL"; readonly tenant: Tenant }
  | { readonly kind: "TEST_ACCESS"; readonly tenant: Tenant; readonly email: string }
  | { readonly kind: "END"; readonly business: Business };

/** The console of whoever runs the platform. */
export function SuperAdminScreen(props: SuperAdminScreenProps) {
  const { terminals, thisDevice, onLogout } = props;
  const { stores } = useSession();
  const actions = useConsoleActions(props);
  const deviceAdmin = useTerminalAdmin(terminals, thisDevice);
  const [tab, setTab] = useState<"BUSINESSES" | "TERMINALS" | "CATALOG" | "METRICS" | "ACTIVITY">(
    "BUSINESSES",
  );
  // Holds an id rather than the business, so the drawer is drawn from the session's current stores
  // and not from a copy made when it was opened.
  const [detailId, setDetailId] = useState<TenantId | null>(null);
  // One state for all the console's dialogs, so at most one of them is open and null closes it.
  // Each kind carries the records it needs: END a whole business, TEST_ACCESS a tenant and the
  // address that was looked up.
  const [dialog, setDialog] = useState<Dialog | null>(null);
  // Null until the platform answers, and still null if the request fails; then a new trial offers
  // no entry without e-mail and inviteAdmin sends the ordinary invitation.
  const [testDomain, setTestDomain] = useState<string | null>(null);
  const close = () => setDialog(null);
  // The catch turns a failure into a toast, so the action itself resolves; its error would be
  // displayed nowhere on this screen.
  const enter = useAction((storeId: TenantId) =>
    props.onEnter(storeId).catch((cause: unknown) => void showToast(errorMessage(cause), "ERROR")),
  );
  const onEnter = (storeId: TenantId) => void enter.run(storeId);

  // Chooses between two ways in: the administrator of a trial whose address belongs to the test
  // domain gets the password dialog, anyone else the invitation.
  const inviteAdmin = useAction(async (tenant: Tenant) => {
    const { platform } = serviceRegistry;
    // Without a test domain the lookup is skipped, and a failed lookup counts as no address.
    // Either way the value is falsy and the invitation is taken.
    const email = testDomain && (await platform.findAdministrator(tenant.id).catch(() => null));
    if (email && tenant.isSandbox && isTestAccountEmail(email, testDomain)) {
      setDialog({ kind: "TEST_ACCESS", tenant, email });
    } else {
      actions.inviteAdmin(tenant);
    }
  });

  // An effect event sees the latest `actions` and `terminals` without being a dependency. The
  // effect below can thus run once on mounting, while its listener still calls the current
  // functions hours later.
  const start = useEffectEvent(() => {
    void actions.refresh();
    void terminals.refresh();
    // A failure is swallowed and leaves the domain as it was; the next online event asks again.
    serviceRegistry.platform.getTestDomain().then(setTestDomain, () => {});
  });
  useEffect(() => {
    start();
    // The controller itself serves as the listener's options: addEventListener reads its `signal`,
    // so abort() in the cleanup removes the listener without a reference to the function.
    const over = new AbortController();
    window.addEventListener("online", () => start(), over);
    return () => over.abort();
  }, []);

  // A missing list counts as empty, so the count and the drawer needn't tell the two apart.
  const devices = terminals.allTerminals ?? [];
  // Branches are gathered under their root, so the count on the first tab is of businesses, not
  // stores: a root with one branch counts once.
  const businesses = businessesOf(stores);
  // It closes by itself when the business is gone.
  const detail = businesses.find(({ root }) => root.id === detailId);
  const waiting = devices.filter(({ status }) => status === "PENDING").length;
  // The count of devices is that of the PENDING ones. At zero the property is left out altogether,
  // so the tab gets no count instead of a 0.
  const tabs: readonly Tab<typeof tab>[] = [
    { id: "BUSINESSES", label: "Negocios", icon: Building2, count: businesses.length },
    {
      id: "TERMINALS",
      label: "Equipos",
      icon: MonitorSmartphone,
      ...(waiting > 0 && { count: waiting }),
    },
    { id: "CATALOG", label: "Catalogo base", icon: LibraryBig },
    { id: "METRICS", label: "Metricas", icon: Activity },
    { id: "ACTIVITY", label: "Actividad", icon: History },
  ];

  // The drawer opens with the devices already at hand and doesn't wait for the refresh.
  function openDetail({ id }: Tenant) {
    setDetailId(id);
    void terminals.refresh();
  }

  // The catalog editor gets the root of each business except mainTenantId, which flatMap drops by
  // returning an empty array. The drawer's key gives each business a fresh drawer, so no state
  // carries over from the one before. Drawer and dialogs stand outside the tab conditions, so
  // changing tabs doesn't close them.
  return (
    <PageContainer>
      <PageHeader
        title="Plataforma Zelto"
        actions={
          <>
            <ActionButton label="Cerrar sesion" variant="secondary" onClick={onLogout} />
            <ActionButton
              label="Registrar negocio"
              icon={Plus}
              onClick={() => setDialog({ kind: "NEW" })}
            />
          </>
        }
      />
      <TabBar tabs={tabs} activeTab={tab} onTabChange={setTab} />
      {tab === "BUSINESSES" && (
        <BusinessesTab
          terminals={terminals}
          isEntering={enter.isRunning}
          onOpenDetail={openDetail}
          onEnter={onEnter}
          onEditModules={(tenant) => setDialog({ kind: "MODULES", tenant })}
          onInviteAdmin={(tenant) => void inviteAdmin.run(tenant)}
          onSetReal={(tenant) => setDialog({ kind: "REAL", tenant })}
          onEnd={(business) => setDialog({ kind: "END", business })}
        />
      )}
      {tab === "TERMINALS" && (
        <TerminalManagementTab terminals={terminals} thisDevice={thisDevice} />
      )}
      {tab === "CATALOG" && (
        <CatalogPackEditor
          businesses={businesses.flatMap(({ root }) => (root.id === mainTenantId ? [] : root))}
        />
      )}
      {tab === "METRICS" && <PlatformMetricsTab />}
      {tab === "ACTIVITY" && <PlatformActivityTab />}
      {detail && (
        <BusinessDrawer
          key={detail.root.id}
          business={detail}
          devices={devices}
          isEntering={enter.isRunning}
          onClose={() => setDetailId(null)}
          onEnter={onEnter}
          onSaveIgvSchedule={(schedule, reason) =>
            actions.saveIgvSchedule(detail.root, schedule, reason)
          }
          onEditModules={() => setDialog({ kind: "MODULES", tenant: detail.root })}
          onRemoveDevice={deviceAdmin.remove}
        />
      )}
      {deviceAdmin.question && (
        <TerminalQuestion question={deviceAdmin.question} onClose={deviceAdmin.close} />
      )}
      {dialog?.kind === "NEW" && (
        <NewTenantDialog testDomain={testDomain} onClose={close} onSave={actions.register} />
      )}
      {dialog?.kind === "MODULES" && (
        <TenantModulesDialog
          tenant={dialog.tenant}
          onClose={close}
          onSave={(modules) => actions.saveModules(dialog.tenant, modules)}
        />
      )}
      {dialog?.kind === "REAL" && (
        <SetRealTenantDialog
          tenant={dialog.tenant}
          testDomain={testDomain}
          onClose={close}
          onConfirm={(taxId, email) => actions.setReal(dialog.tenant, taxId, email)}
        />
      )}
      {dialog?.kind === "TEST_ACCESS" && testDomain && (
        <TestAccessDialog
          tenant={dialog.tenant}
          email={dialog.email}
          testDomain={testDomain}
          onClose={close}
          onSave={(password) => actions.createTestAccess(dialog.tenant.id, dialog.email, password)}
        />
      )}
      {dialog?.kind === "END" && (
        <EndBusinessDialog
          business={dialog.business}
          onClose={close}
          onConfirm={() => actions.end(dialog.business.root)}
        />
      )}
    </PageContainer>
  );
}

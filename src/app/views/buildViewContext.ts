import type { Terminal } from "#access/terminals/cajaRules";
import type { CajaActivation } from "#access/terminals/useCajaActivation";
import type { TerminalControls } from "#access/terminals/useTerminals";
import type { User } from "#core/db/records/user";
import type { ViewId } from "../accessRules/viewRules";
import type { AuthManager } from "../auth/useAuthManager";
import { serviceRegistry } from "../serviceRegistry";
import type { AppData } from "../storeData/useAppData";
import { guardNavigation } from "../widgets/navigationGuard";
import { canOpenView } from "./canOpenView";
import type { ViewContext } from "./viewContext";

interface Frame {
  readonly auth: AuthManager;
  readonly user: User;
  readonly terminal: Terminal;
  readonly terminals: TerminalControls;
  readonly activation: CajaActivation;
  readonly data: AppData;
  readonly onNavigate: (view: ViewId) => void;
  readonly onRequestAddStore: () => void;
  readonly onLogout: () => Promise<void>;
  readonly setHasOpenReception: (hasOpenReception: boolean) => void;
}

export function buildViewContext(frame: Frame): ViewContext {
  const { auth, user, terminal, terminals, activation, data, onNavigate } = frame;
  const { shift, inventory, sales, customers } = data;
  const onBackToApps = () => onNavigate("APPS");
  const reloadTenants = async () => void (await auth.reloadTenants());
  return {
    currentTerminal: terminal,
    terminals,
    activation,

    products: inventory.products,
    rawMaterials: inventory.rawMaterials,
    adjustments: inventory.adjustments,
    sales: sales.sales,
    customers: customers.customers,
    customerPayments: customers.customerPayments,
    currentShift: shift.currentShift,
    mayActAsTill: shift.mayActAsTill,
    isReady: inventory.hasProducts && shift.isShiftKnown,
    hasRecentSales: sales.hasRecentSales,
    hasAllSales: sales.hasAllSales && customers.hasCustomers,

    canOpen: (view) => canOpenView(view, user),
    onNavigate,
    onBackToApps,
    async onLogout() {
      // Whoever has a ticket is told that instead.
      if (sales.hasActiveSale) await frame.onLogout();
      else guardNavigation(() => void frame.onLogout(), "WORKPLACE");
    },
    async onSelectTenant(storeId) {
      await auth.handleSelectTenant(storeId);
      onBackToApps();
    },
    onRequestActivateCaja: () => shift.showCajaBlocked(() => {}),
    onRequestOpenShift() {
      if (!auth.isReadOnly) shift.requestOpenShift();
    },
    onRequestCloseShift: shift.requestCloseShift,
    onRequestCashMovement: shift.requestCashMovement,
    onRequestAddStore: auth.isReadOnly ? undefined : frame.onRequestAddStore,
    onReprintSale: (sale) => void sales.handleReprintSale(sale),
    onRequestChangePayment: sales.setSaleToChangePayment,
    onRequestCancelSale: sales.setSaleToCancel,
    onRecordPayment: (payment) =>
      serviceRegistry.customers.recordCustomerPayment(payment, shift.currentShift),
    onUserUpdated: auth.refreshCurrentUser,
    async onSaveTenant(changes) {
      await serviceRegistry.tenants.saveTenant(auth.currentTenantId, changes);
      await reloadTenants();
    },
    reloadTenants,
    setHasActiveSale: sales.setHasActiveSale,
    setHasOpenReception: frame.setHasOpenReception,

    reloadProducts: inventory.reloadProducts,
    reloadInventory: inventory.reloadInventory,
    reloadShift: shift.reloadShift,
  };
}

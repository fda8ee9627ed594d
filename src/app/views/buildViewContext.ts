import type { Terminal } from "#access/terminals/cajaRules";
import type { ViewId } from "../accessRules/viewRules";
import type { AuthManager } from "../auth/useAuthManager";
import { guardNavigation } from "../lifecycle/navigationGuard";
import type { AppData } from "../managers/useAppData";
import { serviceRegistry } from "../serviceRegistry";
import { sendThen } from "./sendThen";
import type { ViewContext } from "./viewContext";

interface Frame {
  readonly auth: AuthManager;
  readonly terminal: Terminal;
  readonly data: AppData;
  readonly onNavigate: (view: ViewId) => void;
  readonly onLogout: () => Promise<void>;
}

export function buildViewContext(frame: Frame): ViewContext {
  const { auth, terminal, data, onNavigate } = frame;
  const { shift, inventory, sales, customers } = data;
  const onBackToApps = () => onNavigate("APPS");
  const reloadTenants = async () => void (await auth.reloadTenants());
  return {
    currentTerminal: terminal,

    products: inventory.products,
    rawMaterials: inventory.rawMaterials,
    adjustments: inventory.adjustments,
    sales: sales.sales,
    customers: customers.customers,
    customerPayments: customers.customerPayments,
    currentShift: shift.currentShift,
    isReady: inventory.hasProducts && shift.isShiftKnown,
    hasRecentSales: sales.hasRecentSales,
    hasAllSales: sales.hasAllSales && customers.hasCustomers,

    onNavigate,
    onBackToApps,
    async onLogout() {
      // Whoever has a ticket is told that instead.
      if (sales.hasActiveSale) await frame.onLogout();
      else guardNavigation(() => void frame.onLogout());
    },
    async onSelectTenant(storeId) {
      await auth.handleSelectTenant(storeId);
      onBackToApps();
    },
    onRequestOpenShift() {
      if (!auth.isReadOnly) shift.requestOpenShift();
    },
    onRequestCloseShift: (yape, card) => shift.requestCloseShift({ yape, card }),
    onRequestCashMovement: shift.requestCashMovement,
    onReprintSale: (sale) => void sales.handleReprintSale(sale),
    onRequestChangePayment: sales.setSaleToChangePayment,
    onRequestCancelSale: sales.setSaleToCancel,
    onRecordPayment: (payment) =>
      serviceRegistry.customers.recordCustomerPayment(payment, shift.currentShift),
    onUserUpdated: auth.refreshCurrentUser,
    async onSaveTenant(changes) {
      await serviceRegistry.tenants.saveTenant(auth.currentTenantId, changes);
      await sendThen(reloadTenants)();
    },
    reloadTenants,
    setHasActiveSale: sales.setHasActiveSale,

    reloadProducts: inventory.reloadProducts,
    reloadInventory: inventory.reloadInventory,
    reloadShift: shift.reloadShift,
  };
}

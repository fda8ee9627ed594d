import type { Terminal } from "#access/terminals/cajaRules";
import type { ViewId } from "../accessRules/viewRules";
import type { AuthManager } from "../auth/useAuthManager";
import type { AppData } from "../managers/useAppData";
import type { ViewContext } from "./viewContext";

interface Frame {
  readonly auth: AuthManager;
  readonly terminal: Terminal;
  readonly data: AppData;
  readonly onNavigate: (view: ViewId) => void;
  readonly onRequestAddStore: () => void;
  readonly onLogout: () => Promise<void>;
}

export function buildViewContext(frame: Frame): ViewContext {
  const { auth, terminal, data, onNavigate, onLogout } = frame;
  const { shift, inventory, sales, customers } = data;
  const onBackToApps = () => onNavigate("APPS");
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
    hasAllSales: sales.hasAllSales,

    onNavigate,
    onBackToApps,
    onLogout,
    async onSelectTenant(storeId) {
      await auth.handleSelectTenant(storeId);
      onBackToApps();
    },
    onRequestOpenShift() {
      if (!auth.isReadOnly) shift.requestOpenShift();
    },
    onRequestCloseShift: (yape, card) => shift.requestCloseShift({ yape, card }),
    onRequestCashMovement: shift.requestCashMovement,
    onRequestAddStore: auth.isReadOnly ? undefined : frame.onRequestAddStore,
    onReprintSale: (sale) => void sales.handleReprintSale(sale),
    onRequestChangePayment: sales.setSaleToChangePayment,
    onRequestCancelSale: sales.setSaleToCancel,
    onUserUpdated: auth.refreshCurrentUser,
    setHasActiveSale: sales.setHasActiveSale,

    reloadProducts: inventory.reloadProducts,
    reloadInventory: inventory.reloadInventory,
    reloadShift: shift.reloadShift,
  };
}

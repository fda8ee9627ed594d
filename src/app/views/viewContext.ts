import type { Terminal } from "#access/terminals/cajaRules";
import type { CajaActivation } from "#access/terminals/useCajaActivation";
import type { TerminalControls } from "#access/terminals/useTerminals";
import type { TenantChanges } from "#admin/settings/settingsFormRules";
import type { DeclaredTotals } from "#cash/shiftFigureRules";
import type { CashShift } from "#core/db/records/cashShift";
import type { Customer, CustomerPayment } from "#core/db/records/customer";
import type { TenantId } from "#core/db/records/ids";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { Sale } from "#core/db/records/sale";
import type { StockAdjustment } from "#core/db/records/stock";
import type { NewCustomerPayment } from "#customers/customerService";
import type { ViewId } from "../accessRules/viewRules";

/** What the frame holds for every module: the store's records, this register, and what a screen may ask for. */
export interface ViewContext {
  readonly currentTerminal: Terminal;
  /** Every device of the business, and what can be done to it. */
  readonly terminals: TerminalControls;
  readonly activation: CajaActivation;

  readonly products: readonly Product[];
  readonly rawMaterials: readonly RawMaterial[];
  readonly adjustments: readonly StockAdjustment[];
  readonly sales: readonly Sale[];
  readonly customers: readonly Customer[];
  readonly customerPayments: readonly CustomerPayment[];
  readonly currentShift: CashShift | null;
  /** Can this person open a drawer on this device? */
  readonly mayActAsTill: boolean;
  /** Products and shift were read. */
  readonly isReady: boolean;
  /** `sales` holds the last days / the whole history, and customers and payments are here: nobody sees half a debt. */
  readonly hasRecentSales: boolean;
  readonly hasAllSales: boolean;

  /** Is there such a module, and may this person open it here? */
  readonly canOpen: (view: ViewId) => boolean;
  readonly onNavigate: (view: ViewId) => void;
  readonly onBackToApps: () => void;
  readonly onLogout: () => Promise<void>;
  readonly onSelectTenant: (storeId: TenantId) => Promise<void>;
  /** Says that this device is no cash register, and offers to make one of it. */
  readonly onRequestActivateCaja: () => void;
  readonly onRequestOpenShift: () => void;
  readonly onRequestCloseShift: (declared: DeclaredTotals) => void;
  readonly onRequestCashMovement: () => void;
  /** Absent for whoever only looks. */
  readonly onRequestAddStore: (() => void) | undefined;
  readonly onReprintSale: (sale: Sale) => void;
  readonly onRequestChangePayment: (sale: Sale) => void;
  readonly onRequestCancelSale: (sale: Sale) => void;
  /** Takes money for what a customer owes; cash goes into the drawer that is open here. */
  readonly onRecordPayment: (payment: NewCustomerPayment) => Promise<void>;
  readonly onUserUpdated: () => Promise<void>;
  /** Changes these settings of the store, and nothing else of its record. */
  readonly onSaveTenant: (changes: TenantChanges) => Promise<void>;
  /** For what a service changed about a store. */
  readonly reloadTenants: () => Promise<void>;
  /** Tells that the ticket holds products: nobody signs out or reloads the page then. */
  readonly setHasActiveSale: (hasActiveSale: boolean) => void;
  /** Tells that goods are being received: who signs out, goes to another store or reloads the page is asked first. */
  readonly setHasOpenReception: (hasOpenReception: boolean) => void;

  // What is stored shows by itself. These resolve once the lists hold it, and never fail.
  readonly reloadProducts: () => Promise<void>;
  readonly reloadInventory: () => Promise<void>;
  readonly reloadShift: () => Promise<void>;
}

import { CajaBlockedDialog } from "#access/terminals/CajaBlockedDialog";
import type { CajaActivation } from "#access/terminals/useCajaActivation";
import type { AuthManager } from "../auth/useAuthManager";
import type { SalesManager } from "../managers/useSalesManager";
import type { ShiftManager } from "../managers/useShiftManager";
import { serviceRegistry } from "../serviceRegistry";
import { LazyDialog } from "../views/LazyDialog";
import { lazyPart } from "../views/lazyPart";
import type { ViewContext } from "../views/viewContext";
import { ActiveSaleWarning, OpenShiftWarning } from "./LogoutWarnings";

const openShiftModal = lazyPart(
  () => import("#cash/opening/OpenShiftModal"),
  (file) => file.OpenShiftModal,
);
const closeShiftModal = lazyPart(
  () => import("#cash/closing/CloseShiftModal"),
  (file) => file.CloseShiftModal,
);
const shiftReportModal = lazyPart(
  () => import("#cash/zReport/ShiftReportReceiptModal"),
  (file) => file.ShiftReportReceiptModal,
);
const receiptModal = lazyPart(
  () => import("#documents/receiptDialog/ThermalReceiptModal"),
  (file) => file.ThermalReceiptModal,
);

/** The till can't wait for them: they are fetched before anything else that isn't needed yet. */
export const tillDialogs = [openShiftModal, closeShiftModal, receiptModal, shiftReportModal];

interface GlobalModalsProps {
  auth: AuthManager;
  context: ViewContext;
  shift: ShiftManager;
  sales: SalesManager;
  activation: CajaActivation;
}

/** The dialogs that any screen can open. */
export function GlobalModals({ auth, context, shift, sales, activation }: GlobalModalsProps) {
  const { currentUser, currentTenant, currentTenantId, currentTerminal, currentShift } = context;
  const { openDialog, closeDialog, completedShiftReport, prefilledAuditClosing } = shift;
  const isDualCurrency = currentTenant?.enableDualCurrency === true;

  return (
    <>
      <LazyDialog
        part={openShiftModal}
        isOpen={openDialog === "OPEN_SHIFT"}
        approvals={serviceRegistry.approvals}
        cashierId={currentUser.id}
        cashierName={currentUser.name}
        cashierRole={currentUser.role}
        terminalId={currentTerminal.id}
        terminalName={currentTerminal.deviceName}
        tenantId={currentTenantId}
        openingReference={shift.openingReference}
        onClose={closeDialog}
        onConfirmOpen={shift.handleConfirmOpenShift}
      />
      {currentShift && (
        <LazyDialog
          key={currentShift.id}
          part={closeShiftModal}
          isOpen={openDialog === "CLOSE_SHIFT"}
          shifts={serviceRegistry.shifts}
          shift={currentShift}
          isDualCurrency={isDualCurrency}
          initialActualYape={prefilledAuditClosing?.yape}
          initialActualCard={prefilledAuditClosing?.card}
          onClose={closeDialog}
          onConfirmClose={shift.handleConfirmCloseShift}
        />
      )}
      {completedShiftReport && (
        <LazyDialog
          part={shiftReportModal}
          isOpen
          shift={completedShiftReport}
          tenant={currentTenant}
          onClose={shift.closeShiftReport}
        />
      )}
      <LazyDialog
        part={receiptModal}
        isOpen={sales.saleToReprint !== null}
        sale={sales.saleToReprint}
        tenant={currentTenant}
        onClose={() => sales.setSaleToReprint(null)}
      />
      {openDialog === "CAJA_BLOCKED" && (
        <CajaBlockedDialog activation={activation} onClose={closeDialog} />
      )}
      {auth.showActiveSaleLogoutWarning && <ActiveSaleWarning onClose={auth.hideLogoutWarning} />}
      {auth.showOpenShiftLogoutWarning && (
        <OpenShiftWarning
          shift={currentShift}
          onClose={auth.hideLogoutWarning}
          onCloseShift={() => {
            auth.hideLogoutWarning();
            shift.requestCloseShift(null);
          }}
          onForceLogout={currentUser.role === "SUPERADMIN" ? auth.handleForceLogout : null}
        />
      )}
    </>
  );
}

import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ExportExcelButton } from "#documents/excelExport/ExportExcelButton";
import { canExportAllStores } from "#documents/excelExport/exportScopeRules";
import { cashClosingExportDefinition, loadCashClosingRows } from "./cashClosingExport";
import { cashMovementsExportDefinition, loadCashMovementEntries } from "./cashMovementsExport";

/** What was counted at each close, next to what the system expected. */
export function CashClosingExportButton() {
  const { user, store } = useSession();
  if (!store) return null;
  return (
    <ExportExcelButton
      definition={cashClosingExportDefinition}
      canChooseAllStores={canExportAllStores(user)}
      load={(scope, range) =>
        loadCashClosingRows(serviceRegistry.audit, { user, store, scope }, range)
      }
    />
  );
}

/** What was put into the drawers and taken out of them. */
export function CashMovementsExportButton() {
  const { user, store } = useSession();
  if (!store) return null;
  return (
    <ExportExcelButton
      label="Movimientos a Excel"
      definition={cashMovementsExportDefinition}
      canChooseAllStores={canExportAllStores(user)}
      load={(scope, range) =>
        loadCashMovementEntries(serviceRegistry.audit, { user, store, scope }, range)
      }
    />
  );
}

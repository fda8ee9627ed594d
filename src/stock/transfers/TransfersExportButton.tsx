/*
 * Offers the Excel export of transfers once the session has a store, and nothing before that. The
 * data is loaded only through the callback, with the scope and range that the export button hands
 * to it.
 */
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ExportExcelButton } from "#documents/excelExport/ExportExcelButton";
import { canExportAllStores } from "#documents/excelExport/exportScopeRules";
import { loadTransfersForExport, transfersExportDefinition } from "./transfersExport";

export function TransfersExportButton() {
  const { user, store, stores } = useSession();
  if (!store) return null;
  return (
    <ExportExcelButton
      definition={transfersExportDefinition}
      canChooseAllStores={canExportAllStores(user)}
      load={(scope, range) =>
        loadTransfersForExport(serviceRegistry.transfers, { user, store, scope }, stores, range)
      }
    />
  );
}

import { Sheet } from "lucide-react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { businessDisplayName, storeDisplayName } from "#app/widgets/displayNameRules";
import { showToast } from "#app/widgets/toasts";
import { useAction } from "#app/widgets/useAction";
import { limaDate } from "#core/calendar";
import { saveWorkbookFile } from "#documents/workbook/saveWorkbookFile";
import { auditPeriodLabels, buildAuditWorkbook, type ExportedSection } from "./auditWorkbook";
import type { AuditHubData } from "./useAuditHubData";

interface SectionExportButtonProps {
  section: ExportedSection;
  hub: AuditHubData;
}

/** Makes a workbook of what a section lists. */
export function SectionExportButton({ section, hub }: SectionExportButtonProps) {
  const { store } = useSession();
  const selectedStore = hub.allStores.find(({ id }) => id === hub.selectedStoreId);
  const exporting = useAction(async () => {
    const generatedAt = new Date();
    const { file, workbook } = buildAuditWorkbook(section, hub, {
      business: businessDisplayName(store, "Mi negocio"),
      store: storeDisplayName(selectedStore, "Todas las tiendas"),
      period: auditPeriodLabels[hub.dateFilter],
      generatedAt,
    });
    try {
      await saveWorkbookFile(workbook, `${file}_${limaDate(generatedAt)}.xlsx`);
    } catch (cause) {
      console.error("No se pudo generar el Excel:", cause);
      showToast("No se pudo generar el Excel. Intenta de nuevo.", "ERROR");
    }
  });
  return (
    <ActionButton
      label="Exportar a Excel"
      icon={Sheet}
      variant="secondary"
      animated
      isBusy={exporting.isRunning}
      onClick={exporting.run}
    />
  );
}

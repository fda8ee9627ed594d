import { Sheet } from "lucide-react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { businessDisplayName } from "#app/widgets/displayNameRules";
import { showToast } from "#app/widgets/toasts";
import { useAction } from "#app/widgets/useAction";
import type { Sale } from "#core/db/records/sale";
import { exportSalesWorkbook } from "./salesWorkbook";

/** Makes a workbook of the sales that are listed, those of the other pages too. */
export function FiscalReportButton({ sales }: { sales: readonly Sale[] }) {
  const { store } = useSession();
  const exporting = useAction(async () => {
    const business = businessDisplayName(store, "Mi negocio");
    try {
      const outcome = await exportSalesWorkbook(sales, { business, report: "Reporte de ventas" });
      if (outcome !== "cancelled") showToast("Excel de ventas generado y descargado");
    } catch (cause) {
      console.error("No se pudo generar el Excel de ventas:", cause);
      showToast("No se pudo generar el Excel de ventas. Intenta de nuevo.", "ERROR");
    }
  });
  return (
    <ActionButton
      label="Exportar reporte fiscal (Excel/TXT SUNAT)"
      title="Descargar reporte fiscal de ventas en formato CSV / Excel compatible SUNAT"
      icon={Sheet}
      variant="secondary"
      size="sm"
      onClick={exporting.run}
      isBusy={exporting.isRunning}
    />
  );
}

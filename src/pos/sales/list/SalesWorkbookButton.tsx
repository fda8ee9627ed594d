import { Sheet } from "lucide-react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { businessDisplayName, storeDisplayName } from "#app/widgets/displayNameRules";
import { showToast } from "#app/widgets/toasts";
import { useAction } from "#app/widgets/useAction";
import type { Sale } from "#core/db/records/sale";
import { exportSalesWorkbook } from "./salesWorkbook";

interface SalesWorkbookButtonProps {
  sales: readonly Sale[];
  /** What the workbook calls itself, and the time it is about. */
  report: string;
  period?: string | undefined;
  filePrefix?: string | undefined;
  label: string;
  title?: string | undefined;
  size?: "sm" | "md" | undefined;
}

/** Makes a workbook of the sales that are shown, those of the other pages too. */
export function SalesWorkbookButton(props: SalesWorkbookButtonProps) {
  const { sales, report, period, filePrefix, ...button } = props;
  const { store } = useSession();
  const exporting = useAction(async () => {
    const business = businessDisplayName(store, "Mi negocio");
    const sheetTitle = {
      business,
      store: storeDisplayName(store, "Tienda actual"),
      report,
      period,
    };
    try {
      const outcome = await exportSalesWorkbook(sales, sheetTitle, filePrefix);
      if (outcome !== "cancelled") showToast("Excel de ventas generado y descargado");
    } catch (cause) {
      console.error("No se pudo generar el Excel de ventas:", cause);
      showToast("No se pudo generar el Excel de ventas. Intenta de nuevo.", "ERROR");
    }
  });
  return (
    <ActionButton
      {...button}
      icon={Sheet}
      variant="secondary"
      onClick={exporting.run}
      isBusy={exporting.isRunning}
    />
  );
}

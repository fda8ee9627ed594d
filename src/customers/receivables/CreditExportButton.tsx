import { useSession } from "#app/session";
import type { CustomerPayment } from "#core/db/records/customer";
import type { Sale } from "#core/db/records/sale";
import { ExportExcelButton } from "#documents/excelExport/ExportExcelButton";
import { creditMovementsExport, creditMovementsRows } from "./creditMovementsExport";
import { receivablesExport, receivablesOf } from "./receivablesExport";
import type { CreditData } from "./useCreditData";

interface CreditExportButtonProps {
  view: "RECEIVABLE" | "HISTORY";
  credit: CreditData;
  sales: readonly Sale[];
  payments: readonly CustomerPayment[];
}

/** What is owed now, or what was taken and paid in a period. */
export function CreditExportButton({ view, credit, sales, payments }: CreditExportButtonProps) {
  const { storeId } = useSession();
  return view === "RECEIVABLE" ? (
    <ExportExcelButton
      key={view}
      definition={receivablesExport}
      load={async () => receivablesOf(credit)}
    />
  ) : (
    <ExportExcelButton
      key={view}
      definition={creditMovementsExport}
      load={async (_scope, range) =>
        creditMovementsRows(sales, payments, credit.names, storeId, range)
      }
    />
  );
}

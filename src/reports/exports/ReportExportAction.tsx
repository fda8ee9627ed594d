import { serviceRegistry } from "#app/serviceRegistry";
import type { Soles } from "#core/db/money/cents";
import { mapInTurns } from "#core/inTurns";
import { ExportExcelButton } from "#documents/excelExport/ExportExcelButton";
import type { ExportRange } from "#documents/excelExport/exportPeriodRules";
import { readServiceLineCosts } from "../metrics/useServiceLineCosts";
import { lossesWithin, salesThatCount } from "../reportRecordRules";
import type { ReportData } from "../reportService";
import { saleFigures } from "../saleFigureRules";
import type { Reports } from "../useReports";
import { costsProfitExport } from "./costsProfitExport";
import { grossSalesExport } from "./grossSalesExport";
import { paymentFlowExport } from "./paymentFlowExport";
import { productRankingExport } from "./productRankingExport";
import { wasteExport } from "./wasteExport";

interface ReportExportActionProps {
  reports: Reports;
  /** The records of the store that somebody works for. */
  own: ReportData;
}

/** The workbook of the open report, of the store on the screen and a month or year to choose. */
export function ReportExportAction({ reports, own }: ReportExportActionProps) {
  const { activeSubModule, selectedBranchId, currentStoreId, data, selectedBranch } = reports;
  const spanOf = ({ from, to }: ExportRange) => ({
    from: from.toISOString(),
    until: to.toISOString(),
  });

  async function read(range: ExportRange): Promise<ReportData> {
    if (!reports.isConsultingOtherBranch) return own;
    const span = spanOf(range);
    return serviceRegistry.reports.getBranchReportData(selectedBranchId, currentStoreId, span);
  }

  const products = new Map(data.products.map((product) => [product.id, product]));
  const serviceCosts = new Map<string, Soles>();

  async function loadSales(range: ExportRange) {
    const found = await read(range);
    // The screen may still wait for those of another store.
    for (const product of found.products) products.set(product.id, product);
    const sales = salesThatCount(found.sales, spanOf(range));
    const costs = await readServiceLineCosts(selectedBranchId, sales);
    for (const [lineId, cost] of costs) serviceCosts.set(lineId, cost);
    await mapInTurns(sales, saleFigures); // from here on they are known, and the sheets are quick
    return sales;
  }

  if (activeSubModule === "WASTE_ANALYSIS") {
    return (
      <ExportExcelButton
        definition={wasteExport}
        load={async (_scope, range) => lossesWithin((await read(range)).adjustments, spanOf(range))}
        storeOnScreen={selectedBranch}
      />
    );
  }
  const definition = {
    GROSS_SALES: () => grossSalesExport,
    COSTS_PROFIT: () => costsProfitExport(products, serviceCosts),
    PAYMENT_FLOW: () => paymentFlowExport,
    PRODUCT_RANKING_DAYS: () => productRankingExport(products),
  }[activeSubModule]();
  return (
    <ExportExcelButton
      definition={definition}
      load={(_scope, range) => loadSales(range)}
      storeOnScreen={selectedBranch}
    />
  );
}

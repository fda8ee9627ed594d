import type { AccountingPeriod } from "./accountingPeriodRules";
import type { AccountingDownloads } from "./useAccountingDownloads";

/** What every tab of the screen gets. */
export interface PeriodViewProps {
  period: AccountingPeriod;
  downloads: AccountingDownloads;
}

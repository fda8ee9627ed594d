import { useMemo } from "react";
import { hasModulePermission } from "#admin/modules/modulePermissionRules";
import { useSession } from "#app/session";
import { buildCustomerLedgers } from "#customers/ledger/ledgerRules";
import { summarizeReceivables } from "#customers/ledger/receivablesRules";
import { effectiveOverdueDays } from "#customers/overdueDaysRules";
import type { ViewContext } from "../views/viewContext";

/** How many customers have owed for too long, as far as this person may know. */
export function useOverdueFiadosCount(
  context: Pick<ViewContext, "customers" | "sales" | "customerPayments" | "hasAllSales">,
): number {
  const { customers, sales, customerPayments, hasAllSales } = context;
  const { user, store } = useSession();
  const overdueDays = effectiveOverdueDays(store?.creditOverdueDays);
  const isShown = hasModulePermission(user, "FIADOS");
  return useMemo(() => {
    if (!isShown || !hasAllSales) return 0;
    const debts = buildCustomerLedgers(customers, sales, customerPayments).map(
      ({ customer, ledger }) => ({ id: customer.id, name: customer.name, ledger }),
    );
    return summarizeReceivables(debts, overdueDays, new Date().toISOString()).overdueCount;
  }, [isShown, hasAllSales, customers, sales, customerPayments, overdueDays]);
}

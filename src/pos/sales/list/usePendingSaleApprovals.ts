import { useLiveQuery } from "dexie-react-hooks";
import { serviceRegistry } from "#app/serviceRegistry";
import type { SaleId, TenantId } from "#core/db/records/ids";

const none: ReadonlySet<SaleId> = new Set();

/** The sales for whose correction somebody waits for an administrator's yes. */
export function usePendingSaleApprovals(storeId: TenantId | undefined): ReadonlySet<SaleId> {
  const pending = useLiveQuery(async () => {
    const requests = await serviceRegistry.approvals.getPendingRequests(storeId ? [storeId] : []);
    const saleIds = requests
      .filter(({ action }) => action === "CANCEL_SALE" || action === "CHANGE_PAYMENT")
      .map(({ payload }) => payload.saleId);
    return new Set(saleIds.filter((id): id is SaleId => typeof id === "string"));
  }, [storeId]);
  return pending ?? none;
}

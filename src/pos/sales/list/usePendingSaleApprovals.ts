import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { SaleId } from "#core/db/records/ids";

const none: ReadonlySet<SaleId> = new Set();

/** The sales for whose correction somebody waits for an administrator's yes. */
export function usePendingSaleApprovals(): ReadonlySet<SaleId> {
  const { storeId } = useSession();
  const pending = useLiveQuery(async () => {
    const requests = await serviceRegistry.approvals.getPendingRequests([storeId]);
    const saleIds = requests
      .filter(({ action }) => action === "CANCEL_SALE" || action === "CHANGE_PAYMENT")
      .map(({ payload }) => payload.saleId);
    return new Set(saleIds.filter((id): id is SaleId => typeof id === "string"));
  }, [storeId]);
  return pending ?? none;
}

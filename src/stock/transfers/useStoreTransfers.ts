import { useDeferredValue, useMemo, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { TenantId } from "#core/db/records/ids";
import type { StoreTransfer, TransferStatus } from "#core/db/records/transfer";
import { filterTransfers, transferKpis } from "./transferRules";

export type TransferFilter = TransferStatus | "ALL";

/** The transfers of the business, and which of them the list shows. */
export function useStoreTransfers() {
  const { store, storeId } = useSession();
  const rootId = store?.parentTenantId || storeId;
  const [attempt, setAttempt] = useState(1);
  const read = useLiveQuery(() => readTransfers(rootId), [rootId, attempt]);
  const transfers = read?.transfers ?? noTransfers;

  const [searchQuery, setSearchQuery] = useState("");
  const [statusFilter, setStatusFilter] = useState<TransferFilter>("ALL");
  const search = useDeferredValue(searchQuery); // a long list may follow a little later than the field
  const shown = useMemo(
    () => filterTransfers(transfers, search, statusFilter),
    [transfers, search, statusFilter],
  );
  const kpis = useMemo(() => transferKpis(transfers), [transfers]);

  return {
    isLoading: read === undefined,
    hasFailed: read?.hasFailed === true,
    retry: () => setAttempt(attempt + 1),
    kpis,
    shown,
    listKey: `${statusFilter} ${search}`,
    searchQuery,
    setSearchQuery,
    statusFilter,
    setStatusFilter,
  };
}

const noTransfers: readonly StoreTransfer[] = [];

async function readTransfers(rootId: TenantId) {
  try {
    return { transfers: await serviceRegistry.transfers.getTransfers(rootId), hasFailed: false };
  } catch (error) {
    console.error("Error cargando traslados:", error);
    return { transfers: noTransfers, hasFailed: true };
  }
}

import { useMemo } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { type SoldOutKey, soldOutProductIds } from "./soldOutRules";

/** What is sold out in the store, as it changes on any device. */
export function useSoldOutMarks(): ReadonlySet<SoldOutKey> {
  const { storeId } = useSession();
  const rows = useLiveQuery(
    () => serviceRegistry.soldOut.list({ tenantId: storeId, storeId }).catch(() => []),
    [storeId],
  );
  return useMemo(() => soldOutProductIds(rows ?? []), [rows]);
}

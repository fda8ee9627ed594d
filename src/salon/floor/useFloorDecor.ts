import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { FloorDecor } from "#core/db/records/salon";

/** What stands on the floor besides tables. Only the plan shows it: elsewhere nothing is read. */
export function useFloorDecor(isWanted: boolean): readonly FloorDecor[] {
  const { storeId } = useSession();
  const decor = useLiveQuery(
    () =>
      isWanted
        ? serviceRegistry.salonFloor.getDecor({ tenantId: storeId, storeId }).catch(() => nothing)
        : nothing,
    [storeId, isWanted],
  );
  return decor ?? nothing;
}

const nothing: readonly FloorDecor[] = [];

import { chainStoreIds } from "#admin/stores/storeScopeRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { TenantId } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";
import { supervisorCandidates } from "./goalRules";

/** Who may answer for the goal of a store: the people of all stores of the business. Undefined while they are read. */
export function useSupervisorCandidates(storeId: TenantId): readonly User[] | undefined {
  const { stores } = useSession();
  const people = useLiveQuery(async () => {
    try {
      return await serviceRegistry.users.getUsersByTenants(chainStoreIds(storeId, stores));
    } catch (error) {
      console.error("Error cargando usuarios para meta:", error);
      return [];
    }
  }, [storeId, stores]);
  return people && supervisorCandidates(people);
}

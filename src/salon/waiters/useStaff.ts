import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { User } from "#core/db/records/user";

/** Everybody who works for the store; nobody while they are read, or when they can't be. */
export function useStaff(): readonly User[] {
  const { storeId } = useSession();
  const staff = useLiveQuery(
    () => serviceRegistry.users.getUsersByTenant(storeId).catch(() => nobody),
    [storeId],
  );
  return staff ?? nobody;
}

const nobody: readonly User[] = [];

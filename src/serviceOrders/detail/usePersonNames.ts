import { useSession } from "#app/session";
import type { UserId } from "#core/db/records/ids";
import type { ServiceOrderDetailData } from "./useServiceOrderDetail";

/** Who did something to the order. Somebody of another store has no name here. */
export function usePersonNames({ userNames }: Pick<ServiceOrderDetailData, "userNames">) {
  const { user } = useSession();
  return (id: UserId): string => userNames.get(id) ?? (id === user.id ? user.name : "Usuario");
}

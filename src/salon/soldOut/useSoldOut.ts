import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useAction } from "#app/widgets/useAction";
import type { UserId } from "#core/db/records/ids";
import type { SoldOutKey } from "./soldOutRules";
import { useSoldOutMarks } from "./useSoldOutMarks";

export type SoldOut = ReturnType<typeof useSoldOut>;

/** What is sold out, and what marks a dish or takes the mark back, in somebody's name. */
export function useSoldOut(actorId: UserId) {
  const { storeId } = useSession();
  const marked = useSoldOutMarks();
  const change = useAction(async (productId: SoldOutKey, soldOut: boolean) => {
    const mark = { productId, soldOut, actorId, now: new Date().toISOString() };
    await serviceRegistry.soldOut.setSoldOut({ tenantId: storeId, storeId }, mark);
  }, "No se pudo guardar el cambio");
  return { marked, setSoldOut: change.run, error: change.error };
}

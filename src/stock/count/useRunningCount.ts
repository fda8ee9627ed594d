/*
 * Reads the open count of the session's store after mounting and keeps it in state, wrapped in a
 * `RunningCount`. Another store or user name starts the read again.
 */
import { useEffect, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { allItemsCountScope } from "./countScopeRules";
import type { OpenCount } from "./countService";
import { RunningCount } from "./runningCount";

/** The store's count as this device has kept it, or a new one. Null while it is read. */
export function useRunningCount(): RunningCount | null {
  const { storeId, user } = useSession();
  const [count, setCount] = useState<RunningCount | null>(null);

  useEffect(() => {
    // A read can finish after the store changed or the screen closed; this flag then keeps its
    // result out of the state.
    let isGone = false;
    const { counts } = serviceRegistry;
    const open = ({ details, entries }: OpenCount) => {
      const usual = { scope: allItemsCountScope, auditorName: user.name };
      if (!isGone) {
        setCount(new RunningCount(counts, storeId, { details: details ?? usual, entries }));
      }
    };
    // A failed read still ends in a usable count: it has no `details`, so `usual` fills in the
    // scope of all items and the user's name.
    counts.readOpenCount(storeId).then(open, (error: unknown) => {
      console.error("Error cargando inventario físico:", error);
      open({ entries: new Map() });
    });
    return () => {
      isGone = true;
    };
  }, [storeId, user.name]);

  return count;
}

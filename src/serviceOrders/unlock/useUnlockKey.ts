import { useEffect } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";

/** Whoever works here can read the codes of devices without a connection, too. */
export function useUnlockKey(): void {
  const { storeId, isReadOnly } = useSession();
  useEffect(() => {
    if (isReadOnly) return;
    const prepare = () =>
      void serviceRegistry.unlockKeys
        .prepare(storeId)
        .catch((cause: unknown) => console.error("[desbloqueo]", cause));
    prepare();
    window.addEventListener("online", prepare);
    return () => window.removeEventListener("online", prepare);
  }, [storeId, isReadOnly]);
}

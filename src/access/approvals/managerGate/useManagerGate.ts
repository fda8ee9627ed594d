import { useEffect, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import type { UserId } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";

const { managerGate } = serviceRegistry;

/** A manager of this store who comes over and types his password. */
export function useManagerGate(isNeeded = true) {
  const { store, storeId } = useSession();
  const [managers, setManagers] = useState<readonly User[]>([]);
  const [loading, setLoading] = useState<"BUSY" | "DONE" | "FAILED">("BUSY");
  const [chosenId, setChosenId] = useState<UserId>("");
  const [password, setPassword] = useState("");
  const [isLocked, setIsLocked] = useState(() => managerGate.isLocked());
  const manager = managers.find(({ id }) => id === chosenId) ?? managers[0];

  useEffect(() => {
    if (!isNeeded) return;
    let isOver = false;
    managerGate.listManagers(storeId, store).then(
      (found) => {
        if (isOver) return;
        setManagers(found);
        setLoading("DONE");
      },
      (error: unknown) => {
        console.error("[encargados]", error);
        if (!isOver) setLoading("FAILED");
      },
    );
    return () => {
      isOver = true;
    };
  }, [isNeeded, storeId, store]);

  return {
    managers,
    loading,
    manager,
    chooseManager: setChosenId,
    password,
    setPassword,
    /** After too many wrong passwords. */
    isLocked,
    /** Answers who said yes. Fails with the sentence to show. */
    async authorize(): Promise<UserId> {
      if (!manager) throw new Error("No hay un encargado que pueda autorizar en esta tienda");
      try {
        await managerGate.authorize(manager, password);
      } finally {
        setIsLocked(managerGate.isLocked());
      }
      return manager.id;
    },
  };
}

export type ManagerGate = ReturnType<typeof useManagerGate>;

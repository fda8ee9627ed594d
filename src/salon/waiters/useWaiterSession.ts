import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import type { UserId } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";
import { readStored, removeStored, writeStored } from "#core/device/browserStorage";
import { useStaff } from "./useStaff";
import { identifyWaiter } from "./waiterIdentification";

export interface WaiterSession {
  /** On whose behalf the salon works: the waiter who stepped in, else whoever is signed in. */
  readonly actor: User;
  /** Somebody has a PIN to step in with. */
  readonly hasWaiters: boolean;
  readonly isSwitched: boolean;
  /** Whether this device knows the PIN of anybody else: a waiter's own has only his. */
  readonly canSwitch: boolean;
  /** Lets the waiter with this PIN step in. Fails with the sentence to show. */
  readonly identify: (pin: string) => Promise<void>;
  readonly stepOut: () => void;
}

/** The waiter who serves on a device that somebody else is signed in on. Lasts as long as the window. */
export function useWaiterSession(): WaiterSession {
  const { user, storeId } = useSession();
  const waiters = useStaff().filter(
    ({ role, waiterPinHash }) => role === "WAITER" && waiterPinHash,
  );
  const key = `zelto.salon.activeWaiter.${storeId}.${user.id}`;
  const [waiterId, setWaiterId] = useState<UserId | null>(() => readStored("sessionStorage", key));
  const actor = waiters.find(({ id }) => id === waiterId) ?? user;

  return {
    actor,
    hasWaiters: waiters.length > 0,
    isSwitched: actor.id !== user.id,
    canSwitch: waiters.some(({ id }) => id !== user.id),
    async identify(pin) {
      const answer = await identifyWaiter(pin, () =>
        serviceRegistry.users.getUsersByTenant(storeId),
      );
      if (!answer.ok) throw new Error(answer.error);
      setWaiterId(answer.value.id);
      writeStored("sessionStorage", key, answer.value.id);
    },
    stepOut() {
      setWaiterId(null);
      removeStored("sessionStorage", key);
    },
  };
}

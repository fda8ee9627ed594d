import { useEffect, useEffectEvent } from "react";
import type { UserId } from "#core/db/records/ids";
import { currentSessionUserId } from "./localSession";

const checkEveryMs = 30_000;

interface SessionWatch {
  /** Nobody is watched while it is null. */
  readonly userId: UserId | null;
  /** Resolves when the person can be interrupted: not in the middle of a ticket. */
  readonly whenIdle: () => Promise<void>;
  readonly onExpire: () => void;
}

/**
 * Notices that the session has ended, also while nobody touches the screen. When somebody else has signed in in another
 * window of this browser, this one starts anew as his.
 */
export function useSessionWatch({ userId, whenIdle, onExpire }: SessionWatch): void {
  const check = useEffectEvent(async () => {
    const current = await currentSessionUserId();
    if (current === userId) return;
    await whenIdle();
    if (current === null) onExpire();
    else location.reload();
  });

  useEffect(() => {
    if (userId === null) return;
    const timer = setInterval(() => void check(), checkEveryMs);
    return () => clearInterval(timer);
  }, [userId]);
}

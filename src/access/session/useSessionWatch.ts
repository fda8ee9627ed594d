import { useEffect, useEffectEvent } from "react";
import type { UserId } from "#core/db/records/ids";
import { currentSessionUserId } from "./localSession";

const checkEveryMs = 30_000;

/**
 * Notices that the session has ended, also while nobody touches the screen. When somebody else has signed in in another
 * window of this browser, this one starts anew as his. `userId`: nobody is watched while it is null.
 */
export function useSessionWatch(userId: UserId | null, onExpire: () => Promise<void>): void {
  const check = useEffectEvent(async () => {
    const current = await currentSessionUserId();
    if (current === null) await onExpire();
    else if (current !== userId) location.reload();
  });

  useEffect(() => {
    if (userId === null) return;
    const timer = setInterval(() => void check(), checkEveryMs);
    return () => clearInterval(timer);
  }, [userId]);
}

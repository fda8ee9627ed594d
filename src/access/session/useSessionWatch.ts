import { useEffect, useEffectEvent } from "react";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { TenantId, UserId } from "#core/db/records/ids";
import { currentSessionUserId, worksForStore } from "./localSession";

const checkEveryMs = 30_000;

interface SessionWatch {
  /** Nobody is watched while it is null. */
  readonly userId: UserId | null;
  /** Where he works. */
  readonly storeId: TenantId;
  /** A device that is moved to another business signs everybody out. */
  readonly deviceBusinessId: TenantId | undefined;
  /** Resolves when the person can be interrupted: not in the middle of a sale. */
  readonly whenIdle: () => Promise<void>;
  readonly onExpire: () => void;
}

/**
 * Notices that the session has ended, also while nobody touches the screen, or that the person was taken off the staff.
 * When somebody else has signed in in another window of this browser, this one starts anew as his.
 */
export function useSessionWatch(watch: SessionWatch): void {
  const { userId, storeId, deviceBusinessId, whenIdle, onExpire } = watch;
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
  useEffect(() => {
    if (userId !== null && deviceBusinessId) void check();
  }, [userId, deviceBusinessId]);

  const isStaff = useLiveQuery(
    async () => userId === null || worksForStore(userId, storeId).catch(() => true), // unread isn't removed
    [userId, storeId],
  );
  const leave = useEffectEvent(async () => {
    await whenIdle();
    if ((await currentSessionUserId()) === userId) onExpire();
  });
  useEffect(() => {
    if (isStaff === false) void leave();
  }, [isStaff]);
}

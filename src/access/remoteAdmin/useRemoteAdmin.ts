import { useEffect, useEffectEvent, useRef, useState } from "react";
import type { TenantId, UserId } from "#core/db/records/ids";
import { clearRemoteAdminMarker, remoteAdminTenantId } from "./remoteAdminMarker";
import { type AdminSignIn, hasBackendSession, remoteAdminService } from "./remoteAdminService";

interface DeviceAndPerson {
  readonly isDeviceApproved: boolean;
  readonly deviceTenantId: TenantId | null;
  readonly currentUserId: UserId | null;
  /** It is known who was signed in when the page was opened. */
  readonly isReady: boolean;
}

export type RemoteAdmin = ReturnType<typeof useRemoteAdmin>;

/** A manager's session in a business to which this device doesn't belong. */
export function useRemoteAdmin(props: DeviceAndPerson) {
  const { isDeviceApproved, deviceTenantId, currentUserId, isReady } = props;
  const [isActive, setIsActive] = useState(() => {
    const marker = remoteAdminTenantId();
    return marker !== null && !(isDeviceApproved && marker === deviceTenantId);
  });
  const isEntering = useRef(false);

  function exit(): void {
    setIsActive(false);
    remoteAdminService.exit();
  }

  /** The device has become a regular one of the business: the person just goes on. */
  async function endIfOwnBusiness(): Promise<void> {
    const marker = remoteAdminTenantId();
    if (!marker || !isDeviceApproved) return;
    if (!(await remoteAdminService.isDeviceOwnBusiness(marker, deviceTenantId))) return;
    clearRemoteAdminMarker();
    setIsActive(false);
  }

  const checkAtStart = useEffectEvent(() => {
    if (!remoteAdminTenantId() || isEntering.current) return;
    if (currentUserId && hasBackendSession()) void endIfOwnBusiness();
    else exit();
  });
  useEffect(() => {
    if (isReady) checkAtStart();
  }, [isReady]);

  const checkOwnBusiness = useEffectEvent(endIfOwnBusiness);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them can make the business the device's own.
  useEffect(() => {
    if (isActive) void checkOwnBusiness();
  }, [isActive, isDeviceApproved, deviceTenantId, currentUserId]);

  const previousUserId = useRef(currentUserId);
  const leave = useEffectEvent(exit);
  useEffect(() => {
    const hasLeft = previousUserId.current !== null && currentUserId === null;
    previousUserId.current = currentUserId;
    if (isActive && hasLeft) leave();
  }, [isActive, currentUserId]);

  async function settle(attempt: Promise<AdminSignIn>): Promise<AdminSignIn> {
    isEntering.current = true;
    try {
      const result = await attempt;
      if (result.kind !== "ENTERED") return result;
      const isOwn =
        isDeviceApproved &&
        (await remoteAdminService.isDeviceOwnBusiness(result.tenantId, deviceTenantId));
      if (isOwn) clearRemoteAdminMarker();
      else setIsActive(true);
      return result;
    } finally {
      isEntering.current = false;
    }
  }

  return {
    isActive,
    enter: (email: string, password: string) =>
      settle(remoteAdminService.signInWithPassword(email, password)),
    /** For somebody whom the backend has signed in already: through Google, or while he created his business. */
    continueSignIn: (keepsSession = false) =>
      settle(remoteAdminService.signInWithGoogle(keepsSession)),
    verifyCode: (email: string, code: string) =>
      settle(remoteAdminService.verifyCodeAndEnter(email, code)),
    resendCode: (email: string) => remoteAdminService.resendCode(email),
    exit,
    flush: async () => {
      if (isActive) await remoteAdminService.flush();
    },
  };
}

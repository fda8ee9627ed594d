import { useEffect, useEffectEvent, useRef, useState } from "react";
import type { TenantId, UserId } from "#core/db/records/ids";
import { hostedEmail } from "../session/hostedSession";
import { type AdminSignIn, offlineFailure } from "./adminSignIn";
import {
  clearRemoteAdminMarker,
  isDeviceOwnBusiness,
  leaveBusiness,
  remoteAdminTenantId,
} from "./remoteAdminMarker";
import type { RemoteAdminService } from "./remoteAdminService";

/** He gets no news of the business any more, so none tells that he was dismissed. */
const checkEveryMs = 60_000;

interface DeviceAndPerson {
  readonly isDeviceApproved: boolean;
  readonly deviceTenantId: TenantId | null;
  readonly currentUserId: UserId | null;
  /** It is known who was signed in when the page was opened. */
  readonly isReady: boolean;
  readonly onDismissed: () => void;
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
    leaveBusiness();
  }

  /** The device has become a regular one of the business: the person just goes on. */
  async function endIfOwnBusiness(): Promise<void> {
    const marker = remoteAdminTenantId();
    if (!marker || !isDeviceApproved) return;
    if (!(await isDeviceOwnBusiness(marker, deviceTenantId))) return;
    clearRemoteAdminMarker();
    setIsActive(false);
  }

  const checkAtStart = useEffectEvent(() => {
    if (!remoteAdminTenantId() || isEntering.current) return;
    if (currentUserId && hostedEmail()) void endIfOwnBusiness();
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

  const leaveIfDismissed = useEffectEvent(async () => {
    if (await (await loadService())?.leaveIfDismissed()) props.onDismissed();
  });
  useEffect(() => {
    if (!isActive) return;
    void leaveIfDismissed();
    const timer = setInterval(() => void leaveIfDismissed(), checkEveryMs);
    return () => clearInterval(timer);
  }, [isActive]);

  const previousUserId = useRef(currentUserId);
  const leave = useEffectEvent(exit);
  useEffect(() => {
    const hasLeft = previousUserId.current !== null && currentUserId === null;
    previousUserId.current = currentUserId;
    if (isActive && hasLeft) leave();
  }, [isActive, currentUserId]);

  async function settle(
    attempt: (service: RemoteAdminService) => Promise<AdminSignIn>,
  ): Promise<AdminSignIn> {
    isEntering.current = true;
    try {
      const service = await loadService();
      const result = service ? await attempt(service) : offlineFailure;
      if (result.kind !== "ENTERED") return result;
      const isOwn =
        isDeviceApproved && (await isDeviceOwnBusiness(result.tenantId, deviceTenantId));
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
      settle((service) => service.signInWithPassword(email, password)),
    /** For somebody whom the backend has signed in already: through Google, or while he created his business. */
    continueSignIn: (keepsSession = false) =>
      settle((service) => service.signInWithGoogle(keepsSession)),
    verifyCode: (email: string, code: string, onAccepted: () => void) =>
      settle((service) => service.verifyCodeAndEnter(email, code, onAccepted)),
    async resendCode(email: string): Promise<string | null> {
      const service = await loadService();
      return service ? service.resendCode(email) : offlineFailure.error;
    },
    exit,
    flush: async () => (await loadService())?.flush(),
  };
}

/** Its code comes after the sign-in form. Null when it can't be fetched: the backend couldn't be asked either. */
const loadService = (): Promise<RemoteAdminService | null> =>
  import("./remoteAdminService").then(
    ({ remoteAdminService }) => remoteAdminService,
    () => null,
  );

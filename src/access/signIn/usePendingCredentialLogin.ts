import { useEffect, useEffectEvent, useState } from "react";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { TenantId } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";
import { rememberedCredentials, takeCredentials } from "../deviceAccess/rememberedCredentials";
import { signInService } from "./signInService";

/** Signs in the person who asked for access on this device, as soon as his record has arrived. */
export function usePendingCredentialLogin(
  deviceTenantId: TenantId | null,
  onLogin: (user: User) => Promise<void>,
) {
  const [pendingEmail, setPendingEmail] = useState(() => rememberedCredentials()?.email ?? null);
  const [error, setError] = useState<string | null>(null);
  const isWaiting = pendingEmail !== null && deviceTenantId !== null;
  const isHere = useLiveQuery(
    async () => isWaiting && signInService.isStaffHere(pendingEmail, deviceTenantId),
    [isWaiting, pendingEmail, deviceTenantId],
  );

  const signIn = useEffectEvent(async () => {
    const credentials = takeCredentials();
    if (!credentials) return;
    const { email, password } = credentials;
    const login = await signInService.loginWithPassword(email, password, deviceTenantId);
    if (login.ok) return onLogin(login.value);
    setError(login.error);
    setPendingEmail(null);
  });
  useEffect(() => {
    if (isHere) void signIn();
  }, [isHere]);

  return { pendingEmail: isWaiting ? pendingEmail : null, error };
}

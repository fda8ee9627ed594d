import { useEffect, useState } from "react";
import { TenantInviteDialog } from "#access/invites/TenantInviteDialog";
import { loadTenantInvites, type TenantInvite } from "#access/invites/tenantInvites";
import { SessionTakeoverDialog } from "#access/session/SessionTakeoverDialog";
import { isManagerRole } from "#admin/staff/roleRules";
import type { User } from "#core/db/records/user";
import type { DeviceState } from "#core/device/deviceState";
import { syncManager } from "#core/sync/syncManager";
import type { AuthManager } from "./auth/useAuthManager";
import { StorageWarning } from "./boot/StorageWarning";
import { SessionContext } from "./session";
import { Workplace } from "./Workplace";

interface ApplicationProps {
  auth: AuthManager;
  user: User;
  /** This device as it counts for the signed-in person. */
  device: DeviceState;
  logout: () => Promise<void>;
}

/** What is there while somebody is signed in, whatever he works on. */
export function Application({ auth, user, device, logout }: ApplicationProps) {
  const { currentTenant: store, tenants: stores, isReadOnly, isAdmin } = auth;
  const [invites, setInvites] = useState<readonly TenantInvite[]>([]);

  const isManager = isManagerRole(user.role);
  useEffect(() => {
    if (!isManager) return;
    let isOver = false;
    void loadTenantInvites().then((found) => {
      if (!isOver) setInvites(found);
    });
    return () => {
      isOver = true;
    };
  }, [isManager]);

  return (
    <SessionContext value={{ user, store, stores, isReadOnly, logout }}>
      {isAdmin && <StorageWarning />}
      {invites.length > 0 && (
        <TenantInviteDialog invites={invites} onFinished={() => setInvites([])} />
      )}
      <Workplace />
      <SessionTakeoverDialog
        user={user}
        deviceName={device.deviceName}
        onClaimed={() => syncManager.notifyQueueChanged(user.tenantId)}
        onLogout={auth.handleForceLogout}
      />
    </SessionContext>
  );
}

import { useEffect, useState } from "react";
import { TenantInviteDialog } from "#access/invites/TenantInviteDialog";
import { loadTenantInvites, type TenantInvite } from "#access/invites/tenantInvites";
import { SessionTakeoverDialog } from "#access/session/SessionTakeoverDialog";
import { isManagerRole } from "#admin/staff/roleRules";
import { isWaiterPage } from "#app/host/nativeHost";
import { syncManager } from "#core/sync/syncManager";
import styles from "./Application.module.css";
import { StorageWarning } from "./boot/StorageWarning";
import { SessionContext } from "./session";
import { Workplace, type WorkplaceProps } from "./Workplace";

/** What is there while somebody is signed in, whatever he works on. */
export function Application(props: WorkplaceProps) {
  const { auth, user, device } = props;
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
    <SessionContext
      value={{
        user,
        storeId: auth.currentTenantId,
        store: auth.currentTenant ?? null,
        stores: auth.tenants,
        isReadOnly: auth.isReadOnly,
      }}
    >
      {invites.length > 0 && (
        <TenantInviteDialog invites={invites} onFinished={() => setInvites([])} />
      )}
      <div className={styles.application}>
        {(auth.isAdmin || isWaiterPage()) && <StorageWarning />}
        <Workplace {...props} />
      </div>
      <SessionTakeoverDialog
        deviceName={device.state.deviceName}
        onClaimed={() => syncManager.requestCloudSync(user.tenantId)}
        onLogout={auth.handleForceLogout}
      />
    </SessionContext>
  );
}

import { useEffect, useEffectEvent } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { localDb } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";
import type { AuthManager } from "../auth/useAuthManager";
import { ModuleLoadingSkeleton } from "../views/ModuleLoadingSkeleton";
import { FailedState } from "../widgets/FailedState";
import { LazyPart, useLazyPart } from "../widgets/lazyPart";
import { ToastHost } from "../widgets/ToastHost";
import type { ThisDevice } from "./thisDevice";

interface SuperAdminShellProps {
  auth: AuthManager;
  user: User;
  device: ThisDevice;
  onNavigate: (view: string) => void;
  onLogout: () => void;
}

const consolePart = new LazyPart(
  async () => (await import("#platform/console/SuperAdminScreen")).SuperAdminScreen,
);

/** The place of the platform owner's console. Coming here ends every look into a business. */
export function SuperAdminShell(props: SuperAdminShellProps) {
  const { auth, user, device, onNavigate, onLogout } = props;
  const { Component: Console, hasFailed, retry } = useLazyPart(consolePart);
  const isElsewhere = auth.currentTenantId !== user.tenantId;
  const leaveSupportSession = useEffectEvent(() => {
    if (user.tenantId) void auth.handleSelectTenant(user.tenantId);
  });
  useEffect(() => {
    if (isElsewhere) leaveSupportSession();
  }, [isElsewhere]);

  async function enter(storeId: TenantId) {
    await serviceRegistry.platform.downloadBusiness(storeId);
    onNavigate("APPS"); // first: at the console a store that isn't her own is left at once
    await auth.handleSelectTenant(storeId);
  }

  async function deleteTenant(storeId: TenantId) {
    const { deleteTenantWithBackup } = await import("../backup/deleteTenantWithBackup");
    await deleteTenantWithBackup(storeId, localDb, serviceRegistry.tenants);
  }

  return (
    <main>
      {Console && (
        <Console
          terminals={device.registration.terminals}
          thisDevice={device.registration.currentTerminal}
          onTenantsChanged={async () => void (await auth.reloadTenants())}
          onDeleteTenant={deleteTenant}
          onRefused={auth.handleForceLogout}
          onEnter={enter}
          onLogout={onLogout}
        />
      )}
      {!Console && !hasFailed && <ModuleLoadingSkeleton />}
      {!Console && hasFailed && (
        <FailedState
          title="No se pudo abrir este módulo"
          description="Revise la conexión a internet y vuelva a intentarlo."
          onAction={retry}
        />
      )}
      <ToastHost />
    </main>
  );
}

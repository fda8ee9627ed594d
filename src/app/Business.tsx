import { useState } from "react";
import { OpenedElsewhereDialog } from "#access/deviceState/OpenedElsewhereDialog";
import { AccountCodeDialog } from "#access/remoteAdmin/AccountCodeDialog";
import { checkLogoutAllowed } from "#access/signIn/logoutRules";
import { isModuleEnabledForTenant } from "#admin/modules/storeModuleRules";
import type { TenantId } from "#core/db/records/ids";
import { Application } from "./Application";
import { sendManagersWork } from "./lifecycle/managersWork";
import { SigningOut } from "./lifecycle/SigningOut";
import { type DataLifecycle, useAppDataLifecycle } from "./lifecycle/useAppDataLifecycle";
import { HydrationOverlay } from "./sync/HydrationOverlay";
import type { WorkplaceProps } from "./Workplace";
import { LazyPart, useLazyPart } from "./widgets/lazyPart";

export interface BusinessProps extends DataLifecycle {
  /** Null while nobody works here. */
  workplace: WorkplaceProps | null;
  /** Sends what a manager changed here from afar. */
  sendRemoteWork: () => Promise<void>;
}

/** The business on this device. Its data come and go also while nobody is signed in. */
export function Business({ workplace, sendRemoteWork, ...lifecycle }: BusinessProps) {
  const [isLeaving, setIsLeaving] = useState(false);
  useAppDataLifecycle(lifecycle);
  const { device, auth } = lifecycle;
  const store = auth.tenants.find(({ id }) => id === device.tenantId);
  const hasSalon = device.status === "APPROVED" && isModuleEnabledForTenant("SALON", store);

  async function logout(...state: Parameters<WorkplaceProps["onLogout"]>): Promise<void> {
    if (workplace && checkLogoutAllowed(...state, workplace.user).canLogout) {
      setIsLeaving(true);
      // What can't be sent waits here.
      await Promise.allSettled([
        sendManagersWork(lifecycle.auth.currentTenantId),
        sendRemoteWork(),
      ]);
      setIsLeaving(false);
    }
    await workplace?.onLogout(...state);
  }

  return (
    <>
      {workplace && <Application {...workplace} onLogout={logout} />}
      {isLeaving && <SigningOut />}
      {hasSalon && store && <PhoneOrders storeId={store.id} />}
      <HydrationOverlay isInUse={workplace !== null} />
      <OpenedElsewhereDialog device={lifecycle.device} />
      <AccountCodeDialog />
    </>
  );
}

const phoneComandas = new LazyPart(
  async () => (await import("#salon/printing/PhoneComandas")).PhoneComandas,
);

function PhoneOrders({ storeId }: { storeId: TenantId }) {
  const { Component } = useLazyPart(phoneComandas);
  return Component && <Component storeId={storeId} />;
}

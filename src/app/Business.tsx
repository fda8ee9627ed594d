import { useState } from "react";
import { OpenedElsewhereDialog } from "#access/deviceState/OpenedElsewhereDialog";
import { AccountCodeDialog } from "#access/remoteAdmin/AccountCodeDialog";
import { checkLogoutAllowed } from "#access/signIn/logoutRules";
import { isModuleEnabledForTenant } from "#admin/modules/storeModuleRules";
import type { TenantId } from "#core/db/records/ids";
import { Application } from "./Application";
import { UnsentWorkWarning } from "./frame/LogoutWarnings";
import { hasUnsentWork, sendManagersWork } from "./lifecycle/managersWork";
import { SigningOut } from "./lifecycle/SigningOut";
import { type DataLifecycle, useAppDataLifecycle } from "./lifecycle/useAppDataLifecycle";
import { HydrationOverlay } from "./sync/HydrationOverlay";
import type { WorkplaceProps } from "./Workplace";
import { LazyPart, useLazyPart } from "./widgets/lazyPart";

export interface BusinessProps extends DataLifecycle {
  /** Null while nobody works here. */
  workplace: WorkplaceProps | null;
  /** Sends what a manager changed here from afar, which nobody does once he is out. Null where the device does it. */
  sendRemoteWork: (() => Promise<void>) | null;
}

/** The business on this device. Its data come and go also while nobody is signed in. */
export function Business({ workplace, sendRemoteWork, ...lifecycle }: BusinessProps) {
  useAppDataLifecycle(lifecycle);
  const { device, auth } = lifecycle;
  const store = auth.tenants.find(({ id }) => id === device.tenantId);
  const hasSalon = device.status === "APPROVED" && isModuleEnabledForTenant("SALON", store);

  return (
    <>
      {workplace && <SignedIn workplace={workplace} sendRemoteWork={sendRemoteWork} />}
      {hasSalon && store && <PhoneOrders storeId={store.id} />}
      <HydrationOverlay isInUse={workplace !== null} />
      <OpenedElsewhereDialog device={lifecycle.device} />
      <AccountCodeDialog />
    </>
  );
}

type LeavingState = Parameters<WorkplaceProps["onLogout"]>;

interface SignedInProps extends Pick<BusinessProps, "sendRemoteWork"> {
  workplace: WorkplaceProps;
}

/** Somebody works here, and takes care on leaving that the backend knows what he did. */
function SignedIn({ workplace, sendRemoteWork }: SignedInProps) {
  const { user, auth, onLogout } = workplace;
  const [isLeaving, setIsLeaving] = useState(false);
  const [heldUp, setHeldUp] = useState<LeavingState | null>(null);

  async function logout(...state: LeavingState): Promise<void> {
    if (checkLogoutAllowed(...state, user).canLogout) {
      const storeId = auth.currentTenantId;
      setIsLeaving(true);
      // What can't be sent waits here.
      await Promise.allSettled([sendManagersWork(storeId), sendRemoteWork?.()]);
      const waits = sendRemoteWork !== null && (await hasUnsentWork(storeId).catch(() => false));
      setIsLeaving(false);
      if (waits) return setHeldUp(state);
    }
    await onLogout(...state);
  }

  return (
    <>
      <Application {...workplace} onLogout={logout} />
      {isLeaving && <SigningOut />}
      {heldUp && (
        <UnsentWorkWarning onClose={() => setHeldUp(null)} onLeave={() => onLogout(...heldUp)} />
      )}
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

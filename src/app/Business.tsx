import { OpenedElsewhereDialog } from "#access/deviceState/OpenedElsewhereDialog";
import { AccountCodeDialog } from "#access/remoteAdmin/AccountCodeDialog";
import { Application } from "./Application";
import { sendManagersWork } from "./lifecycle/managersWork";
import { type DataLifecycle, useAppDataLifecycle } from "./lifecycle/useAppDataLifecycle";
import { HydrationOverlay } from "./sync/HydrationOverlay";
import type { WorkplaceProps } from "./Workplace";

export interface BusinessProps extends DataLifecycle {
  /** Null while nobody works here. */
  workplace: WorkplaceProps | null;
}

/** The business on this device. Its data come and go also while nobody is signed in. */
export function Business({ workplace, ...lifecycle }: BusinessProps) {
  useAppDataLifecycle(lifecycle);

  async function logout(...state: Parameters<WorkplaceProps["onLogout"]>): Promise<void> {
    await sendManagersWork(lifecycle.auth.currentTenantId).catch(() => {}); // it waits here
    await workplace?.onLogout(...state);
  }

  return (
    <>
      {workplace && <Application {...workplace} onLogout={logout} />}
      <HydrationOverlay />
      <OpenedElsewhereDialog device={lifecycle.device} />
      <AccountCodeDialog />
    </>
  );
}

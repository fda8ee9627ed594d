import { Application } from "./Application";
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
  return (
    <>
      {workplace && <Application {...workplace} />}
      <HydrationOverlay />
    </>
  );
}

import { useEffect, useEffectEvent } from "react";
import { receiveSharedFiles } from "#app/host/shareTarget";

/**
 * Collects files shared into the application while someone is signed in who may open the reception
 * screen. Until then they wait in the host.
 */
export function useShareTarget(isEnabled: boolean, isAllowed: boolean, onShared: () => void): void {
  const isReceiving = isEnabled && isAllowed;
  const openReception = useEffectEvent(onShared);

  useEffect(() => {
    if (isReceiving) return receiveSharedFiles(() => openReception());
  }, [isReceiving]);
}

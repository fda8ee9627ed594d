import { useEffect } from "react";
import { watchNativeNetwork } from "#core/sync/nativeNetwork";

/** While enabled, the Android host tells sync when the connection comes and goes. Nothing happens elsewhere. */
export function useNativeNetworkWatch(enabled: boolean): void {
  useEffect(() => {
    if (enabled) return watchNativeNetwork();
  }, [enabled]);
}

import { useEffect, useEffectEvent } from "react";
import { type DataPulledNotice, syncManager } from "#core/sync/syncManager";

/** Runs the handler after every sync cycle that changed records on this device. */
export function useDataPulled(handler: (notice: DataPulledNotice) => void): void {
  const handle = useEffectEvent(handler);
  useEffect(() => syncManager.onDataPulled((notice) => handle(notice)), []);
}

import { useEffect, useState } from "react";
import { readStored, removeStored, writeStored } from "#core/device/browserStorage";

const openKey = "zelto_kds_open";

/** Whether the kitchen's display was open on this device when the page went away: nobody stands there to open it again. */
export const wasDisplayOpen = (): boolean => readStored("localStorage", openKey) !== null;

/** Whether the kitchen's display is open in place of the tables. It lasts until somebody leaves it. */
export function useDisplayOpen() {
  const [isOpen, setIsOpen] = useState(wasDisplayOpen);
  useEffect(() => {
    if (!isOpen) return;
    writeStored("localStorage", openKey, "on");
    return () => removeStored("localStorage", openKey);
  }, [isOpen]);
  return [isOpen, setIsOpen] as const;
}

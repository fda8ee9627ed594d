/*
 * Keeps the chosen way of showing tables in local storage and hands it to React; on a phone the
 * grid is forced, while the stored choice stays as it was for wider screens.
 */
import { useState } from "react";
import { useFormFactor } from "#app/widgets/formFactor";
import { readStored, writeStored } from "#core/device/browserStorage";

export type FloorViewMode = "GRID" | "PLAN" | "SERVICE";

const storageKey = "zelto_salon_view_mode";

function readMode(): FloorViewMode {
  const stored = readStored("localStorage", storageKey);
  // Anything else in storage, or nothing, counts as GRID.
  return stored === "PLAN" || stored === "SERVICE" ? stored : "GRID";
}

/** How this device shows its tables. A phone has room for cards only. */
export function useSalonViewMode() {
  const { formFactor } = useFormFactor();
  const [chosen, setChosen] = useState(readMode);
  const canChoose = formFactor !== "PHONE";
  return {
    mode: canChoose ? chosen : "GRID",
    canChoose,
    setMode(mode: FloorViewMode) {
      setChosen(mode);
      writeStored("localStorage", storageKey, mode);
    },
  };
}

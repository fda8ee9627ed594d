import { useState } from "react";
import type { StationId } from "#core/db/records/salon";
import { readStored, writeStored } from "#core/device/browserStorage";

export type TextSize = "NORMAL" | "LARGE";

// Already saved on devices.
const soundKey = "zelto_kds_sound";
const sizeKey = "zelto_kds_size";
const stationKey = "zelto_kds_station";

const read = (key: string) => readStored("localStorage", key);
const write = (key: string, value: string) => writeStored("localStorage", key, value);

/** How this device's kitchen likes its display. */
export function useKdsPreferences() {
  const [isSoundOn, setIsSoundOn] = useState(() => read(soundKey) !== "off");
  const [size, setSize] = useState<TextSize>(() =>
    read(sizeKey) === "LARGE" ? "LARGE" : "NORMAL",
  );
  const [stationId, setStationId] = useState<StationId | null>(() => read(stationKey) || null);
  return {
    isSoundOn,
    size,
    /** The kitchen that stands here; null for all. */
    stationId,
    setIsSoundOn(isOn: boolean) {
      setIsSoundOn(isOn);
      write(soundKey, isOn ? "on" : "off");
    },
    setSize(chosen: TextSize) {
      setSize(chosen);
      write(sizeKey, chosen);
    },
    setStationId(chosen: StationId | null) {
      setStationId(chosen);
      write(stationKey, chosen ?? "");
    },
  };
}

import { useEffect, useMemo, useState, useSyncExternalStore } from "react";
import { useTerminals } from "../terminals/useTerminals";
import { DeviceRegistration } from "./deviceRegistration";
import { currentTerminalRecord } from "./otherBusiness";

export type DeviceStateControls = ReturnType<typeof useDeviceState>;

/** This device's registration, kept up to date as long as the application is open, and the business's other devices. */
export function useDeviceState() {
  const [registration] = useState(() => new DeviceRegistration());
  const snapshot = useSyncExternalStore(registration.subscribe, registration.getSnapshot);
  const { deviceState } = snapshot;
  const currentTerminal = useMemo(() => currentTerminalRecord(deviceState), [deviceState]);
  const terminals = useTerminals(() => registration.check());

  useEffect(() => registration.watch(), [registration]);

  return {
    ...snapshot,
    currentTerminal,
    terminals,
    handleRefreshTerminal: () => registration.check(),
    handleAccessGranted: registration.accept.bind(registration),
    selectBusiness: registration.selectBusiness.bind(registration),
  };
}

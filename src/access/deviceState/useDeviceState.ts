import { useEffect, useMemo, useState, useSyncExternalStore } from "react";
import type { Terminal } from "../terminals/cajaRules";
import { terminalService } from "../terminals/terminalService";
import { DeviceRegistration } from "./deviceRegistration";
import { currentTerminalRecord } from "./otherBusiness";

export type DeviceStateControls = ReturnType<typeof useDeviceState>;

/** This device's registration, kept up to date as long as the application is open, and what can be done with devices. */
export function useDeviceState() {
  const [registration] = useState(() => new DeviceRegistration());
  const snapshot = useSyncExternalStore(registration.subscribe, registration.getSnapshot);
  const [allTerminals, setAllTerminals] = useState<readonly Terminal[]>([]);
  const { deviceState } = snapshot;
  const currentTerminal = useMemo(() => currentTerminalRecord(deviceState), [deviceState]);

  useEffect(() => registration.watch(), [registration]);

  async function loadAllTerminals(): Promise<void> {
    setAllTerminals(await terminalService.getAllTerminals());
  }

  /** A change of any device may be one of this device. */
  const thenReload =
    <Inputs extends unknown[]>(change: (...inputs: Inputs) => Promise<void>) =>
    async (...inputs: Inputs): Promise<void> => {
      await change(...inputs);
      await Promise.all([loadAllTerminals(), registration.check()]);
    };

  return {
    ...snapshot,
    currentTerminal,
    allTerminals,
    loadAllTerminals,
    handleRefreshTerminal: () => registration.check(),
    handleAccessGranted: registration.accept.bind(registration),
    selectBusiness: registration.selectBusiness.bind(registration),
    handleApproveTerminal: thenReload(terminalService.approveTerminal.bind(terminalService)),
    handleUpdateTerminalStatus: thenReload(
      terminalService.updateTerminalStatus.bind(terminalService),
    ),
    handleDeleteTerminal: thenReload(terminalService.deleteTerminal.bind(terminalService)),
    handleReassignTerminalTenant: thenReload(
      terminalService.reassignTerminalTenant.bind(terminalService),
    ),
  };
}

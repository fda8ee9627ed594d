/*
 * Shows why a device is blocked, with texts chosen by its status, the details that identify it and
 * a button to check again. While the status is PENDING it also asks by itself at a fixed interval
 * and offers the administrator's sign-in. It doesn't keep the status: a check goes through
 * `onRefreshStatus`, and the screen changes when the caller passes new props.
 */
import { RotateCw, ShieldAlert } from "lucide-react";
import { useEffect, useEffectEvent } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import { useAction } from "#app/widgets/useAction";
import type { WipeOutcome } from "../session/wipeTenantIfIdle";
import type { GateOutcome } from "../signIn/gateLogin";
import type { Terminal } from "../terminals/cajaRules";
import { AdminLoginSection } from "./AdminLoginSection";
import { DeviceScreenShell } from "./DeviceScreenShell";
import { type BlockedStatus, deviceStatusTexts, wipeOutcomeText } from "./deviceScreenRules";
import { TerminalInfoList } from "./TerminalInfoList";
import type { AdminCodeHandlers } from "./useCodeStep";

const pendingStatusPollMs = 15_000;

interface DeviceStatusScreenProps {
  terminal: Terminal;
  status: BlockedStatus;
  isCloudReachable: boolean;
  /**
   * Shown only for a REVOKED device, and only once there is an outcome.
   */
  wipeOutcome: WipeOutcome | null;
  onRefreshStatus: () => Promise<void>;
  onAdminLogin: (email: string, password: string) => Promise<GateOutcome>;
  adminCode: AdminCodeHandlers;
}

/** A device that isn't let in (yet, or any more) shows nothing but itself. */
export function DeviceStatusScreen(props: DeviceStatusScreenProps) {
  const { terminal, status, isCloudReachable, wipeOutcome, onRefreshStatus } = props;
  const { title, label, message } = deviceStatusTexts[status];
  // Serves the button alone. The timer calls `onRefreshStatus` directly, so the button doesn't
  // turn busy at every automatic check.
  const refresh = useAction(onRefreshStatus);

  // An effect event sees the latest `onRefreshStatus` without being a dependency. Were the
  // function a dependency, each new one from the parent would restart the 15 seconds, and frequent
  // renders could put the check off again and again.
  const ask = useEffectEvent(() => void onRefreshStatus());
  useEffect(() => {
    // For any other status nothing is asked automatically; the button remains.
    if (status !== "PENDING") return;
    const timer = setInterval(() => ask(), pendingStatusPollMs);
    // Stops the timer when the status changes or the screen goes away.
    return () => clearInterval(timer);
  }, [status]);

  return (
    <DeviceScreenShell
      icon={ShieldAlert}
      title={title}
      message={message}
      statusLabel={label}
      tone={status === "PENDING" ? "warning" : "danger"}
    >
      {status === "REVOKED" && wipeOutcome && <p>{wipeOutcomeText(wipeOutcome)}</p>}
      {!isCloudReachable && (
        <Notice variant="warning">
          Sin conexión con la nube: no se puede verificar este equipo.
        </Notice>
      )}
      <TerminalInfoList terminal={terminal} />
      <ActionButton
        label={refresh.isRunning ? "Comprobando..." : "Comprobar autorización"}
        icon={RotateCw}
        size="lg"
        isBusy={refresh.isRunning}
        onClick={() => void refresh.run()}
      />
      {status === "PENDING" && (
        <AdminLoginSection onLogin={props.onAdminLogin} adminCode={props.adminCode} />
      )}
    </DeviceScreenShell>
  );
}

import { LockOpen } from "lucide-react";
import { isKioskAvailable } from "#app/host/kioskMode";
import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import { useKioskMode } from "./useKioskMode";

/** The way out of a pinned application. It stands wherever somebody can sign out, and only while it is pinned. */
export const KioskExitButton = () => isKioskAvailable() && <ExitButton />;

function ExitButton() {
  const { enabled, pending, busy, error, isAdmin, refusal, exit } = useKioskMode();
  const isWaiting = !isAdmin && pending !== null;
  if (refusal) return <Notice variant="info">{refusal}</Notice>;
  return (
    <>
      {enabled && (
        <ActionButton
          label={exitLabel(isAdmin, isWaiting)}
          icon={LockOpen}
          variant="secondary"
          isBusy={busy}
          disabled={isWaiting}
          onClick={() => void exit()}
        />
      )}
      {error && <Notice variant="danger">{error}</Notice>}
    </>
  );
}

function exitLabel(isAdmin: boolean, isWaiting: boolean): string {
  if (isAdmin) return "Salir del modo kiosco";
  return isWaiting ? "Salida pedida al administrador" : "Pedir salida del kiosco";
}

/*
 * Supplies what the buttons of a till do: switch between till and waiter's device, reactivate, and
 * take away. The first two run at once through a shared action that reports the outcome, unless an
 * open shift forbids the switch. Taking away only builds a question and keeps it in state; the
 * removal waits in the question's act until that is called.
 */
import { useState } from "react";
import { isWaiterClass } from "#access/deviceState/chargingRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useSyncStatus } from "#app/sync/useSyncStatus";
import { tellOutcome } from "#app/widgets/tellOutcome";
import { showToast } from "#app/widgets/toasts";
import { useAction } from "#app/widgets/useAction";
import type { Terminal } from "../cajaRules";
import { buildRevokeWarning, openShiftWarning } from "../removal/removalWarningRules";
import { closeShiftsOnDeactivate, openShiftsOf, removeDevice } from "../removal/removeDevice";
import type { Question } from "../removal/TerminalQuestion";
import type { TerminalControls } from "../useTerminals";
import type { CajasOverview } from "./useCajasOverview";

/**
 * Used when an action stops before it has changed anything.
 */
const refuse = (message: string) => showToast(message, "ERROR", 6000);

/** What a press on a till's buttons does, with the question that comes before it is taken away. */
export function useCajaActions(
  { openShifts, storeIds }: CajasOverview,
  terminals: TerminalControls,
  thisDevice: Terminal,
) {
  const { user } = useSession();
  const { triggerSync } = useSyncStatus();
  const [question, setQuestion] = useState<Question | null>(null);
  const change = useAction(async (act: () => Promise<void>, success: string) => {
    await tellOutcome(act, success);
  });

  // Only the way from till to waiter's device is barred by an open shift, because a waiter's
  // device doesn't charge. The way back to a till has no such check.
  function toggleWaiter(caja: Terminal): void {
    const { id, deviceName } = caja;
    const becomesWaiter = !isWaiterClass(caja.deviceClass);
    if (becomesWaiter && openShiftsOf(id, openShifts).length > 0) {
      refuse(
        `"${deviceName}" tiene un turno abierto: ciérrelo antes de volverlo equipo de mesero.`,
      );
      return;
    }
    void change.run(
      () => terminals.setWaiterDevice(id, becomesWaiter),
      becomesWaiter
        ? `"${deviceName}" ahora es equipo de mesero: no cobra`
        : `"${deviceName}" volvió a ser caja.`,
    );
  }

  const askToDeactivate = useAction(async (caja: Terminal) => {
    const { id, deviceName, status, isUnfetched } = caja;
    // Such a till is merely taken off the list, so title and button say "Quitar" instead of
    // "Desactivar".
    const isListedOnly = status === "REVOKED" || isUnfetched;
    const isThisDevice = id === thisDevice.id;
    const shifts = openShiftsOf(id, openShifts);
    // An open shift stops the removal only on the device in use. On another till it goes ahead,
    // and the question opens with a warning about the shifts.
    if (isThisDevice && shifts.length > 0) {
      refuse(
        `"${deviceName}" es este equipo y tiene un turno abierto: cierre la caja antes de desactivarla.`,
      );
      return;
    }
    const { platform } = serviceRegistry;
    // Sync health is fetched only for an approved till; for the rest buildRevokeWarning gets null.
    // The question appears once this answer is in.
    const health = status === "APPROVED" ? await platform.fetchDeviceSyncHealth(id) : null;
    // One moment for both warnings, so that they are reckoned from the same time.
    const now = Date.now();
    setQuestion({
      title: isListedOnly ? "Quitar caja" : "Desactivar caja",
      paragraphs: [
        ...(shifts.length > 0 ? openShiftWarning(caja, shifts, now) : []),
        ...buildRevokeWarning(caja, health, now),
      ],
      confirmLabel: isListedOnly ? "Quitar" : "Desactivar",
      success: `Caja "${deviceName}" desactivada.`,
      act: () =>
        removeDevice(caja, {
          terminals,
          isThisDevice,
          async settle() {
            // What the till sold until now belongs to its shift; and this device sends its own work while it may.
            await triggerSync();
            // Closes the shifts only after the first sync has been awaited. The second sync,
            // started afterwards, isn't waited for, so the removal doesn't hang on it.
            await closeShiftsOnDeactivate(storeIds, id, user.name, serviceRegistry);
            void triggerSync();
          },
        }),
    });
  });

  return {
    toggleWaiter,
    reactivate: ({ id, deviceName }: Terminal) =>
      void change.run(
        () => terminals.updateStatus(id, "APPROVED"),
        `Caja "${deviceName}" reactivada.`,
      ),
    deactivate: (caja: Terminal) => void askToDeactivate.run(caja),
    question,
    // Drops the question together with its act, so nothing is removed.
    closeQuestion: () => setQuestion(null),
  };
}

/*
 * Turns the owner's choices on a device into calls on `terminals`, with a dialog in between where
 * one is needed. Rejecting, suspending and reactivating act at once; approving opens its form;
 * moving, revoking and removing first fetch the device's report to build their warnings. All
 * dialogs share one state, so at most one is open, and the screen reads it through `approving`,
 * `moving` and `question`.
 */
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { tellOutcome } from "#app/widgets/tellOutcome";
import { useAction } from "#app/widgets/useAction";
import type { Terminal } from "../cajaRules";
import { buildRevokeWarning, moveRefusal, silenceWarning } from "../removal/removalWarningRules";
import { removeDevice } from "../removal/removeDevice";
import type { Question } from "../removal/TerminalQuestion";
import type { TerminalControls } from "../useTerminals";

/** What is open over the list. */
type Dialog =
  | { readonly kind: "APPROVE"; readonly terminal: Terminal }
  | {
      /**
       * Refusal and warnings are fixed when the dialog opens; they aren't worked out again while
       * it stays open.
       */
      readonly kind: "MOVE";
      readonly terminal: Terminal;
      readonly refusal: string | null;
      readonly warnings: readonly string[];
    }
  | { readonly kind: "QUESTION"; readonly question: Question };

export type TerminalAdmin = ReturnType<typeof useTerminalAdmin>;

/** What the platform's owner does with a device. */
export function useTerminalAdmin(terminals: TerminalControls, thisDevice: Terminal) {
  const [dialog, setDialog] = useState<Dialog | null>(null);
  // `word` completes the message, as in 'Equipo "Caja 2" suspendido.'
  const change = useAction(async (terminal: Terminal, status: SettableStatus, word: string) => {
    await tellOutcome(
      () => terminals.updateStatus(terminal.id, status),
      `Equipo "${terminal.deviceName}" ${word}.`,
    );
  });
  // Builds the whole dialog before showing it. If `build` rejects, for instance because the report
  // can't be fetched, `setDialog` isn't reached and no dialog opens without its warnings.
  const ask = useAction(async (build: () => Promise<Dialog>) => setDialog(await build()));

  const askQuestion = (build: () => Promise<Question>) =>
    void ask.run(async () => ({ kind: "QUESTION", question: await build() }));

  return {
    approving: dialog?.kind === "APPROVE" ? dialog.terminal : null,
    moving: dialog?.kind === "MOVE" ? dialog : null,
    question: dialog?.kind === "QUESTION" ? dialog.question : null,
    close: () => setDialog(null),

    approve: (terminal: Terminal) => setDialog({ kind: "APPROVE", terminal }),
    // Sets the same status as `revoke` but without a question or a report; the table offers it for
    // pending devices.
    reject: (terminal: Terminal) => void change.run(terminal, "REVOKED", "rechazado"),
    suspend: (terminal: Terminal) => void change.run(terminal, "SUSPENDED", "suspendido"),
    reactivate: (terminal: Terminal) => void change.run(terminal, "APPROVED", "reactivado"),

    move: (terminal: Terminal) =>
      void ask.run(async () => {
        const health = await reportOf(terminal);
        // Taken after the report has arrived and used for both rules, so refusal and warnings
        // judge its age at the same moment.
        const now = Date.now();
        const refusal = moveRefusal(terminal, health, now);
        // A refusal already blocks the move, so the warnings about going ahead are left out.
        const warnings = refusal ? [] : silenceWarning(terminal, health, "mueve", now);
        return { kind: "MOVE", terminal, refusal, warnings };
      }),

    // Only opens the question: the status changes when `act` runs on confirmation. `Date.now()` is
    // evaluated after the awaited report, as arguments run from left to right.
    revoke: (terminal: Terminal) =>
      askQuestion(async () => ({
        title: "Revocar equipo",
        paragraphs: buildRevokeWarning(terminal, await reportOf(terminal), Date.now()),
        confirmLabel: "Revocar",
        act: () => terminals.updateStatus(terminal.id, "REVOKED"),
        success: `Equipo "${terminal.deviceName}" revocado.`,
      })),

    // Uses the warning for revoking, plus a sentence about leaving the list. An unfetched device
    // doesn't need that sentence, as its own warning already speaks of removing.
    remove: (terminal: Terminal) =>
      askQuestion(async () => ({
        title: "Quitar equipo",
        paragraphs: [
          ...buildRevokeWarning(terminal, await reportOf(terminal), Date.now()),
          ...(terminal.isUnfetched ? [] : ["Después se quitará de la lista de equipos."]),
        ],
        confirmLabel: "Quitar",
        act: () =>
          removeDevice(terminal, { terminals, isThisDevice: terminal.id === thisDevice.id }),
        success: `Caja "${terminal.deviceName}" quitada.`,
      })),

    // Drops the record without fetching a report; the table offers it for revoked devices, for
    // which `reportOf` would give null anyway.
    forget: (terminal: Terminal) =>
      askQuestion(async () => ({
        title: "Eliminar de la lista",
        paragraphs: [`¿Eliminar de la lista el equipo "${terminal.deviceName}"?`],
        confirmLabel: "Eliminar",
        act: () => terminals.remove(terminal.id),
        success: "Equipo eliminado de la lista.",
      })),
  };
}

/**
 * "PENDING" is left out, so no action here can send a device back to waiting.
 */
type SettableStatus = "APPROVED" | "SUSPENDED" | "REVOKED";

/** A device that is paused sends no reports. */
const reportOf = async ({ id, status }: Terminal) =>
  status === "APPROVED" ? serviceRegistry.platform.fetchDeviceSyncHealth(id) : null;

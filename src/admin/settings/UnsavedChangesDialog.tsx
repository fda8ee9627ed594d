/*
 * Asks what to do with unsaved edits when the user is about to leave: stay, leave without them, or
 * save. It decides nothing itself and only calls back.
 */
import { useId } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { ModalShell } from "#app/widgets/ModalShell";

interface UnsavedChangesDialogProps {
  /**
   * While true, all three buttons and the dialog are marked busy, and the save button reads
   * "Guardando...".
   */
  isSaving: boolean;
  onSave: () => void;
  onDiscard: () => void;
  /**
   * Also runs when the dialog itself is closed, so dismissing it counts as going on editing.
   */
  onStay: () => void;
}

export function UnsavedChangesDialog(props: UnsavedChangesDialogProps) {
  const { isSaving, onSave, onDiscard, onStay } = props;
  return (
    <ModalShell
      id={useId()}
      title="Tienes cambios sin guardar"
      onClose={onStay}
      isBusy={isSaving}
      footer={
        <>
          <ActionButton
            label="Seguir editando"
            variant="secondary"
            onClick={onStay}
            isBusy={isSaving}
          />
          <ActionButton
            label="Salir sin guardar"
            variant="secondary"
            onClick={onDiscard}
            isBusy={isSaving}
          />
          <ActionButton
            label={isSaving ? "Guardando..." : "Guardar cambios"}
            onClick={onSave}
            isBusy={isSaving}
            data-starts-focused
          />
        </>
      }
    >
      Cambiaste datos del negocio y no los guardaste. Si sales ahora, se pierden.
    </ModalShell>
  );
}

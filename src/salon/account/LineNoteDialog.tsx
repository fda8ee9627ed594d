import { useState } from "react";
import { FormDialog } from "#app/widgets/FormDialog";
import { TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import { maxNoteLength } from "../kitchen/modifierRules";

interface LineNoteDialogProps {
  /** "Lomo saltado Grande" */
  lineName: string;
  initialNote: string;
  onSave: (note: string) => void;
  onClose: () => void;
}

export function LineNoteDialog({ lineName, initialNote, onSave, onClose }: LineNoteDialogProps) {
  const [note, setNote] = useState(initialNote);
  const save = useAction(async () => {
    onSave(note);
    onClose();
  });
  return (
    <FormDialog
      title={lineName}
      formName={`Nota de ${lineName}`}
      submitLabel="Guardar nota"
      action={save}
      onClose={onClose}
    >
      <TextField
        label="Nota para cocina"
        placeholder="Sin cebolla, bien cocido..."
        maxLength={maxNoteLength}
        autoFocus
        value={note}
        onChange={setNote}
      />
    </FormDialog>
  );
}

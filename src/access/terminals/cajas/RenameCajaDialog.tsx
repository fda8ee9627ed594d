/*
 * Asks for a till's new name and saves it through the onRename it is given. The field starts with
 * the present name, and the dialog closes itself once the save is through.
 */
import { useState } from "react";
import { maxDeviceNameLength } from "#access/deviceAccess/accessRequestRules";
import { FormDialog } from "#app/widgets/FormDialog";
import { TextField } from "#app/widgets/TextField";
import { showToast } from "#app/widgets/toasts";
import { useAction } from "#app/widgets/useAction";
import type { Terminal } from "../cajaRules";

interface RenameCajaDialogProps {
  caja: Terminal;
  onRename: (id: string, name: string) => Promise<void>;
  onClose: () => void;
}

export function RenameCajaDialog({ caja, onRename, onClose }: RenameCajaDialogProps) {
  const [name, setName] = useState(caja.deviceName);
  // Spaces at the ends don't count: " Caja 2 " is saved as "Caja 2", and a field of nothing but
  // spaces can't be submitted.
  const newName = name.trim();
  const save = useAction(async () => {
    // An unchanged name skips both the call and the toast and just closes. If onRename fails,
    // onClose below isn't reached and the dialog stays open with the typed text.
    if (newName !== caja.deviceName) {
      await onRename(caja.id, newName);
      showToast(`Caja renombrada a "${newName}".`, "SUCCESS", 3500);
    }
    onClose();
  });
  return (
    <FormDialog
      title="Renombrar caja"
      submitLabel={save.isRunning ? "Guardando..." : "Guardar"}
      canSubmit={newName !== ""}
      action={save}
      onClose={onClose}
    >
      <TextField
        label="Nombre"
        value={name}
        onChange={setName}
        maxLength={maxDeviceNameLength}
        required
      />
    </FormDialog>
  );
}

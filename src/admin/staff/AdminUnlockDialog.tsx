/*
 * Asks for the signed-in user's own password and reports through `onUnlocked` once it matches. The
 * check itself is done by `useOwnPassword`; a wrong password becomes an error thrown inside the
 * action that `FormDialog` runs.
 */
import { KeyRound } from "lucide-react";
import { useState } from "react";
import { useOwnPassword } from "#access/signIn/useOwnPassword";
import { useSession } from "#app/session";
import { FormDialog } from "#app/widgets/FormDialog";
import { PasswordField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";

interface AdminUnlockDialogProps {
  /** Whether somebody's form opens next. */
  isForEditing: boolean;
  onClose: () => void;
  /**
   * Called only after a match. This component doesn't call `onClose` as well, so whoever opened it
   * decides what is shown next.
   */
  onUnlocked: () => void;
}

/** Asks the administrator who he is before credentials can be changed. */
export function AdminUnlockDialog(props: AdminUnlockDialogProps) {
  const { isForEditing, onClose, onUnlocked } = props;
  const { user: admin } = useSession();
  const isOwnPassword = useOwnPassword();
  // Kept only in this component's state, so it is gone once the dialog is taken off the screen.
  const [password, setPassword] = useState("");
  const unlock = useAction(async () => {
    // Throwing here keeps `onUnlocked` from being reached.
    if (!(await isOwnPassword(password))) {
      throw new Error("Contraseña de administrador incorrecta. Intente nuevamente.");
    }
    onUnlocked();
  });
  return (
    <FormDialog
      title="Autorización de Administrador"
      icon={KeyRound}
      submitLabel="Confirmar y Desbloquear"
      canSubmit={password !== ""}
      action={unlock}
      onClose={onClose}
    >
      <p>
        {isForEditing
          ? "Ingrese su contraseña para editar al colaborador"
          : "Ingrese su contraseña para desbloquear la edición"}
      </p>
      <PasswordField
        label={`Contraseña de Administrador (${admin.name})`}
        placeholder="Ingrese su contraseña..."
        hint="Protege la edición de credenciales del personal."
        value={password}
        onChange={setPassword}
        required
      />
    </FormDialog>
  );
}

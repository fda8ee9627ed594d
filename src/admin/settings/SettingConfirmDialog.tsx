/*
 * Asks for a last confirmation, with the user's own password when the level is PASSWORD.
 * Submitting runs one action that checks the password first and calls onConfirm only if it
 * matches. The form dialog receives that action.
 */
import { Settings, TriangleAlert } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useOwnPassword } from "#access/signIn/useOwnPassword";
import { useSession } from "#app/session";
import { FormDialog } from "#app/widgets/FormDialog";
import { PasswordField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";

interface SettingConfirmDialogProps {
  /** PASSWORD for what changes how the system works. */
  level: "PASSWORD" | "CONFIRM";
  title: string;
  summary: string;
  confirmLabel: string;
  children?: ReactNode;
  onCancel: () => void;
  /** Closes the dialog. */
  onConfirm: () => void | Promise<void>;
}

/** The question before a setting of the business is changed. */
export function SettingConfirmDialog(props: SettingConfirmDialogProps) {
  const { level, title, summary, confirmLabel, children, onCancel, onConfirm } = props;
  const { user } = useSession();
  const isOwnPassword = useOwnPassword();
  // Kept only in this component's state, so it is gone once the caller takes the dialog away, and
  // the next question starts empty.
  const [password, setPassword] = useState("");
  const asksPassword = level === "PASSWORD";
  const confirm = useAction(
    async () => {
      // With CONFIRM the first half is false, so no password check is made.
      if (asksPassword && !(await isOwnPassword(password))) {
        // Throwing here leaves the action before onConfirm, so a wrong password changes nothing.
        throw new Error("Contraseña incorrecta. Intenta de nuevo.");
      }
      // Awaited so that the action counts as running until the change itself has finished.
      await onConfirm();
    },
    asksPassword ? "No se pudo comprobar la contraseña." : undefined,
  );

  return (
    <FormDialog
      title={title}
      icon={asksPassword ? TriangleAlert : Settings}
      submitLabel={asksPassword && confirm.isRunning ? "Comprobando..." : confirmLabel}
      canSubmit={!asksPassword || password !== ""}
      action={confirm}
      onClose={onCancel}
    >
      <p>{summary}</p>
      {children}
      {asksPassword && (
        <PasswordField
          label={`Tu contraseña (${user.name})`}
          hint="Esta opción cambia cómo trabaja el sistema; se pide para evitar cambios por accidente."
          value={password}
          onChange={setPassword}
          required
        />
      )}
    </FormDialog>
  );
}

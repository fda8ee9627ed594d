import { type ReactNode, useState } from "react";
import { useHostedPassword } from "#access/signIn/useOwnPassword";
import { useSession } from "#app/session";
import { FormDialog } from "#app/widgets/FormDialog";
import { Notice } from "#app/widgets/Notice";
import { PasswordField, TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";

interface PasswordConfirmDialogProps {
  title: string;
  confirmLabel: string;
  /** What else it takes, besides the word and the password. */
  canConfirm?: boolean | undefined;
  /** A word that must be typed exactly. */
  typeToConfirm?: string | undefined;
  onClose: () => void;
  /** Runs once the password was right; what it fails with is shown, and the dialog stays. */
  onConfirm: () => Promise<void>;
  /** What is about to happen. */
  warning: ReactNode;
  children?: ReactNode;
}

/** Before something that can't be undone: whoever sits here proves that she is who signed in. */
export function PasswordConfirmDialog(props: PasswordConfirmDialogProps) {
  const { title, confirmLabel, canConfirm = true, typeToConfirm, warning, children } = props;
  const { onClose, onConfirm } = props;
  const { user } = useSession();
  const requirePassword = useHostedPassword();
  const [word, setWord] = useState("");
  const [password, setPassword] = useState("");
  const isTyped = typeToConfirm === undefined || word.trim() === typeToConfirm.trim();
  const confirm = useAction(async () => {
    await requirePassword(password);
    await onConfirm();
    onClose();
  }, "No se pudo completar la accion.");

  return (
    <FormDialog
      title={title}
      submitLabel={confirm.isRunning ? "Procesando..." : confirmLabel}
      isDanger
      canSubmit={canConfirm && isTyped && password !== ""}
      action={confirm}
      onClose={onClose}
    >
      <Notice variant="warning">{warning}</Notice>
      {children}
      {typeToConfirm !== undefined && (
        <>
          <p>
            Escriba <strong>{typeToConfirm}</strong> para confirmar
          </p>
          <TextField
            label="Nombre del negocio"
            isLabelHidden
            autoComplete="off"
            value={word}
            onChange={setWord}
          />
        </>
      )}
      <PasswordField
        label={`Su contraseña de SuperAdmin (${user.name})`}
        value={password}
        onChange={setPassword}
      />
    </FormDialog>
  );
}

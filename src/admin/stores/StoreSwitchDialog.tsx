/*
 * Asks for the user's password and then carries out the switch to another store. On submit it
 * refuses a blank input, has the password checked, awaits onConfirmed and closes. A step that
 * throws ends the chain, so the store doesn't change after a failed check.
 */
import { ShieldCheck } from "lucide-react";
import { useState } from "react";
import { useRequiredPassword } from "#access/signIn/useOwnPassword";
import { useSession } from "#app/session";
import { FormDialog } from "#app/widgets/FormDialog";
import { Notice } from "#app/widgets/Notice";
import { PasswordField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import type { Tenant } from "#core/db/records/tenant";
import { storeCardName } from "./storeScopeRules";

interface StoreSwitchDialogProps {
  target: Tenant;
  onConfirmed: () => Promise<void>;
  onClose: () => void;
}

/** Asks who is there before the device works for another store. */
export function StoreSwitchDialog({ target, onConfirmed, onClose }: StoreSwitchDialogProps) {
  const { user } = useSession();
  const requirePassword = useRequiredPassword();
  // Lives in the dialog's own state, so it is gone once the parent stops rendering the dialog.
  const [password, setPassword] = useState("");
  const confirm = useAction(async () => {
    // Spaces at either end don't count, and an input of spaces alone is treated as missing before
    // any check starts.
    const typed = password.trim();
    if (!typed) throw new Error("Por favor ingrese su contraseña para continuar.");
    // Has to be awaited before onConfirmed: otherwise the switch would start while the check is
    // still running.
    await requirePassword(typed);
    await onConfirmed();
    onClose();
  }, "Ocurrió un error al verificar sus credenciales.");

  return (
    <FormDialog
      title="Confirmar Cambio de Tienda"
      icon={ShieldCheck}
      submitLabel={confirm.isRunning ? "Verificando..." : "Autorizar y Cambiar"}
      action={confirm}
      onClose={onClose}
    >
      <p>Autenticación de seguridad requerida</p>
      <Notice>
        Vas a cambiar de tienda activa a: <strong>{storeCardName(target)}</strong>
        <br />
        Para garantizar la seguridad de tus datos, ingresa tu contraseña de usuario.
      </Notice>
      <PasswordField
        label={`Contraseña de ${user.name}`}
        placeholder="Ingresa tu contraseña"
        value={password}
        onChange={setPassword}
      />
    </FormDialog>
  );
}

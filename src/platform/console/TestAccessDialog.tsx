/*
 * Takes a password typed twice for one administrator's address and passes it to onSave once
 * testAccessError finds nothing wrong. Both entries are held here, TestPasswordFields only shows
 * and reports them, and the dialog closes after onSave resolved.
 */
import { useState } from "react";
import { FormDialog } from "#app/widgets/FormDialog";
import { useAction } from "#app/widgets/useAction";
import type { Tenant } from "#core/db/records/tenant";
import { tenantName } from "./directoryRules";
import { testAccessError } from "./newTenantRules";
import { TestPasswordFields } from "./TestPasswordFields";

interface TestAccessDialogProps {
  tenant: Tenant;
  email: string;
  /** Of accounts that enter without e-mail. */
  testDomain: string;
  onClose: () => void;
  onSave: (password: string) => Promise<void>;
}

/** An invitation to this administrator would reach nobody: he gets a password instead. */
export function TestAccessDialog(props: TestAccessDialogProps) {
  const { tenant, email, testDomain, onClose, onSave } = props;
  const [password, setPassword] = useState("");
  const [confirm, setConfirm] = useState("");
  const save = useAction(async () => {
    // The repetition is compared here and goes no further. "corta" fails for being under 8
    // characters, "una clave" repeated as "otra clave" for not matching.
    const problem = testAccessError(email, password, testDomain, confirm);
    if (problem) throw new Error(problem);
    await onSave(password);
    onClose();
  });

  return (
    <FormDialog
      title={`Acceso de prueba · ${tenantName(tenant)}`}
      submitLabel={save.isRunning ? "Creando..." : "Crear acceso"}
      action={save}
      onClose={onClose}
    >
      <p>
        A <strong>{email}</strong> no llegan mensajes. Escribe la clave con la que entrará.
      </p>
      <TestPasswordFields
        password={password}
        confirm={confirm}
        onChange={(typed, repeated) => {
          // The fields report both values on each keystroke; React batches the two updates into
          // one render.
          setPassword(typed);
          setConfirm(repeated);
        }}
      />
    </FormDialog>
  );
}

import { KeyRound } from "lucide-react";
import { useEffect, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { FormDialog } from "#app/widgets/FormDialog";
import { Notice } from "#app/widgets/Notice";
import { SelectField } from "#app/widgets/SelectField";
import { PasswordField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import type { User } from "#core/db/records/user";
import { gateLockedText } from "./managerGateService";

interface ManagerPasswordDialogProps {
  onApproved: () => void;
  onClose: () => void;
}

/** A cashier calls a manager over, who types his password here. */
export function ManagerPasswordDialog({ onApproved, onClose }: ManagerPasswordDialogProps) {
  const { managerGate } = serviceRegistry;
  const { managers, problem } = useManagers();
  const [chosenId, setChosenId] = useState("");
  const [password, setPassword] = useState("");
  const [isLocked, setIsLocked] = useState(() => managerGate.isLocked());
  const manager = managers.find(({ id }) => id === chosenId) ?? managers[0];

  const authorize = useAction(async () => {
    if (!manager) return;
    try {
      await managerGate.authorize(manager, password);
    } finally {
      setIsLocked(managerGate.isLocked());
    }
    onApproved();
  });

  return (
    <FormDialog
      title="Crear producto nuevo"
      formName="Clave del encargado"
      icon={KeyRound}
      submitLabel="Autorizar"
      canSubmit={manager !== undefined && !isLocked}
      action={authorize}
      onClose={onClose}
      ignoresClicksBeside
    >
      <p>Solo un encargado puede crear productos. Pídele que escriba su contraseña.</p>
      {problem && <Notice variant="danger">{problem}</Notice>}
      {isLocked && !authorize.error && <Notice variant="warning">{gateLockedText}</Notice>}
      <SelectField
        label="Encargado"
        options={managers.map(({ id, name }) => ({ value: id, label: name }))}
        value={manager?.id ?? ""}
        onChange={setChosenId}
      />
      <PasswordField
        label="Contraseña del encargado"
        autoComplete="off"
        data-starts-focused
        value={password}
        onChange={setPassword}
      />
    </FormDialog>
  );
}

/** Who can approve here, and why nobody can. */
function useManagers() {
  const { store, storeId } = useSession();
  const [managers, setManagers] = useState<readonly User[]>([]);
  const [problem, setProblem] = useState<string | null>(null);

  useEffect(() => {
    let isOver = false;
    serviceRegistry.managerGate.listManagers(storeId, store).then(
      (found) => {
        if (isOver) return;
        setManagers(found);
        if (found.length === 0) {
          setProblem(
            "No hay encargados en esta tienda. Pide al administrador que cree el producto.",
          );
        }
      },
      (error: unknown) => {
        console.error("[encargados]", error);
        if (!isOver) setProblem("No se pudo cargar la lista de encargados");
      },
    );
    return () => {
      isOver = true;
    };
  }, [storeId, store]);

  return { managers, problem };
}

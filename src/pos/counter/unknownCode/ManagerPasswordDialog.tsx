/*
 * Asks for a manager's password before a product may be created. The gate supplies the manager,
 * the loading state and the lock, which the dialog turns into notices and a submit button that is
 * on or off. Once the gate has authorized, the dialog only reports it and leaves the next step to
 * the caller.
 */
import { KeyRound } from "lucide-react";
import { ManagerFields } from "#access/approvals/managerGate/ManagerFields";
import { gateLockedText } from "#access/approvals/managerGate/managerGateService";
import { useManagerGate } from "#access/approvals/managerGate/useManagerGate";
import { FormDialog } from "#app/widgets/FormDialog";
import { Notice } from "#app/widgets/Notice";
import { useAction } from "#app/widgets/useAction";

interface ManagerPasswordDialogProps {
  onApproved: () => void;
  onClose: () => void;
}

/** A cashier calls a manager over, who types his password here. */
export function ManagerPasswordDialog({ onApproved, onClose }: ManagerPasswordDialogProps) {
  const gate = useManagerGate();
  // The order matters: onApproved runs only after the gate's promise has resolved. If it rejects,
  // the approval is never reached.
  const authorize = useAction(async () => {
    await gate.authorize();
    onApproved();
  });

  // A list that failed to load and one that loaded without a manager get different notices, as
  // only the second calls for the administrator. The lock notice gives way to an error of the
  // action, so the two don't show together.
  return (
    <FormDialog
      title="Crear producto nuevo"
      formName="Clave del encargado"
      icon={KeyRound}
      submitLabel="Autorizar"
      canSubmit={gate.manager !== undefined && !gate.isLocked}
      action={authorize}
      onClose={onClose}
    >
      <p>Solo un encargado puede crear productos. Pídele que escriba su contraseña.</p>
      {gate.loading === "FAILED" && (
        <Notice variant="danger">No se pudo cargar la lista de encargados</Notice>
      )}
      {gate.loading === "DONE" && !gate.manager && (
        <Notice variant="danger">
          No hay encargados en esta tienda. Pide al administrador que cree el producto.
        </Notice>
      )}
      {gate.isLocked && !authorize.error && <Notice variant="warning">{gateLockedText}</Notice>}
      <ManagerFields gate={gate} label="Encargado" startsFocused />
    </FormDialog>
  );
}

/*
 * Lets the owner move one device to another store. The caller has already worked out the refusal
 * and the warnings; here a refusal blocks the form, while warnings are only displayed. Confirming
 * runs `onReassign`, then a toast, then `onClose`, in that order.
 */
import { useState } from "react";
import { FormDialog } from "#app/widgets/FormDialog";
import { Notice } from "#app/widgets/Notice";
import { SelectField } from "#app/widgets/SelectField";
import { showToast } from "#app/widgets/toasts";
import { useAction } from "#app/widgets/useAction";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import type { Terminal } from "../cajaRules";
import { tenantOptions } from "./businessDeviceRules";

interface ReassignTerminalModalProps {
  terminal: Terminal;
  /** Why it can't be moved yet. */
  refusal: string | null;
  /** What it could no longer send for the business that it leaves. */
  warnings: readonly string[];
  tenants: readonly Tenant[];
  onReassign: (id: string, tenantId: TenantId) => Promise<void>;
  onClose: () => void;
}

export function ReassignTerminalModal(props: ReassignTerminalModalProps) {
  const { terminal, refusal, warnings, tenants, onReassign, onClose } = props;
  // Starts at the device's present store, which can't be submitted until another is chosen. A
  // device without a store starts at the first of the list and can be confirmed at once. The
  // initial value is read only when the dialog is mounted.
  const [tenantId, setTenantId] = useState<TenantId>(terminal.tenantId || tenants[0]?.id || "");
  // Stays undefined when the chosen id isn't in `tenants`, as with an empty list, and that keeps
  // the form from being submitted.
  const target = tenants.find(({ id }) => id === tenantId);
  // If `onReassign` rejects, neither the toast nor `onClose` is reached, so success is never told
  // for a move that failed.
  const move = useAction(async () => {
    await onReassign(terminal.id, tenantId);
    const business = target?.tradeName || "nuevo negocio";
    showToast(`Equipo "${terminal.deviceName}" asignado a "${business}".`, "SUCCESS", 3500);
    onClose();
  });

  return (
    <FormDialog
      title="Mover Computadora a Otro Negocio"
      submitLabel={move.isRunning ? "Guardando..." : "Confirmar Reasignación"}
      canSubmit={!refusal && target !== undefined && tenantId !== terminal.tenantId}
      action={move}
      onClose={onClose}
    >
      <p>Reasignar la autorización de esta máquina</p>
      <p>
        Terminal Seleccionada: <strong>{terminal.deviceName}</strong> ({terminal.fingerprint})
      </p>
      {refusal && <Notice variant="danger">{refusal}</Notice>}
      {warnings.map((warning) => (
        <Notice key={warning} variant="warning">
          {warning}
        </Notice>
      ))}
      <SelectField
        label="Seleccionar Nueva Empresa Destino"
        hint="A partir de la reasignación, esta computadora operará con los datos de la nueva empresa seleccionada."
        options={tenantOptions(tenants)}
        value={tenantId}
        onChange={setTenantId}
        required
      />
    </FormDialog>
  );
}

/*
 * Lets the owner approve a waiting device after comparing its code, giving it a name and a
 * business. Both fields are filled in beforehand from the terminal and from the business filter in
 * use, so often a glance and a press are enough. The approval goes out through onApprove; the
 * toast and the closing follow only if that succeeds.
 */
import { useState } from "react";
import { maxDeviceNameLength } from "#access/deviceAccess/accessRequestRules";
import { FormDialog } from "#app/widgets/FormDialog";
import { Notice } from "#app/widgets/Notice";
import { SelectField } from "#app/widgets/SelectField";
import { TextField } from "#app/widgets/TextField";
import { showToast } from "#app/widgets/toasts";
import { useAction } from "#app/widgets/useAction";
import { displayDateTime } from "#core/calendar";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import type { Terminal } from "../cajaRules";
import { type BusinessFilter, tenantOptions } from "./businessDeviceRules";

/**
 * Stands in for a missing name twice: as the first content of the field, and again on sending if
 * the field holds nothing but spaces.
 */
const usualName = "Caja Mostrador";

interface ApproveTerminalModalProps {
  terminal: Terminal;
  tenants: readonly Tenant[];
  /** The one whose devices are shown. */
  business: BusinessFilter;
  /**
   * Expected to reject on failure: the dialog closes after it resolves, so a failure that resolved
   * quietly would be told as a success.
   */
  onApprove: (
    id: string,
    approval: { readonly deviceName: string; readonly tenantId: TenantId },
  ) => Promise<void>;
  onClose: () => void;
}

export function ApproveTerminalModal(props: ApproveTerminalModalProps) {
  const { terminal, tenants, business, onApprove, onClose } = props;
  const { fingerprint, osInfo, hardwareSummary, requestedBy, requestedAt } = terminal;
  const [name, setName] = useState(terminal.deviceName || usualName);
  // Worked out once, when the dialog mounts; a later change of the props doesn't move the choice.
  // The business being shown comes first, then the terminal's own, then the first in the list.
  // With the filter on "UNASSIGNED", a terminal of business "b2" starts on "b2", and one without a
  // business starts on the first tenant.
  const [tenantId, setTenantId] = useState<TenantId>(() => {
    const shown = business === "UNASSIGNED" ? null : business;
    // With no tenants at all this ends up empty, and canSubmit then keeps the form from being
    // sent.
    return shown ?? (terminal.tenantId || tenants[0]?.id || "");
  });
  const approve = useAction(async () => {
    await onApprove(terminal.id, { deviceName: name.trim() || usualName, tenantId });
    showToast(`Equipo "${name}" aprobado.`, "SUCCESS", 3500);
    onClose();
  });

  return (
    <FormDialog
      title="Aprobar equipo"
      submitLabel={approve.isRunning ? "Aprobando..." : "Aprobar equipo"}
      canSubmit={tenantId !== ""}
      action={approve}
      onClose={onClose}
    >
      <div>
        <p>
          Código del equipo: <strong>{fingerprint}</strong>
        </p>
        <p>{[osInfo, hardwareSummary].filter(Boolean).join(" · ")}</p>
        {requestedBy && (
          <p>
            Solicitado por {requestedBy}
            {requestedAt && ` el ${displayDateTime(requestedAt)}`}
          </p>
        )}
      </div>
      <Notice variant="warning">
        Compruebe que el código coincide con el que muestra la pantalla del equipo antes de aprobar.
      </Notice>
      <TextField
        label="Nombre Asignado a la Terminal"
        placeholder="Ej: Caja 1 - Principal"
        value={name}
        onChange={setName}
        maxLength={maxDeviceNameLength}
        required
      />
      <SelectField
        label="Negocio al que Pertenecerá"
        options={tenantOptions(tenants)}
        value={tenantId}
        onChange={setTenantId}
        required
      />
    </FormDialog>
  );
}

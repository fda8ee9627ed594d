import { KeyRound } from "lucide-react";
import { useState } from "react";
import { canManageStore, isManagerRole } from "#admin/staff/roleRules";
import { chainStoreIds } from "#admin/stores/storeScopeRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { FormDialog } from "#app/widgets/FormDialog";
import { Notice } from "#app/widgets/Notice";
import { SelectField } from "#app/widgets/SelectField";
import { PasswordField, TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { UserId } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";

interface SupervisorVoidDialogProps {
  /** "Lomo saltado Grande", or "la cuenta". */
  subject: string;
  confirmLabel?: string | undefined;
  /** Else guests saw it on their pre-bill. */
  wasSent: boolean;
  /** What it fails with is shown here; else the dialog closes. */
  onConfirm: (reason: string, supervisorId: UserId) => Promise<void>;
  onClose: () => void;
}

/** The kitchen has begun, or the guests have seen it on paper: somebody who answers for the store agrees that it was in vain. */
export function SupervisorVoidDialog(props: SupervisorVoidDialogProps) {
  const { subject, confirmLabel = "Anular plato", onConfirm, onClose } = props;
  const { user } = useSession();
  const { supervisors, problem } = useSupervisors();
  const [reason, setReason] = useState("");
  const [chosenId, setChosenId] = useState<UserId>("");
  const [password, setPassword] = useState("");
  const supervisor =
    supervisors.find(({ id }) => id === chosenId) ??
    supervisors.find(({ id }) => id === user.id) ??
    supervisors[0];

  const confirm = useAction(async () => {
    if (!supervisor) return;
    if (!reason.trim()) throw new Error("Escribe el motivo de la anulación");
    await serviceRegistry.managerGate.authorize(supervisor, password);
    await onConfirm(reason.trim(), supervisor.id);
    onClose();
  });

  return (
    <FormDialog
      title={`Anular ${subject}`}
      icon={KeyRound}
      submitLabel={confirmLabel}
      isDanger
      canSubmit={supervisor !== undefined}
      action={confirm}
      onClose={onClose}
    >
      <p>
        {props.wasSent
          ? "Cocina ya recibió lo que se anula."
          : "Lo que se anula ya estaba en la precuenta."}{" "}
        Un supervisor debe autorizar la anulación con su contraseña.
      </p>
      {problem && <Notice variant="danger">{problem}</Notice>}
      <TextField label="Motivo" autoFocus value={reason} onChange={setReason} />
      <SelectField
        label="Supervisor"
        options={supervisors.map(({ id, name }) => ({ value: id, label: name }))}
        value={supervisor?.id ?? ""}
        onChange={setChosenId}
      />
      <PasswordField
        label="Contraseña del supervisor"
        autoComplete="off"
        value={password}
        onChange={setPassword}
      />
    </FormDialog>
  );
}

/** Whoever answers for this store, also from another one of the business. */
function useSupervisors(): { supervisors: readonly User[]; problem: string | null } {
  const { storeId, stores } = useSession();
  const found = useLiveQuery(async () => {
    try {
      const people = await serviceRegistry.users.getUsersByTenants(chainStoreIds(storeId, stores));
      const supervisors = people.filter(
        (person) =>
          isManagerRole(person.role) &&
          person.role !== "SUPERADMIN" &&
          canManageStore(person, storeId),
      );
      return { supervisors, problem: null };
    } catch (error) {
      console.error("[supervisores]", error);
      return { supervisors: [], problem: "No se pudo cargar la lista de supervisores" };
    }
  }, [storeId, stores]);
  return found ?? { supervisors: [], problem: null };
}

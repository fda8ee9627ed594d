import { type ReactNode, useState } from "react";
import { ManagerFields } from "#access/approvals/managerGate/ManagerFields";
import { useManagerGate } from "#access/approvals/managerGate/useManagerGate";
import { FormDialog } from "#app/widgets/FormDialog";
import type { IconComponent } from "#app/widgets/icon";
import { Notice } from "#app/widgets/Notice";
import { TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import type { UserId } from "#core/db/records/ids";

/** What somebody gave for a step that can't be undone. */
export interface Reasoned {
  /** Empty where none was asked. */
  readonly reason: string;
  /** The manager who typed a password; absent where none was asked. */
  readonly authorizedBy?: UserId | undefined;
}

interface ReasonDialogProps {
  title: string;
  icon?: IconComponent | undefined;
  confirmLabel: string;
  isReasonRequired: boolean;
  /** A manager types a password, too. */
  needsSupervisor: boolean;
  /** It closes the dialog itself once it has succeeded. */
  onConfirm: (given: Reasoned) => Promise<void>;
  onClose: () => void;
  /** What is about to happen. */
  children: ReactNode;
}

/** Asks for the reason of a step that can't be undone or lowers money, and for a manager where one is needed. */
export function ReasonDialog(props: ReasonDialogProps) {
  const { isReasonRequired, needsSupervisor, onConfirm } = props;
  const [reason, setReason] = useState("");
  const gate = useManagerGate(needsSupervisor);

  const confirm = useAction(async () => {
    if (isReasonRequired && !reason.trim()) throw new Error("Escribe el motivo");
    const authorizedBy = needsSupervisor ? await gate.authorize() : undefined;
    await onConfirm({ reason: reason.trim(), authorizedBy });
  });

  return (
    <FormDialog
      title={props.title}
      icon={props.icon}
      submitLabel={props.confirmLabel}
      cancelLabel="Volver"
      isDanger
      action={confirm}
      onClose={props.onClose}
    >
      <p>{props.children}</p>
      <TextField
        label="Motivo"
        isOptional={!isReasonRequired}
        value={reason}
        onChange={(text) => {
          setReason(text);
          confirm.clearError();
        }}
      />
      {needsSupervisor && <ManagerFields gate={gate} label="Encargado que autoriza" />}
      {needsSupervisor && gate.loading !== "BUSY" && !gate.manager && (
        <Notice variant="danger">No hay encargados en esta tienda. Pídelo al administrador.</Notice>
      )}
    </FormDialog>
  );
}

import { KeyRound } from "lucide-react";
import { ManagerFields } from "#access/approvals/managerGate/ManagerFields";
import { useManagerGate } from "#access/approvals/managerGate/useManagerGate";
import { FormDialog } from "#app/widgets/FormDialog";
import { useAction } from "#app/widgets/useAction";
import type { UserId } from "#core/db/records/ids";

interface BilledMergeDialogProps {
  onApproved: (authorizedBy: UserId) => Promise<void>;
  onClose: () => void;
}

/** Guests hold a bill that would no longer be right: a manager agrees, whoever works with this device. */
export function BilledMergeDialog({ onApproved, onClose }: BilledMergeDialogProps) {
  const gate = useManagerGate();
  const approve = useAction(async () => {
    await onApproved(await gate.authorize());
    onClose();
  });
  return (
    <FormDialog
      title="Juntar las cuentas"
      icon={KeyRound}
      submitLabel="Juntar las cuentas"
      action={approve}
      onClose={onClose}
    >
      <p>Una de las mesas ya pidió su cuenta. Un encargado debe autorizar que se junten.</p>
      <ManagerFields gate={gate} label="Encargado que autoriza" />
    </FormDialog>
  );
}

/*
 * Asks for one person out of those offered and hands the choice to the caller. The options come
 * from the signed-in user, the staff and any extra ids. The choice lives in the dialog until it is
 * submitted, and the caller's onConfirm does the actual work.
 */
import { User as Person } from "lucide-react";
import { useState } from "react";
import { useSession } from "#app/session";
import { ChoiceField } from "#app/widgets/ChoiceField";
import { FormDialog } from "#app/widgets/FormDialog";
import { useAction } from "#app/widgets/useAction";
import type { UserId } from "#core/db/records/ids";
import { useStaff } from "./useStaff";
import { waiterOptions } from "./waiterOptionRules";

interface WaiterPickerDialogProps {
  title: string;
  submitLabel: string;
  /** Who is chosen when it opens. */
  waiterId: UserId;
  /** People to offer though they are no waiters. */
  extraWaiterIds?: readonly UserId[] | undefined;
  /** What it fails with is shown here; else the dialog closes. */
  onConfirm: (waiterId: UserId) => Promise<void>;
  onClose: () => void;
}

/** Who answers for a table. */
export function WaiterPickerDialog(props: WaiterPickerDialogProps) {
  const { title, submitLabel, extraWaiterIds, onConfirm, onClose } = props;
  const { user } = useSession();
  // The prop gives just the first value; a later change of it doesn't overwrite what was picked.
  const [waiterId, setWaiterId] = useState(props.waiterId);
  const waiters = waiterOptions(user, useStaff(), extraWaiterIds);
  // Closing waits for onConfirm. If that fails, onClose is skipped and the action keeps the error
  // for the form to show.
  const confirm = useAction(async () => {
    await onConfirm(waiterId);
    onClose();
  });

  // Submitting requires that the chosen person is among the options, which may not be so while the
  // staff are still being read.
  return (
    <FormDialog
      title={title}
      icon={Person}
      submitLabel={submitLabel}
      canSubmit={waiters.some(({ id }) => id === waiterId)}
      action={confirm}
      onClose={onClose}
    >
      <ChoiceField
        label="Mozo que atiende"
        groupName="Mozo"
        layout="columns"
        options={waiters.map(({ id, name }) => ({ value: id, label: name }))}
        value={waiterId}
        onChange={setWaiterId}
      />
    </FormDialog>
  );
}

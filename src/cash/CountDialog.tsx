import { Wallet } from "lucide-react";
import { type ReactNode, useId } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { ModalShell } from "#app/widgets/ModalShell";
import { Notice } from "#app/widgets/Notice";
import type { Action } from "#app/widgets/useAction";

interface CountDialogProps {
  title: string;
  submitLabel: string;
  canSubmit?: boolean | undefined;
  action: Action;
  onClose: () => void;
  children: ReactNode;
}

/** Where a drawer is counted. Neither Enter in a field nor a click beside it ends a count that is half done. */
export function CountDialog(props: CountDialogProps) {
  const { title, submitLabel, canSubmit = true, action, onClose, children } = props;
  return (
    <ModalShell
      id={useId()}
      title={title}
      icon={Wallet}
      onClose={onClose}
      isBusy={action.isRunning}
      wide
      ignoresClicksBeside
      footer={
        <>
          {action.error && <Notice variant="danger">{action.error}</Notice>}
          <ActionButton
            label="Cancelar"
            variant="secondary"
            onClick={onClose}
            isBusy={action.isRunning}
          />
          <ActionButton
            label={submitLabel}
            onClick={action.run}
            disabled={!canSubmit}
            isBusy={action.isRunning}
          />
        </>
      }
    >
      {children}
    </ModalShell>
  );
}

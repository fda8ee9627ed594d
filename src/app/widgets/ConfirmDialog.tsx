/*
 * Asks for a yes or no in a modal and runs the given action on yes. While the action runs, the
 * shell and both buttons are told that it is busy; if it fails, its error stands above the buttons
 * and the question stays, so it can be tried again.
 */
import { type ReactNode, useId } from "react";
import { ActionButton } from "./ActionButton";
import type { IconComponent } from "./icon";
import { ModalShell } from "./ModalShell";
import { Notice } from "./Notice";
import type { Action } from "./useAction";

interface ConfirmDialogProps {
  /** The question, as in "¿Anular esta venta?". */
  title: string;
  icon?: IconComponent | undefined;
  /** What happens then, and whether it can be undone. */
  children: ReactNode;
  /** The act itself, as in "Anular venta", never just "Sí". */
  confirmLabel: string;
  cancelLabel?: string | undefined;
  /**
   * Besides the colour, this moves the starting focus mark from the confirm button to the cancel
   * button. The other button gets undefined, because React would write a false data attribute out
   * as the text "false".
   */
  isDanger?: boolean | undefined;
  /**
   * Confirming only calls its run; onClose is not called after a success here, so the owner of the
   * action has to close the dialog.
   */
  action: Action;
  onClose: () => void;
}

export function ConfirmDialog(props: ConfirmDialogProps) {
  const { title, icon, children, confirmLabel, isDanger = false, action, onClose } = props;
  const { cancelLabel = "Cancelar" } = props;
  return (
    <ModalShell
      id={useId()}
      title={title}
      icon={icon}
      onClose={onClose}
      isBusy={action.isRunning}
      footer={
        <>
          {action.error && <Notice variant="danger">{action.error}</Notice>}
          <ActionButton
            label={cancelLabel}
            variant="secondary"
            onClick={onClose}
            isBusy={action.isRunning}
            data-starts-focused={isDanger || undefined}
          />
          <ActionButton
            label={confirmLabel}
            variant={isDanger ? "danger" : "primary"}
            onClick={() => action.run()}
            isBusy={action.isRunning}
            data-starts-focused={!isDanger || undefined}
          />
        </>
      }
    >
      {children}
    </ModalShell>
  );
}

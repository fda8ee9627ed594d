import { type ReactNode, useId, useState } from "react";
import { ActionButton } from "./ActionButton";
import type { IconComponent } from "./icon";
import { ModalShell } from "./ModalShell";
import { Notice } from "./Notice";
import type { Action } from "./useAction";
import { useUnloadWarning } from "./useUnloadWarning";

interface CountDialogProps {
  title: string;
  icon: IconComponent;
  submitLabel: string;
  canSubmit?: boolean | undefined;
  /** What is still missing before it can be confirmed. */
  blocker?: string | undefined;
  /** It holds something that nobody typed since it opened. */
  isBegun?: boolean | undefined;
  action: Action;
  onClose: () => void;
  children: ReactNode;
}

/**
 * Where money or goods are counted. Neither Enter in a field, which barcode readers press too, nor a click beside it
 * ends a count that is half done, and the browser asks before it loads the page anew.
 */
export function CountDialog(props: CountDialogProps) {
  const { title, icon, submitLabel, canSubmit = true, blocker, action, onClose, children } = props;
  const [isTyped, setIsTyped] = useState(false);
  useUnloadWarning(isTyped || props.isBegun === true);
  return (
    <ModalShell
      id={useId()}
      title={title}
      icon={icon}
      onClose={onClose}
      isBusy={action.isRunning}
      wide
      ignoresClicksBeside
      footer={
        <>
          {action.error && <Notice variant="danger">{action.error}</Notice>}
          {blocker && !action.error && <Notice variant="warning">{blocker}</Notice>}
          <ActionButton
            label="Cancelar"
            variant="secondary"
            onClick={onClose}
            isBusy={action.isRunning}
          />
          <ActionButton
            label={submitLabel}
            onClick={() => action.run()}
            disabled={!canSubmit || blocker !== undefined}
            isBusy={action.isRunning}
          />
        </>
      }
    >
      <div onInput={() => setIsTyped(true)}>{children}</div>
    </ModalShell>
  );
}

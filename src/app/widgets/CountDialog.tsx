import { type ReactNode, useId } from "react";
import { ActionButton } from "./ActionButton";
import styles from "./CountDialog.module.css";
import { useFormFactor } from "./formFactor";
import type { IconComponent } from "./icon";
import { ModalShell } from "./ModalShell";
import { Notice } from "./Notice";
import type { Action } from "./useAction";
import { useTypedMark, useUnsavedDialog } from "./useUnsavedDialog";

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

/** Where money or goods are counted. Enter in a field, which barcode readers press too, doesn't end a count. */
export function CountDialog(props: CountDialogProps) {
  const { title, icon, submitLabel, canSubmit = true, blocker, action, onClose, children } = props;
  const { isTyped, noteInput } = useTypedMark();
  const isPhone = useFormFactor().formFactor === "PHONE";
  const warning = blocker && !action.error && <Notice variant="warning">{blocker}</Notice>;
  const { guard, question } = useUnsavedDialog(isTyped || props.isBegun === true, onClose);
  return (
    <ModalShell
      id={useId()}
      title={title}
      icon={icon}
      onClose={onClose}
      isBusy={action.isRunning}
      wide
      {...guard}
      footer={
        <>
          {action.error && <Notice variant="danger">{action.error}</Notice>}
          {!isPhone && warning}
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
      <div onInput={noteInput}>{children}</div>
      {/* Above the buttons it would take the room of the fields. */}
      {isPhone && warning && <div className={styles.warning}>{warning}</div>}
      {question}
    </ModalShell>
  );
}

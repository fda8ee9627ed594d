import { type FormEvent, type ReactNode, useEffect, useId, useRef } from "react";
import { ActionButton, SubmitButton } from "./ActionButton";
import styles from "./FormDialog.module.css";
import type { IconComponent } from "./icon";
import { ModalShell } from "./ModalShell";
import { Notice } from "./Notice";
import type { Action } from "./useAction";
import { useTypedMark, useUnsavedDialog } from "./useUnsavedDialog";

interface FormDialogProps {
  title: string;
  /** What the form is called when it is read out, where the title says too little. */
  formName?: string | undefined;
  icon?: IconComponent | undefined;
  /** What the main button says; the title when it is missing. */
  submitLabel?: string | undefined;
  /** What the button that gives up says, where "Cancelar" could mean something else. */
  cancelLabel?: string | undefined;
  /** Sending destroys something or takes it back. */
  isDanger?: boolean | undefined;
  /** Whether what is filled in can be sent: ask the rule that guards the service. */
  canSubmit?: boolean | undefined;
  /** What sending does. It closes the dialog itself once it has succeeded. */
  action: Action;
  onClose: () => void;
  /** What the button at the top is called where "Cerrar" says too little. */
  closeLabel?: string | undefined;
  wide?: boolean | undefined;
  /** It holds something that nobody typed since it opened. */
  isBegun?: boolean | undefined;
  /** Much is tapped in it, which a click beside it would lose just as well. */
  ignoresClicksBeside?: boolean | undefined;
  /** What else can be done with what is filled in, before the two buttons. */
  otherActions?: ReactNode;
  children: ReactNode;
}

/**
 * One decision, one form. Enter sends it; a failure is told above the buttons and nothing is lost. Once something was
 * typed, only its buttons close it without a question.
 */
export function FormDialog(props: FormDialogProps) {
  const { title, icon, submitLabel = title, canSubmit = true, action, onClose, wide } = props;
  const id = useId();
  const formId = `${id}-form`;
  const form = useRef<HTMLFormElement>(null);
  const { isTyped, noteInput } = useTypedMark();
  const { guard, question } = useUnsavedDialog(isTyped || props.isBegun === true, onClose);

  useEffect(() => {
    // In a long form the field to put right may be out of sight.
    if (action.error) form.current?.querySelector<HTMLElement>("[aria-invalid]")?.focus();
  }, [action.error]);

  function submit(event: FormEvent) {
    event.preventDefault();
    event.stopPropagation();
    if (canSubmit) action.run();
  }

  return (
    <ModalShell
      id={id}
      title={title}
      icon={icon}
      onClose={onClose}
      closeLabel={props.closeLabel}
      isBusy={action.isRunning}
      wide={wide}
      {...guard}
      ignoresClicksBeside={guard.ignoresClicksBeside || props.ignoresClicksBeside}
      footer={
        <>
          {action.error && <Notice variant="danger">{action.error}</Notice>}
          {props.otherActions}
          <ActionButton
            label={props.cancelLabel ?? "Cancelar"}
            variant="secondary"
            onClick={onClose}
            isBusy={action.isRunning}
          />
          <SubmitButton
            label={submitLabel}
            variant={props.isDanger ? "danger" : "primary"}
            form={formId}
            disabled={!canSubmit}
            isBusy={action.isRunning}
          />
        </>
      }
    >
      <form
        ref={form}
        id={formId}
        aria-label={props.formName}
        className={styles.form}
        onInput={noteInput}
        onSubmit={submit}
        noValidate
      >
        {props.children}
      </form>
      {question}
    </ModalShell>
  );
}

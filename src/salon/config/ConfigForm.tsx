/*
 * Wraps the fields of a configuration screen in a form with its error, a cancel and a submit
 * button. Typing, and taps on toggle buttons, mark the form as touched, and that mark makes the
 * question about unsaved changes hold the page. Saving is left to the caller.
 */
import type { ReactNode } from "react";
import { ActionButton, SubmitButton } from "#app/widgets/ActionButton";
import { FormButtons } from "#app/widgets/FormButtons";
import { SectionCard } from "#app/widgets/SectionCard";
import { showTop } from "#app/widgets/showTop";
import { UnsavedPageQuestion } from "#app/widgets/UnsavedQuestion";
import { useTypedMark } from "#app/widgets/useUnsavedDialog";
import styles from "./ConfigForm.module.css";

interface ConfigFormProps {
  label: string;
  submitLabel: string;
  error: string | null;
  isBusy: boolean;
  canSubmit?: boolean | undefined;
  onSubmit: () => void;
  onCancel: () => void;
  children: ReactNode;
}

/** A form that takes the place of the list behind it. Enter saves it. */
export function ConfigForm(props: ConfigFormProps) {
  const { label, submitLabel, error, isBusy, canSubmit = true, onCancel, children } = props;
  const { isTyped, noteInput } = useTypedMark();
  return (
    <form
      ref={showTop}
      aria-label={label}
      className={styles.form}
      onInput={noteInput}
      // Categories are chosen with buttons, which tell of no input.
      onClickCapture={(event) => {
        // The tap may land on an icon or text inside the button, so closest climbs to the element
        // with aria-pressed. Other buttons, such as the one that cancels, have no such attribute
        // and by themselves don't count as a change.
        if (event.target instanceof Element && event.target.closest("[aria-pressed]")) {
          noteInput(event);
        }
      }}
      onSubmit={(event) => {
        // Without this the browser would send the form itself and reload the page.
        event.preventDefault();
        // Checked here as well as on the button, so that a submit event during a save doesn't
        // start a second one.
        if (canSubmit && !isBusy) props.onSubmit();
      }}
    >
      <SectionCard>
        <div className={styles.fields}>{children}</div>
      </SectionCard>
      <FormButtons error={error}>
        <ActionButton label="Cancelar" variant="secondary" onClick={onCancel} />
        <SubmitButton label={submitLabel} isBusy={isBusy} disabled={!canSubmit} />
      </FormButtons>
      <UnsavedPageQuestion isHolding={isTyped} />
    </form>
  );
}

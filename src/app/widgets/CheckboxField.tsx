/*
 * Both exported fields pass their props to TickField, which renders one native checkbox with its
 * label and note. They differ only in the class and, for the switch, the role, both set after the
 * caller's props so that they win.
 */
import { type ComponentProps, useId } from "react";
import styles from "./CheckboxField.module.css";
import { FieldNote, type FieldTexts } from "./Field";

/**
 * The native props that are left out are those set here: id and type by TickField, while onChange
 * hands over a plain boolean instead of an event.
 */
interface CheckboxFieldProps
  extends Pick<FieldTexts, "label" | "hint" | "error">,
    Omit<ComponentProps<"input">, "checked" | "onChange" | "id" | "type" | "value"> {
  checked: boolean;
  onChange: (checked: boolean) => void;
}

/** One of several things to tick, or a condition to accept before sending. */
export function CheckboxField(props: CheckboxFieldProps) {
  return <TickField {...props} className={styles.checkbox} />;
}

/** Something that is on or off, usually from that moment on. */
export function SwitchField(props: CheckboxFieldProps) {
  return <TickField {...props} role="switch" className={styles.switch} />;
}

function TickField({ label, hint, error, onChange, ...input }: CheckboxFieldProps) {
  const id = useId();
  // FieldNote renders nothing without a hint or error, so the input refers to this id only when
  // one of them is there.
  const noteId = `${id}-note`;
  return (
    <div className={styles.field}>
      <input
        {...input}
        type="checkbox"
        id={id}
        aria-describedby={error || hint ? noteId : undefined}
        aria-invalid={error ? true : undefined}
        onChange={(event) => onChange(event.target.checked)}
      />
      <label htmlFor={id} className={styles.label}>
        {label}
      </label>
      <div className={styles.note}>
        <FieldNote id={noteId} hint={hint} error={error} />
      </div>
    </div>
  );
}

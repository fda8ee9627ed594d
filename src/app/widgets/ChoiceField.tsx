import { type ReactNode, useId } from "react";
import styles from "./ChoiceField.module.css";
import { classNames } from "./classNames";

export interface ChoiceOption<Value extends string> {
  readonly value: Value;
  readonly label: ReactNode;
  readonly detail?: string | undefined;
}

interface ChoiceFieldProps<Value extends string> {
  label: string;
  /** How the choices are read out, where the label is half a sentence. */
  groupName?: string | undefined;
  options: readonly ChoiceOption<Value>[];
  /** One that isn't among the options leaves them all open. */
  value: Value;
  onChange: (value: Value) => void;
  /** How they stand where there is room: one below the other, a few side by side, or many small ones. */
  layout?: "list" | "columns" | "tiles" | undefined;
  disabled?: boolean | undefined;
}

/** One of a few choices, each with a word about it. */
export function ChoiceField<Value extends string>(props: ChoiceFieldProps<Value>) {
  const { label, options, value, onChange, layout = "list" } = props;
  const name = useId();
  return (
    <fieldset
      disabled={props.disabled}
      aria-label={props.groupName}
      className={classNames(styles.choices, styles[layout])}
    >
      <legend className={styles.legend}>{label}</legend>
      {options.map((option) => (
        <label key={option.value} className={styles.choice}>
          <input
            type="radio"
            name={name}
            checked={option.value === value}
            onChange={() => onChange(option.value)}
          />
          <span>
            <strong>{option.label}</strong>
            {option.detail && <span className={styles.detail}>{option.detail}</span>}
          </span>
        </label>
      ))}
    </fieldset>
  );
}

import { useId } from "react";
import styles from "./ChoiceField.module.css";
import { classNames } from "./classNames";

interface ChoiceFieldProps<Value extends string> {
  label: string;
  options: readonly {
    readonly value: Value;
    readonly label: string;
    readonly detail?: string | undefined;
  }[];
  /** One that isn't among the options leaves them all open. */
  value: Value;
  onChange: (value: Value) => void;
  /** How they stand where there is room: one below the other, a few side by side, or many small ones. */
  layout?: "list" | "columns" | "tiles" | undefined;
}

/** One of a few choices, each with a word about it. */
export function ChoiceField<Value extends string>(props: ChoiceFieldProps<Value>) {
  const { label, options, value, onChange, layout = "list" } = props;
  const name = useId();
  return (
    <fieldset className={classNames(styles.choices, styles[layout])}>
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

import { useId } from "react";
import fieldStyles from "./Field.module.css";
import styles from "./MobileSegmented.module.css";

interface MobileSegmentedProps<Value extends string> {
  /** What is chosen here, for assistive technology. */
  label: string;
  options: readonly { readonly value: Value; readonly label: string }[];
  value: Value;
  onChange: (value: Value) => void;
}

/** The same with its label in sight, between the other fields of a form. */
export function SegmentedField<Value extends string>(props: MobileSegmentedProps<Value>) {
  return (
    <div className={fieldStyles.field}>
      <span aria-hidden="true" className={fieldStyles.label}>
        {props.label}
      </span>
      <MobileSegmented {...props} />
    </div>
  );
}

/** One of a few choices, all in sight. The radio buttons underneath bring the arrow keys with them. */
export function MobileSegmented<Value extends string>(props: MobileSegmentedProps<Value>) {
  const { label, options, value, onChange } = props;
  const name = useId();
  return (
    <div role="radiogroup" aria-label={label} className={styles.group}>
      {options.map((option) => (
        <label key={option.value} className={styles.option}>
          <input
            type="radio"
            name={name}
            checked={option.value === value}
            onChange={() => onChange(option.value)}
          />
          <span>{option.label}</span>
        </label>
      ))}
    </div>
  );
}

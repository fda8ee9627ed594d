import { ChevronDown } from "lucide-react";
import { type ComponentProps, memo } from "react";
import { classNames } from "./classNames";
import { Field, type FieldTexts } from "./Field";
import styles from "./SelectField.module.css";
import inputStyles from "./TextField.module.css";

export interface Option<Value extends string> {
  readonly value: Value;
  readonly label: string;
  readonly disabled?: boolean | undefined;
}

interface SelectFieldProps<Value extends string>
  extends FieldTexts,
    Omit<ComponentProps<"select">, "value" | "onChange" | "id" | "children"> {
  options: readonly Option<Value>[];
  /** Options that belong together, above the others. */
  group?: { readonly label: string; readonly options: readonly Option<Value>[] } | undefined;
  /** The empty text while nothing is chosen. */
  value: Value | "";
  onChange: (value: Value) => void;
  /** Stands in the field while nothing is chosen. */
  placeholder?: string | undefined;
}

export function SelectField<Value extends string>(props: SelectFieldProps<Value>) {
  const { label, isLabelHidden, isOptional, hint, error, ...rest } = props;
  const { options, group, onChange, placeholder, ...select } = rest;

  function choose(chosen: string) {
    const all = [...(group?.options ?? []), ...options];
    const option = all.find(({ value }) => value === chosen);
    if (option) onChange(option.value);
  }

  return (
    <Field {...{ label, isLabelHidden, isOptional, hint, error }}>
      {(wiring) => (
        <div className={styles.frame}>
          <select
            {...select}
            {...wiring}
            className={classNames(inputStyles.input, styles.select)}
            onChange={(event) => choose(event.target.value)}
          >
            {placeholder !== undefined && (
              <option value="" disabled>
                {placeholder}
              </option>
            )}
            {group && group.options.length > 0 && (
              <optgroup label={group.label}>{group.options.map(optionElement)}</optgroup>
            )}
            {options.map(optionElement)}
          </select>
          <ChevronDown size={16} className={styles.chevron} />
        </div>
      )}
    </Field>
  );
}

const optionElement = ({ value, label, disabled }: Option<string>) => (
  <option key={value} value={value} disabled={disabled}>
    {label}
  </option>
);
/** For thousands of options: they are drawn again only when they, the choice or `onChange` are others. */
export const LongSelectField = memo(SelectField) as typeof SelectField;

import { ChevronDown } from "lucide-react";
import { type ComponentProps, memo, type ReactNode, useState } from "react";
import { searchText } from "#core/searchText";
import { classNames } from "./classNames";
import { Field, type FieldTexts } from "./Field";
import { useFormFactor } from "./formFactor";
import { PhoneSearchField } from "./PhoneSearchField";
import styles from "./SelectField.module.css";
import inputStyles from "./TextField.module.css";

export interface Option<Value extends string> {
  readonly value: Value;
  readonly label: string;
  readonly disabled?: boolean | undefined;
  /** What a search looks through, where the label says more than what it is. */
  readonly searched?: string | undefined;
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
  /** Stands between the label and the field. */
  search?: ReactNode;
}

export function SelectField<Value extends string>(props: SelectFieldProps<Value>) {
  const { label, isLabelHidden, isOptional, hint, error, ...rest } = props;
  const { options, group, onChange, placeholder, search, ...select } = rest;

  function choose(chosen: string) {
    const all = [...(group?.options ?? []), ...options];
    const option = all.find(({ value }) => value === chosen);
    if (option) onChange(option.value);
  }

  return (
    <Field {...{ label, isLabelHidden, isOptional, hint, error }}>
      {(wiring) => (
        <>
          {search}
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
        </>
      )}
    </Field>
  );
}

const optionElement = ({ value, label, disabled }: Option<string>) => (
  <option key={value} value={value} disabled={disabled}>
    {label}
  </option>
);

/**
 * For thousands of options: they are drawn again only when they, the choice or `onChange` are others. On a phone, whose
 * own list has no search, one above the field leaves only what it finds, and what is chosen.
 */
export const LongSelectField = memo(function LongSelectField(props: SelectFieldProps<string>) {
  const { value } = props;
  const isPhone = useFormFactor().formFactor === "PHONE";
  const [search, setSearch] = useState("");
  const wanted = isPhone ? searchText(search) : "";
  const isFound = ({ label, searched = label }: Option<string>) =>
    searchText(searched).includes(wanted);
  const options = wanted
    ? props.options.filter((option) => option.value === value || isFound(option))
    : props.options;
  return (
    <SelectField
      {...props}
      options={options}
      placeholder={wanted && options.length === 0 ? "Nada se llama así" : props.placeholder}
      search={
        isPhone &&
        !props.disabled && (
          <div className={styles.search}>
            <PhoneSearchField label="Buscar por nombre" value={search} onChange={setSearch} />
          </div>
        )
      }
    />
  );
}) as typeof SelectField;

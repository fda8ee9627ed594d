/*
 * Shows short choices as a labelled group of pressable chips, for one value or for several. Both
 * exported fields leave the drawing to Chips and differ in how they decide that a chip is on and
 * what a press reports. The selection is held by the caller: a press only calls onChange, and the
 * chips change once new props arrive.
 */
import styles from "./ChipField.module.css";
import { FilterChip } from "./FilterChip";

interface Chip<Value extends string> {
  /**
   * Also the React key of its chip, so it has to be unique among the options.
   */
  readonly value: Value;
  readonly label: string;
}

interface ChipFieldProps<Value extends string> {
  label: string;
  options: readonly Chip<Value>[];
  /** One that isn't among the options leaves them all open. */
  value: Value;
  onChange: (value: Value) => void;
}

/** One of many short choices, all in sight. */
export const ChipField = <Value extends string>(props: ChipFieldProps<Value>) => (
  <Chips {...props} isOn={(value) => value === props.value} onPress={props.onChange} />
);

interface ChipsFieldProps<Value extends string> {
  label: string;
  options: readonly Chip<Value>[];
  values: readonly Value[];
  /** Gets them in the order in which they were switched on. */
  onChange: (values: readonly Value[]) => void;
}

/** Any of several. */
export function ChipsField<Value extends string>(props: ChipsFieldProps<Value>) {
  const { values, onChange } = props;
  // Decides both the look of a chip and what a press does. With values a and b, pressing a reports
  // just b; pressing it again then reports b, a, since a newly chosen value goes to the end.
  const isOn = (value: Value) => values.includes(value);
  return (
    <Chips
      {...props}
      isOn={isOn}
      onPress={(pressed) =>
        onChange(isOn(pressed) ? values.filter((value) => value !== pressed) : [...values, pressed])
      }
    />
  );
}

interface ChipsProps<Value extends string> {
  label: string;
  options: readonly Chip<Value>[];
  isOn: (value: Value) => boolean;
  onPress: (value: Value) => void;
}

const Chips = <Value extends string>({ label, options, isOn, onPress }: ChipsProps<Value>) => (
  <fieldset>
    <legend className={styles.legend}>{label}</legend>
    <div className={styles.chips}>
      {options.map(({ value, label: name }) => (
        <FilterChip
          key={value}
          label={name}
          isActive={isOn(value)}
          onClick={() => onPress(value)}
        />
      ))}
    </div>
  </fieldset>
);

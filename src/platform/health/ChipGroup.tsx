/*
 * Draws one chip for each key of `labels` and reports the pressed one. It holds no choice itself:
 * the parent passes `value` back in.
 */
import { FilterChip } from "#app/widgets/FilterChip";
import styles from "./filters.module.css";

interface ChipGroupProps<Value extends string> {
  label: string;
  /**
   * The order of the keys is the order of the chips.
   */
  labels: Readonly<Record<Value, string>>;
  value: Value;
  onChange: (value: Value) => void;
  /** How many each one finds. */
  counts?: Readonly<Record<Value, number>> | undefined;
}

/** One of a few filters. */
export function ChipGroup<Value extends string>(props: ChipGroupProps<Value>) {
  // With `counts`, a label "OK" and 3 found read "OK (3)".
  const { label, labels, value, onChange, counts } = props;
  return (
    <fieldset className={styles.chips}>
      <legend>{label}</legend>
      {(Object.keys(labels) as Value[]).map((key) => (
        <FilterChip
          key={key}
          label={counts ? `${labels[key]} (${counts[key]})` : labels[key]}
          isActive={key === value}
          onClick={() => onChange(key)}
        />
      ))}
    </fieldset>
  );
}

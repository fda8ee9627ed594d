import { SelectField } from "#app/widgets/SelectField";
import { countReasonLabels } from "#stock/countReasonRules";

const reasons = Object.entries(countReasonLabels).map(([value, label]) => ({ value, label }));

interface CountReasonSelectProps {
  label: string;
  isLabelHidden?: boolean | undefined;
  /** Choosing it takes the reason away again. */
  placeholder: string;
  reason: string | undefined;
  onChange: (reason: string) => void;
}

/** Why there is more or less than the books say. */
export function CountReasonSelect(props: CountReasonSelectProps) {
  const { label, isLabelHidden, placeholder, reason = "", onChange } = props;
  return (
    <SelectField
      label={label}
      isLabelHidden={isLabelHidden}
      required
      options={[{ value: "", label: placeholder }, ...reasons]}
      value={reason}
      onChange={onChange}
    />
  );
}

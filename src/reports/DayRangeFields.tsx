/*
 * Shows two date fields for a range that the caller owns. Each field reports only its own end
 * through onChange, so the caller has to merge the change into the range and pass it back.
 */
import { TextField } from "#app/widgets/TextField";

interface DayRange {
  readonly startDate: string;
  readonly endDate: string;
}

interface DayRangeFieldsProps {
  range: DayRange;
  onChange: (changes: Partial<DayRange>) => void;
  endLabel: string;
}

/** The first and the last day of a time of one's own. */
export const DayRangeFields = ({ range, onChange, endLabel }: DayRangeFieldsProps) => (
  <>
    <TextField
      label="Desde"
      type="date"
      value={range.startDate}
      onChange={(day) => onChange({ startDate: day })}
    />
    <TextField
      label={endLabel}
      type="date"
      value={range.endDate}
      onChange={(day) => onChange({ endDate: day })}
    />
  </>
);

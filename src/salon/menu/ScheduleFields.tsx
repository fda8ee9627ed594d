import { CheckboxField } from "#app/widgets/CheckboxField";
import { FieldGrid } from "#app/widgets/Field";
import { TextField } from "#app/widgets/TextField";
import { comboWeekdays } from "#stock/scheduleRules";
import styles from "./ScheduleFields.module.css";
import { type ScheduleWindow, withToggledDay } from "./scheduleFormRules";

interface ScheduleFieldsProps {
  value: ScheduleWindow;
  onChange: (window: ScheduleWindow) => void;
}

/** On which dates, week days and hours something is sold. */
export function ScheduleFields({ value, onChange }: ScheduleFieldsProps) {
  return (
    <fieldset className={styles.schedule}>
      <legend>Cuándo rige</legend>
      <FieldGrid>
        <TextField
          label="Desde (opcional)"
          type="date"
          value={value.validFrom}
          onChange={(validFrom) => onChange({ ...value, validFrom })}
        />
        <TextField
          label="Hasta (opcional)"
          type="date"
          value={value.validTo}
          onChange={(validTo) => onChange({ ...value, validTo })}
        />
      </FieldGrid>
      <fieldset className={styles.days}>
        <legend>Días (sin marcar, todos)</legend>
        {comboWeekdays.map(({ day, short, label }) => (
          <button
            key={day}
            type="button"
            aria-label={label}
            aria-pressed={value.days.includes(day)}
            onClick={() => onChange(withToggledDay(value, day))}
          >
            {short}
          </button>
        ))}
      </fieldset>
      <CheckboxField
        label="Solo en un horario (happy hour)"
        checked={value.hasHours}
        onChange={(hasHours) => onChange({ ...value, hasHours })}
      />
      {value.hasHours && (
        <FieldGrid>
          <TextField
            label="De"
            type="time"
            value={value.from}
            onChange={(from) => onChange({ ...value, from })}
          />
          <TextField
            label="A"
            type="time"
            value={value.to}
            onChange={(to) => onChange({ ...value, to })}
          />
        </FieldGrid>
      )}
    </fieldset>
  );
}

import { ChipField, ChipsField } from "#app/widgets/ChipField";
import { FieldGrid } from "#app/widgets/Field";
import { TextareaField } from "#app/widgets/TextareaField";
import { TextField } from "#app/widgets/TextField";
import { AccessoryField } from "../AccessoryField";
import { UnlockInput } from "../unlock/UnlockInput";
import { deviceTypeOptions, intakeCheckOptions } from "./intakeCheckRules";
import type { IntakeForm } from "./intakeFormRules";

interface IntakeDeviceStepProps {
  form: IntakeForm;
  onChange: (changes: Partial<IntakeForm>) => void;
}

/** What comes in, and how it looks: nobody argues about a scratch later. */
export const IntakeDeviceStep = ({ form, onChange }: IntakeDeviceStepProps) => (
  <>
    <ChipField
      label="Tipo de equipo"
      options={deviceTypeOptions}
      value={form.deviceType}
      onChange={(deviceType) => onChange({ deviceType })}
    />
    <FieldGrid>
      <TextField label="Marca" value={form.brand} onChange={(brand) => onChange({ brand })} />
      <TextField label="Modelo" value={form.model} onChange={(model) => onChange({ model })} />
      <TextField
        label="Color"
        isOptional
        value={form.color}
        onChange={(color) => onChange({ color })}
      />
      <TextField
        label="IMEI o número de serie"
        isOptional
        value={form.imei}
        onChange={(imei) => onChange({ imei })}
      />
    </FieldGrid>
    <ChipsField
      label="Estado al recibir"
      options={intakeCheckOptions}
      values={form.intakeChecks}
      onChange={(intakeChecks) => onChange({ intakeChecks })}
    />
    <TextareaField
      label="Más detalles del estado"
      isOptional
      rows={2}
      value={form.intakeNote}
      onChange={(intakeNote) => onChange({ intakeNote })}
    />
    <AccessoryField
      accessories={form.accessories}
      onChange={(accessories) => onChange({ accessories })}
      note={form.accessoriesNote}
      onNoteChange={(accessoriesNote) => onChange({ accessoriesNote })}
    />
    <UnlockInput choice={form.unlock} onChange={(unlock) => onChange({ unlock })} />
  </>
);

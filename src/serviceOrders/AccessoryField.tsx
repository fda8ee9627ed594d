import { ChipsField } from "#app/widgets/ChipField";
import { TextField } from "#app/widgets/TextField";
import type { ServiceAccessory } from "#core/db/records/serviceOrder";
import { accessoryLabels } from "./orders/accessoryRules";

interface AccessoryFieldProps {
  accessories: readonly ServiceAccessory[];
  onChange: (accessories: readonly ServiceAccessory[]) => void;
  /** What the other accessory is. */
  note: string;
  onNoteChange: (note: string) => void;
}

const options = Object.entries(accessoryLabels).map(([accessory, label]) => ({
  value: accessory as ServiceAccessory,
  label,
}));

/** What is left with the device. */
export const AccessoryField = (props: AccessoryFieldProps) => (
  <>
    <ChipsField
      label="Accesorios que deja"
      options={options}
      values={props.accessories}
      onChange={props.onChange}
    />
    {props.accessories.includes("OTRO") && (
      <TextField label="Qué otro accesorio" value={props.note} onChange={props.onNoteChange} />
    )}
  </>
);

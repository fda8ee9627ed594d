import { CheckboxField } from "#app/widgets/CheckboxField";
import { FieldNote } from "#app/widgets/Field";
import { MoneyField } from "#app/widgets/TextField";
import { newPromoForm, type PromoForm } from "./dishFormRules";
import { ScheduleFields } from "./ScheduleFields";

interface PromoSectionProps {
  value: PromoForm | null;
  onChange: (promo: PromoForm | null) => void;
}

/** A lower price that only holds at certain times. */
export function PromoSection({ value, onChange }: PromoSectionProps) {
  return (
    <>
      <CheckboxField
        label="Precio de promo"
        checked={value !== null}
        onChange={(isOn) => onChange(isOn ? newPromoForm : null)}
      />
      {value && (
        <>
          <MoneyField
            label="Precio en promo"
            placeholder="0.00"
            value={value.price}
            onChange={(price) => onChange({ ...value, price })}
          />
          <ScheduleFields
            value={value.window}
            onChange={(window) => onChange({ ...value, window })}
          />
          <FieldNote hint="Si el plato tiene presentaciones, la promo no cambia sus precios; para eso crea un combo." />
        </>
      )}
    </>
  );
}

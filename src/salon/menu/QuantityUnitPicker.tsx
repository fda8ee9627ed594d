import { ChoiceField } from "#app/widgets/ChoiceField";
import { unitWord } from "#catalog/saleModeRules";
import type { ProductUnit } from "#core/db/records/product";

interface QuantityUnitPickerProps {
  value: ProductUnit;
  onChange: (unit: ProductUnit) => void;
}

const measures: readonly ProductUnit[] = ["KG", "LT", "MTR", "GR"];

/** What the price is for. */
export const QuantityUnitPicker = ({ value, onChange }: QuantityUnitPickerProps) => (
  <ChoiceField
    label="El precio es por"
    options={measures.map((unit) => ({ value: unit, label: unitWord(unit) }))}
    value={value}
    onChange={onChange}
    layout="columns"
  />
);

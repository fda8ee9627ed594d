import { useState } from "react";
import { NumberField } from "#app/widgets/TextField";
import { largestPackaging } from "#catalog/packagingRules";
import {
  type CountItem,
  quantityInput,
  readCount,
  shownCount,
  type TypedCount,
} from "../countRules";
import { countText } from "../countTextRules";
import { PackagingCountInput } from "./PackagingCountInput";

interface CountFieldProps {
  item: CountItem;
  onChange: (count: TypedCount) => void;
}

/** How many there are: in packages and loose units where the product has packages. */
export function CountField({ item, onChange }: CountFieldProps) {
  const packaging = largestPackaging(item.product);
  const field = { label: `Conteo de ${item.product.name}`, count: shownCount(item), onChange };
  return packaging ? (
    <PackagingCountInput {...field} packaging={packaging} />
  ) : (
    <UnitsInput {...field} unit={item.product.unit} />
  );
}

interface UnitsInputProps {
  label: string;
  unit: string;
  count: TypedCount;
  onChange: (count: TypedCount) => void;
}

function UnitsInput({ label, unit, count, onChange }: UnitsInputProps) {
  const [typed, setTyped] = useState("");
  // "1." is on its way to a number: it stays until the count comes from elsewhere.
  const text = readCount(typed, unit) === count ? typed : countText(count);

  function type(input: string) {
    const next = quantityInput(input);
    if (next === undefined) return;
    setTyped(next);
    onChange(readCount(next, unit));
  }

  return <NumberField label={label} isLabelHidden countedIn={unit} value={text} onChange={type} />;
}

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
import { plainQuantity } from "../countTextRules";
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
    <UnitsInput {...field} />
  );
}

interface UnitsInputProps {
  label: string;
  count: TypedCount;
  onChange: (count: TypedCount) => void;
}

function UnitsInput({ label, count, onChange }: UnitsInputProps) {
  const [typed, setTyped] = useState("");
  // "1." is on its way to a number: it stays until the count comes from elsewhere.
  const text = readCount(typed) === count ? typed : textOf(count);

  function type(input: string) {
    const next = quantityInput(input);
    if (next === undefined) return;
    setTyped(next);
    onChange(readCount(next));
  }

  return (
    <NumberField
      label={label}
      isLabelHidden
      value={text}
      onChange={type}
      onFocus={(event) => event.currentTarget.select()}
    />
  );
}

const textOf = (count: TypedCount): string => (count === "" ? "" : plainQuantity(count));

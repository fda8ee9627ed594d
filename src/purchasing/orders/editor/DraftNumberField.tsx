import { useState } from "react";
import { NumberField, type TextFieldProps } from "#app/widgets/TextField";
import { finiteOrZero } from "#core/db/money/numbers";
import { parseQuantityInput } from "#core/db/money/soles";

interface DraftNumberFieldProps extends Omit<TextFieldProps, "value" | "onChange"> {
  value: number;
  /** What is no number, or below 0, counts as 0. */
  onChange: (value: number) => void;
}

/** Shows a number that counts at once, while what is typed stays as typed until the field is left. */
export function DraftNumberField({ value, onChange, ...field }: DraftNumberFieldProps) {
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <NumberField
      {...field}
      value={typed ?? String(value)}
      onChange={(text) => {
        setTyped(text);
        onChange(Math.max(0, finiteOrZero(parseQuantityInput(text))));
      }}
      onBlur={() => setTyped(null)}
    />
  );
}

import { useState } from "react";
import { SelectField } from "#app/widgets/SelectField";
import { finiteOrZero } from "#core/db/money/numbers";
import { parseQuantityInput } from "#core/db/money/soles";
import { ReceptionTextField } from "#purchasing/reception/phone/ReceptionTextField";
import { optionOf, packOptions } from "./packOptionRules";
import { isOpen, type ReviewLine } from "./reviewLineRules";
import type { InvoiceReviewing } from "./useInvoiceReview";

interface PackFieldProps {
  line: ReviewLine;
  onChoose: InvoiceReviewing["choosePack"];
}

/** In what the line came: by the box that the shop knows, in a pack of any size, or loose. */
export function PackField({ line, onChoose }: PackFieldProps) {
  const { lineIndex, item, presentation, chosen } = line;
  const [typed, setTyped] = useState("");
  if (!item || !presentation) return null;

  const known = isOpen(presentation) ? null : presentation;
  const options = packOptions(item, known);
  const option = known && optionOf(options, known);
  const size = chosen?.isPackChosen ? chosen.unitsPerPack : presentation.unitsPerPack;
  return (
    <>
      <SelectField
        label="Presentación"
        placeholder="Elige en qué vino"
        options={options}
        value={option?.value ?? ""}
        onChange={(value) => {
          const picked = options.find((one) => one.value === value);
          if (picked) onChoose(lineIndex, picked);
        }}
      />
      {option?.isFree && (
        <ReceptionTextField
          label={`${item.baseUnit} por ${option.entryUnit}`}
          inputMode="decimal"
          autoCapitalize="none"
          error={
            typed && presentation.isUnsure
              ? "Escribe cuántas unidades trae, en número entero."
              : undefined
          }
          // "2." is on its way to a number
          value={unitsIn(typed) === size ? typed : String(size)}
          onChange={(text) => {
            setTyped(text);
            onChoose(lineIndex, { ...option, unitsPerPack: unitsIn(text) });
          }}
        />
      )}
    </>
  );
}

const unitsIn = (text: string): number => finiteOrZero(parseQuantityInput(text));

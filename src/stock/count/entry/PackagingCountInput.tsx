/*
 * Lets a count be typed as closed packages plus loose units and reports it as a single number of
 * units. The parent owns that count; the raw texts of both fields live here only so that typing
 * isn't rewritten halfway. On each render the texts are kept if they still amount to the parent's
 * count, otherwise new ones are derived from it.
 */
import { useState } from "react";
import { NumberField } from "#app/widgets/TextField";
import { splitIntoPackages, unitsFromPackages } from "#catalog/packagingRules";
import { parseNumberInput } from "#core/db/money/numbers";
import { hasCommaThousands } from "#core/db/money/soles";
import type { Packaging } from "#core/db/records/product";
import { quantityInput, type TypedCount } from "../countRules";
import { plainQuantity } from "../countTextRules";
import styles from "./PackagingCountInput.module.css";

interface PackagingCountInputProps {
  label: string;
  packaging: Packaging;
  count: TypedCount;
  onChange: (count: TypedCount) => void;
}

interface Fields {
  readonly packages: string;
  readonly loose: string;
}

const emptyFields: Fields = { packages: "", loose: "" };

/** Closed packages and loose units, as they stand on the shelf. */
export function PackagingCountInput(props: PackagingCountInputProps) {
  const { label, packaging, count, onChange } = props;
  const { name, unitsPerPackage } = packaging;
  const [typed, setTyped] = useState(emptyFields);
  // With 12 to a package, "1" and "15" make 27 and stay as typed, though 27 splits into 2 and 3.
  // When the count changes elsewhere, say to 30, the texts no longer match and the fields show 2
  // and 6.
  const fields = countOf(typed, packaging) === count ? typed : fieldsFor(count, packaging);

  function type(name: keyof Fields, input: string) {
    const text = quantityInput(input);
    if (text === undefined) return;
    // Starts from the texts on show, not from `typed`, which may be stale: editing one field must
    // keep the other as the user sees it.
    const next = { ...fields, [name]: text };
    setTyped(next);
    onChange(countOf(next, packaging));
  }

  const field = (name: keyof Fields, caption: string, label: string) => (
    <div className={styles.field}>
      <span aria-hidden="true">{caption}</span>
      <NumberField
        label={label}
        isLabelHidden
        value={fields[name]}
        onChange={(input) => type(name, input)}
      />
    </div>
  );

  return (
    <fieldset aria-label={label}>
      <div className={styles.fields}>
        {field("packages", `${name} x${unitsPerPackage}`, `${name} cerrados`)}
        {field("loose", "Sueltas", "Sueltas")}
      </div>
      <p className={styles.summary}>{summaryOf(fields, count, packaging)}</p>
    </fieldset>
  );
}

/** The empty text while both fields are empty, and one that has to be put right. */
const countOf = ({ packages, loose }: Fields, packaging: Packaging): TypedCount =>
  packages === "" && loose === ""
    ? ""
    : ([packages, loose].find(hasCommaThousands) ??
      unitsFromPackages(parseNumberInput(packages), parseNumberInput(loose), packaging));

function fieldsFor(count: TypedCount, packaging: Packaging): Fields {
  // A count that is still text has no split, and a negative stock can't stand on a shelf, so both
  // leave the fields empty.
  if (typeof count === "string" || count < 0) return emptyFields;
  const { packages, loose } = splitIntoPackages(count, packaging);
  return { packages: String(packages), loose: String(loose) };
}

/**
 * Two packages of 12 and 3 loose read "2 x12 + 3 = 27 unidades"; an empty field shows as 0.
 * Without a number it says that nothing is counted, or asks for a count where the stock is below
 * zero.
 */
function summaryOf(fields: Fields, count: TypedCount, packaging: Packaging): string {
  const { packages, loose } = fields;
  const units = countOf(fields, packaging);
  if (typeof units === "number") {
    return `${packages || 0} x${packaging.unitsPerPackage} + ${loose || 0} = ${units} unidades`;
  }
  return typeof count === "number" && count < 0
    ? `Sistema en ${plainQuantity(count)}: cuente lo que hay`
    : "Sin contar";
}

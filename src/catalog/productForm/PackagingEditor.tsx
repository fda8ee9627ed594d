/*
 * Draws an editable list of packages or sizes, each row holding its name, units, price and barcode
 * as typed text. It keeps no state of its own: an edit, an addition or a removal goes up through
 * `onChange` as a function from the current rows to the new ones, and the result comes back as
 * `drafts`. Errors arrive ready made and are sorted by packaging id, those with a null id above
 * the list and the rest under their row. The cost and margin line of a row is worked out here from
 * what is typed in it.
 */
import { Plus, Trash2 } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { FieldHeading, FieldNote } from "#app/widgets/Field";
import { IconButton } from "#app/widgets/IconButton";
import { MoneyField, NumberField, TextField } from "#app/widgets/TextField";
import type { Soles } from "#core/db/money/cents";
import { formatFixed, parseNumberInput, parseNumberOrZero } from "#core/db/money/numbers";
import { commaThousandsError } from "#core/db/money/soles";
import { generateUuid } from "#core/uuid";
import { type PackagingError, packagingCostMargin } from "../packagingRules";
import { CodeField } from "./CodeField";
import styles from "./PackagingEditor.module.css";
import { emptyPackagingDraft, type PackagingDraft } from "./packagingDraftRules";

interface PackagingEditorProps {
  /**
   * The ids must differ from row to row: the list key, the edits, the removal and the errors of a
   * row all go by id and not by position.
   */
  drafts: readonly PackagingDraft[];
  /** Gets what to make of the rows that are there by then: two changes can come at once. */
  onChange: (change: (drafts: readonly PackagingDraft[]) => readonly PackagingDraft[]) => void;
  /**
   * An error whose id is neither null nor that of a row is drawn nowhere.
   */
  errors: readonly PackagingError[];
  /** Of one unit. */
  cost: Soles;
  /**
   * Turns off adding only. Rows that are already there can still be edited and taken out, which is
   * what the note asks for.
   */
  isFractional: boolean;
  /** The rows are sizes, which need no units. */
  isSizes: boolean;
}

/**
 * Both entries need the same keys, since one of them is picked whole. Without `as const` their
 * values are plain strings, so the type of `sizes` also fits `packagings`.
 */
const texts = {
  sizes: {
    heading: "Tamaños",
    add: "Agregar tamaño",
    remove: "Quitar tamaño",
    empty:
      "Agrega cada tamaño con su precio. Las unidades son opcionales: descuentan esas unidades del stock.",
    name: "x12, Mediana",
    units: "1",
  },
  packagings: {
    heading: "Empaques",
    add: "Agregar empaque",
    remove: "Quitar empaque",
    empty: "Sin empaques. El producto se vende por unidad. El stock siempre se cuenta en unidades.",
    name: "Paquete, Caja",
    units: "6",
  },
};

/** The packages in which a product is sold besides the single unit, or its sizes. */
export function PackagingEditor(props: PackagingEditorProps) {
  const { drafts, onChange, errors, cost, isFractional, isSizes } = props;
  const text = isSizes ? texts.sizes : texts.packagings;
  // With null it gives what concerns the list as a whole, with an id what concerns that row.
  const errorsOf = (id: string | null) => errors.filter(({ packagingId }) => packagingId === id);

  // For units like "12,000" the field shows the thousands message itself, and the same text also
  // comes in `errors`. The row drops it by comparing the two messages, so rewording only one of
  // them would show it twice.
  return (
    <section aria-label={text.heading} className={styles.editor}>
      <FieldHeading title={text.heading}>
        <ActionButton
          label={text.add}
          icon={Plus}
          size="sm"
          variant="secondary"
          disabled={isFractional}
          onClick={() => onChange((rows) => [...rows, emptyPackagingDraft(generateUuid())])}
        />
      </FieldHeading>
      {isFractional && (
        <p className={styles.note}>
          {drafts.length > 0
            ? "Un producto de venta fraccionada no puede tener empaques: quita los empaques o cambia la unidad a una por pieza para guardar."
            : "Los productos de venta fraccionada no tienen empaques."}
        </p>
      )}
      <Errors errors={errorsOf(null)} />
      {drafts.length === 0 && !isFractional && <p className={styles.note}>{text.empty}</p>}
      {drafts.length > 0 && (
        <ul className={styles.rows}>
          {drafts.map((draft) => (
            <li key={draft.id} className={styles.row}>
              <PackagingRow
                draft={draft}
                text={text}
                onChange={(changes) =>
                  onChange((rows) =>
                    rows.map((row) => (row.id === draft.id ? { ...row, ...changes } : row)),
                  )
                }
                onRemove={() => onChange((rows) => rows.filter(({ id }) => id !== draft.id))}
              />
              <CostLine draft={draft} cost={cost} />
              <Errors
                errors={errorsOf(draft.id).filter(
                  ({ message }) => message !== commaThousandsError(draft.units), // its field says so itself
                )}
              />
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}

interface PackagingRowProps {
  draft: PackagingDraft;
  text: (typeof texts)["sizes"];
  /**
   * Gets just the field that was typed. The editor lays it over the row as it is by then, so the
   * other fields survive.
   */
  onChange: (changes: Partial<PackagingDraft>) => void;
  onRemove: () => void;
}

/**
 * The label of the remove button carries the row's name so that the buttons can be told apart. A
 * row without a name would leave a space at the end, hence the `trim`.
 */
const PackagingRow = ({ draft, text, onChange, onRemove }: PackagingRowProps) => (
  <div className={styles.fields}>
    <TextField
      label="Nombre"
      placeholder={text.name}
      value={draft.name}
      onChange={(name) => onChange({ name })}
    />
    <NumberField
      label="Unidades"
      inputMode="numeric"
      placeholder={text.units}
      value={draft.units}
      onChange={(units) => onChange({ units })}
    />
    <MoneyField
      isCurrencyHidden
      label="Precio (S/)"
      placeholder="0.00"
      value={draft.price}
      onChange={(price) => onChange({ price })}
    />
    <CodeField
      label="Código de barras"
      value={draft.barcode}
      onChange={(barcode) => onChange({ barcode })}
    />
    <IconButton
      icon={Trash2}
      label={`${text.remove} ${draft.name}`.trim()}
      framed
      onClick={onRemove}
      className={styles.remove}
    />
  </div>
);

/**
 * The prop is renamed because `cost` below is that of the whole package, while the one that comes
 * in is of a single unit.
 */
function CostLine({ draft, cost: unitCost }: { draft: PackagingDraft; cost: Soles }) {
  const unitsPerPackage = parseNumberInput(draft.units);
  // "6" draws the line, while "", "1" and "2.5" don't. `Number.isInteger` is false for NaN too, so
  // text that is no number hides the line instead of printing NaN.
  if (!Number.isInteger(unitsPerPackage) || unitsPerPackage < 2) return null;
  const price = parseNumberOrZero(draft.price);
  // The margin may be undefined, and then the cost stands alone in the line.
  const { cost, marginPct } = packagingCostMargin(unitCost, { unitsPerPackage, price });
  return (
    <p className={styles.note}>
      Costo del empaque: S/ {formatFixed(cost, 2)}
      {marginPct !== undefined && ` · Margen: ${formatFixed(marginPct, 0)}%`}
    </p>
  );
}

/**
 * The message is also the key, so one list shouldn't hold the same message twice.
 */
const Errors = ({ errors }: { errors: readonly PackagingError[] }) =>
  errors.map(({ message }) => <FieldNote key={message} error={message} />);

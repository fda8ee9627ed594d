/*
 * Draws the ingredient lines of a recipe draft for editing, with a button that adds a line and a
 * text in place of an empty list. It holds no state: the lines come in as props, and an edit goes
 * out as a function from the current lines to the new ones. A row reports only the fields that
 * changed or that it should go; the editor knows the line's id and applies this to the list.
 */
import { Plus, Trash2 } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { FieldHeading } from "#app/widgets/Field";
import { IconButton } from "#app/widgets/IconButton";
import { SelectField } from "#app/widgets/SelectField";
import { NumberField } from "#app/widgets/TextField";
import { unitCostText } from "#catalog/unitCostRules";
import { formatFixed } from "#core/db/money/numbers";
import { moneyText } from "#core/db/money/soles";
import type { RawMaterial } from "#core/db/records/product";
import { generateUuid } from "#core/uuid";
import styles from "./IngredientEditor.module.css";
import {
  type IngredientDraft,
  lineCost,
  lineOfMaterial,
  newIngredientLine,
} from "./recipeDraftRules";

interface IngredientEditorProps {
  lines: readonly IngredientDraft[];
  rawMaterials: readonly RawMaterial[];
  /** What a batch gives: "100 unidades". */
  madeText: string;
  /** Gets what to make of the lines that are there by then: two changes can come at once. */
  onChange: (change: (lines: readonly IngredientDraft[]) => readonly IngredientDraft[]) => void;
}

export function IngredientEditor(props: IngredientEditorProps) {
  const { lines, rawMaterials, madeText, onChange } = props;

  // Merges the changes into the line with this id and hands back the other lines as the same
  // objects. If the line was removed by then, no id matches and the change has no effect.
  const changeLine = (id: string, changes: Partial<IngredientDraft>) =>
    onChange((current) => current.map((line) => (line.id === id ? { ...line, ...changes } : line)));

  // The id from generateUuid is the React key as well as the handle for changing and removing, so
  // it must be unique in the draft: two lines with one id would change and disappear together.
  return (
    <section aria-label="Insumos" className={styles.editor}>
      <FieldHeading title="Insumos Requeridos por Hornada">
        <ActionButton
          label="Agregar Insumo"
          icon={Plus}
          size="sm"
          variant="secondary"
          onClick={() => onChange((current) => [...current, newIngredientLine(generateUuid())])}
        />
      </FieldHeading>
      <p className={styles.note}>
        Especifica los ingredientes en KG, LT o Unidades para producir {madeText}
      </p>
      {lines.length === 0 ? (
        <div className={styles.empty}>
          <strong>No has agregado insumos a esta receta</strong>
          <p className={styles.note}>
            Haz clic en "Agregar Insumo" para seleccionar las materias primas del almacén.
          </p>
        </div>
      ) : (
        <ul className={styles.lines}>
          {lines.map((line) => (
            <li key={line.id} className={styles.line}>
              <IngredientLine
                line={line}
                rawMaterials={rawMaterials}
                onChange={(changes) => changeLine(line.id, changes)}
                onRemove={() => onChange((current) => current.filter(({ id }) => id !== line.id))}
              />
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}

interface IngredientLineProps {
  line: IngredientDraft;
  rawMaterials: readonly RawMaterial[];
  /**
   * Takes just the changed fields, so typing a quantity can't put back an older material.
   */
  onChange: (changes: Partial<IngredientDraft>) => void;
  onRemove: () => void;
}

function IngredientLine({ line, rawMaterials, onChange, onRemove }: IngredientLineProps) {
  // Undefined while nothing is chosen, and when the material has left the list; the row then lives
  // on what the line itself holds.
  const material = rawMaterials.find(({ id }) => id === line.rawMaterialId);
  // The unit of the listed material wins over the copy in the line. The cost per unit below is
  // read from the line, not from the list.
  const unit = material?.unitOfMeasure ?? line.unitOfMeasure;

  function choose(materialId: string) {
    const chosen = rawMaterials.find(({ id }) => id === materialId);
    // The fields that lineOfMaterial gives replace those of the line, and fields it leaves out
    // stay. An id that is not in the list changes nothing.
    if (chosen) onChange(lineOfMaterial(chosen));
  }

  return (
    <>
      <SelectField
        label="Materia Prima"
        placeholder={line.rawMaterialName || "Elige un insumo"} // one that was deleted since
        options={rawMaterials.map(({ id, name, currentStock, unitOfMeasure }) => ({
          value: id,
          label: `${name} (Stock: ${formatFixed(currentStock, 2)} ${unitOfMeasure})`,
        }))}
        value={material?.id ?? ""}
        onChange={choose}
      />
      <NumberField
        label="Cant. Requerida"
        unit={unit}
        value={line.quantity}
        onChange={(quantity) => onChange({ quantity })}
      />
      <dl className={styles.costs}>
        <div>
          <dt>Costo Unit.</dt>
          <dd>
            {unitCostText(line.costPerUnit)}
            {unit && `/${unit}`}
          </dd>
        </div>
        <div>
          <dt>Impacto Costo</dt>
          <dd>
            <strong>{moneyText(lineCost(line))}</strong>
          </dd>
        </div>
      </dl>
      <IconButton
        icon={Trash2}
        label={`Eliminar ${line.rawMaterialName || "ingrediente"}`}
        title="Eliminar ingrediente"
        framed
        onClick={onRemove}
        className={styles.remove}
      />
    </>
  );
}

/*
 * Edits a copy of a modifier group: its question, how many answers may be picked, the answers, and
 * the categories and dishes it goes with. Bounds and answers are kept as typed text apart from the
 * rest and are put together on saving. The caller receives the result along with the group as it
 * was opened, and the form closes once the save succeeds.
 */
import { Plus, Trash2, X } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { CheckboxField } from "#app/widgets/CheckboxField";
import { FieldGrid } from "#app/widgets/Field";
import { IconButton } from "#app/widgets/IconButton";
import { SelectField } from "#app/widgets/SelectField";
import { MoneyField, NumberField, TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import { compareByName } from "#catalog/nameRules";
import { parseNumberInput } from "#core/db/money/numbers";
import type { Product } from "#core/db/records/product";
import type { ModifierGroup } from "#core/db/records/salon";
import { generateUuid } from "#core/uuid";
import { CategoryToggles } from "./CategoryToggles";
import { ConfigForm } from "./ConfigForm";
import { type AnswerRow, answerRowsOf, answersOf, offeredCategories } from "./configFormRules";
import styles from "./ModifierGroupForm.module.css";

interface ModifierGroupFormProps {
  group: ModifierGroup;
  categories: readonly string[];
  products: readonly Product[];
  /**
   * Gets the edited group first and then the group as it was when the form opened, so that the two
   * can be compared.
   */
  onSave: (group: ModifierGroup, opened: ModifierGroup) => Promise<void>;
  onClose: () => void;
}

const longestText = 60;

/** A question that goes with dishes, and its answers. */
export function ModifierGroupForm(props: ModifierGroupFormProps) {
  const { group, categories, products, onSave, onClose } = props;
  // Read from the prop on mounting; a later change to the prop doesn't overwrite what is being
  // typed.
  const [form, setForm] = useState(group);
  // Text, not numbers, so that a field can be empty while somebody retypes it.
  const [bounds, setBounds] = useState({ min: String(group.min), max: String(group.max) });
  const [rows, setRows] = useState<readonly AnswerRow[]>(() => answerRowsOf(group));
  // Merges into the latest state, so two changes in a row don't undo each other.
  const change = (changes: Partial<ModifierGroup>) =>
    setForm((current) => ({ ...current, ...changes }));
  // Worked out once, from the categories the group had on opening. A category that is switched off
  // therefore keeps its chip and can be switched on again.
  const [offered] = useState(() => offeredCategories(categories, group.categories));

  const save = useAction(async () => {
    // The spread comes first, so the bounds and options below replace the stale ones in the form
    // state. A blank minimum counts as 0 and a blank maximum as 1: "" and "3" are saved as 0 and
    // 3.
    const typed = {
      ...form,
      min: bounds.min.trim() ? parseNumberInput(bounds.min) : 0,
      max: bounds.max.trim() ? parseNumberInput(bounds.max) : 1,
      options: answersOf(rows),
    };
    // The opened answers take the same way through rows and back as the typed ones, so that a
    // difference between the two comes from an edit and not from the conversion.
    await onSave(typed, { ...group, options: answersOf(answerRowsOf(group)) });
    // Reached just when the save resolves. After a failure the form stays open with what was
    // typed.
    onClose();
  }, "No se pudo guardar el cambio");

  return (
    <ConfigForm
      label="Opción de platos"
      submitLabel="Guardar opción"
      error={save.error}
      isBusy={save.isRunning}
      onSubmit={() => void save.run()}
      onCancel={onClose}
    >
      <TextField
        label="Pregunta al pedir"
        maxLength={longestText}
        placeholder="Término de la carne, Guarnición, Extras"
        value={form.name}
        onChange={(name) => change({ name })}
      />
      <FieldGrid>
        <NumberField
          label="Mínimo a elegir"
          type="number"
          min={0}
          value={bounds.min}
          onChange={(min) => setBounds({ ...bounds, min })}
        />
        <NumberField
          label="Máximo a elegir"
          type="number"
          min={1}
          value={bounds.max}
          onChange={(max) => setBounds({ ...bounds, max })}
        />
      </FieldGrid>
      <AnswerRows rows={rows} onChange={setRows} />
      <CategoryToggles
        legend="Se pregunta en las categorías"
        categories={offered}
        selected={form.categories}
        onChange={(selected) => change({ categories: selected })}
      />
      <DishChoice
        products={products}
        chosen={form.productIds}
        onChange={(productIds) => change({ productIds })}
      />
      <CheckboxField
        label="Activa"
        checked={form.active}
        onChange={(active) => change({ active })}
      />
    </ConfigForm>
  );
}

interface AnswerRowsProps {
  rows: readonly AnswerRow[];
  onChange: (rows: readonly AnswerRow[]) => void;
}

function AnswerRows({ rows, onChange }: AnswerRowsProps) {
  // Finds the row by id and not by position, and passes on a new list in which the other rows are
  // the same objects.
  const change = (id: string, changes: Partial<AnswerRow>) =>
    onChange(rows.map((row) => (row.id === id ? { ...row, ...changes } : row)));
  return (
    <fieldset className={styles.part}>
      <legend>Respuestas</legend>
      {rows.map(({ id, name, surcharge }, index) => {
        // Labels count from 1 and follow the position: with the first of three rows removed, the
        // second becomes number 1. The key stays the row's id, so its inputs keep their focus and
        // content.
        const place = index + 1;
        return (
          <div key={id} className={styles.answer}>
            <TextField
              label={`Respuesta ${place}`}
              isLabelHidden
              maxLength={longestText}
              placeholder="Nombre"
              value={name}
              onChange={(typed) => change(id, { name: typed })}
            />
            <MoneyField
              label={`Recargo de la respuesta ${place}`}
              isLabelHidden
              placeholder="0.00"
              value={surcharge}
              onChange={(typed) => change(id, { surcharge: typed })}
            />
            <IconButton
              icon={Trash2}
              label={`Quitar la respuesta ${place}`}
              onClick={() => onChange(rows.filter((row) => row.id !== id))}
            />
          </div>
        );
      })}
      <ActionButton
        label="Agregar respuesta"
        icon={Plus}
        variant="secondary"
        size="sm"
        onClick={() => onChange([...rows, { id: generateUuid(), name: "", surcharge: "" }])}
      />
    </fieldset>
  );
}

interface DishChoiceProps {
  products: readonly Product[];
  /**
   * Taken from the record's own field, so the ids keep their type.
   */
  chosen: ModifierGroup["productIds"];
  onChange: (productIds: ModifierGroup["productIds"]) => void;
}

/** Single dishes that get the question, too. */
function DishChoice({ products, chosen, onChange }: DishChoiceProps) {
  // Chosen dishes are stored as ids, and this finds their names.
  const nameOf = new Map(products.map(({ id, name }) => [id, name]));
  // Leaving out the chosen ones keeps a dish from being added twice: with A, B and C for sale and
  // B chosen, A and C are offered. The filter makes a new array, so the sort doesn't reorder the
  // caller's products.
  const others = products.filter(({ id }) => !chosen.includes(id)).sort(compareByName);
  return (
    <fieldset className={styles.part}>
      <legend>Y en estos platos</legend>
      {chosen.length > 0 && (
        <div className={styles.chosen}>
          {chosen.map((id) => {
            // An id may have no product in the list any more. It still gets a button, so that it
            // can be taken off the group.
            const name = nameOf.get(id) ?? "Producto eliminado";
            return (
              <ActionButton
                key={id}
                label={name}
                aria-label={`Quitar ${name}`}
                icon={X}
                size="sm"
                variant="secondary"
                onClick={() => onChange(chosen.filter((other) => other !== id))}
              />
            );
          })}
        </div>
      )}
      <SelectField
        label="Agregar un plato"
        isLabelHidden
        placeholder="Agregar un plato..."
        options={others.map(({ id, name }) => ({ value: id, label: name }))}
        value=""
        onChange={(id) => onChange([...chosen, id])}
      />
    </fieldset>
  );
}

/*
 * Edits a combo as one form value that is filled from the stored product, or from a blank form for
 * a new one. Every field reports its change into that value, and nothing leaves the component
 * before submit. Then the editor gets the form as it was opened, as it is now, and the combo
 * itself.
 */
import { useMemo, useState } from "react";
import { CheckboxField } from "#app/widgets/CheckboxField";
import { MoneyField, TextField } from "#app/widgets/TextField";
import type { Product } from "#core/db/records/product";
import { ConfigForm } from "../config/ConfigForm";
import { ComboPartsEditor } from "./ComboPartsEditor";
import {
  comboItemsOffered,
  type MenuComboForm,
  menuComboFormOf,
  newMenuComboForm,
} from "./menuComboRules";
import { ScheduleFields } from "./ScheduleFields";
import type { MenuEditor } from "./useMenuEditor";

interface ComboFormProps {
  /** Null for a new one. */
  combo: Product | null;
  products: readonly Product[];
  editor: MenuEditor;
}

/** Dishes that are sold together at one price. It is filled when it opens, and saves only what was changed. */
export function ComboForm({ combo, products, editor }: ComboFormProps) {
  // Computed on the first render and kept without a setter, so a later version of the combo in the
  // props doesn't move the starting point. If the price was 20 on opening and becomes 22
  // elsewhere, an untouched field still equals what was opened and doesn't pass for an edit. To
  // show another combo the component has to be mounted anew.
  const [opened] = useState(() => (combo ? menuComboFormOf(combo) : newMenuComboForm));
  const [form, setForm] = useState(opened);
  const items = useMemo(() => comboItemsOffered(products, combo?.id ?? null), [products, combo]);
  // Merges into the latest state rather than the rendered one, so two changes before the next
  // render both survive.
  const change = (changes: Partial<MenuComboForm>) =>
    setForm((current) => ({ ...current, ...changes }));

  return (
    <ConfigForm
      label="Combo"
      submitLabel={combo ? "Guardar combo" : "Crear combo"}
      error={editor.error}
      isBusy={editor.isBusy}
      onSubmit={() => void editor.saveCombo(opened, form, combo)}
      onCancel={editor.goList}
    >
      <TextField
        label="Nombre del combo"
        maxLength={80}
        placeholder="Menú ejecutivo, Combo pollo y chicha"
        value={form.name}
        onChange={(name) => change({ name })}
      />
      <MoneyField
        label="Precio del combo"
        placeholder="0.00"
        value={form.price}
        onChange={(price) => change({ price })}
      />
      <ComboPartsEditor parts={form.parts} items={items} onChange={(parts) => change({ parts })} />
      <ScheduleFields value={form.window} onChange={(window) => change({ window })} />
      <CheckboxField
        label="Combo activo"
        checked={form.isActive}
        onChange={(isActive) => change({ isActive })}
      />
    </ConfigForm>
  );
}

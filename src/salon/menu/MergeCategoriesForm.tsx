import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { SelectField } from "#app/widgets/SelectField";
import { ConfigForm } from "../config/ConfigForm";
import styles from "../config/ConfigForm.module.css";
import type { MenuEditor } from "./useMenuEditor";

interface MergeCategoriesFormProps {
  categories: readonly string[];
  editor: MenuEditor;
}

/** Makes one category of two. */
export function MergeCategoriesForm({ categories, editor }: MergeCategoriesFormProps) {
  const [from, setFrom] = useState(categories[0] ?? "");
  const [to, setTo] = useState(categories[1] ?? "");
  const options = categories.map((category) => ({ value: category, label: category }));

  if (categories.length < 2) {
    return (
      <section aria-label="Unir categorías" className={styles.form}>
        <p>Se necesitan al menos dos categorías para unirlas.</p>
        <ActionButton label="Volver" variant="secondary" onClick={editor.goList} />
      </section>
    );
  }
  return (
    <ConfigForm
      label="Unir categorías"
      submitLabel="Unir"
      error={editor.error}
      isBusy={editor.isBusy}
      canSubmit={from !== to}
      onSubmit={() => void editor.mergeCategories(from, to)}
      onCancel={editor.goList}
    >
      <p>
        Los platos y productos de la primera pasan a la segunda, y la primera deja de existir. Las
        cocinas y las opciones se ajustan solas.
      </p>
      <SelectField label="Pasar todo lo de" options={options} value={from} onChange={setFrom} />
      <SelectField label="A la categoría" options={options} value={to} onChange={setTo} />
    </ConfigForm>
  );
}

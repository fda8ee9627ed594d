/*
 * Edits the SUNAT product code of one pack item in a single line with its own save button. The
 * typed text stays local until it is submitted; then sunatCodeChange turns it into a change that
 * the shared pack actions write. Saving needs a valid code that differs from the saved one.
 */
import { type FormEvent, useState } from "react";
import { SubmitButton } from "#app/widgets/ActionButton";
import { TextField } from "#app/widgets/TextField";
import { isValidSunatProductCode } from "#catalog/productCodeRules";
import styles from "./CatalogPackEditor.module.css";
import { type EditedPackItem, sunatCodeChange } from "./packEditorRules";
import type { PackItems } from "./usePackItems";

interface PackSunatCodeFormProps {
  item: EditedPackItem;
  actions: PackItems;
}

/** It starts anew, by its key, when another code was saved. */
export function PackSunatCodeForm({ item, actions }: PackSunatCodeFormProps) {
  const { id, name } = item;
  const saved = item.sunatProductCode ?? "";
  const [typed, setTyped] = useState(saved);
  const isValid = isValidSunatProductCode(typed);

  function submit(event: FormEvent) {
    event.preventDefault();
    // The answer can be dropped: change also keeps a failure's text by item id, where errorOf
    // finds it. An unchanged code causes no write.
    if (isValid && typed !== saved) void actions.change(id, sunatCodeChange(typed));
  }

  return (
    <form className={styles.line} onSubmit={submit}>
      <TextField
        label={`Codigo de producto SUNAT de ${name}`}
        isLabelHidden
        placeholder="Codigo SUNAT (8 digitos)"
        inputMode="numeric"
        maxLength={8}
        data-invalid={!isValid || undefined}
        value={typed}
        onChange={(text) => setTyped(text.replace(/\D/g, ""))}
      />
      <SubmitButton
        label="Guardar"
        aria-label={`Guardar codigo SUNAT de ${name}`}
        size="sm"
        variant="secondary"
        isBusy={actions.isSaving(id)}
        disabled={typed === saved || !isValid}
      />
    </form>
  );
}

import type { FormEvent } from "react";
import { ActionButton, SubmitButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import { TextField } from "#app/widgets/TextField";
import type { Action } from "#app/widgets/useAction";
import { documentDigits } from "./customerPickerRules";
import styles from "./QuickCustomerForm.module.css";

export interface QuickCustomerFields {
  readonly name: string;
  readonly documentNumber: string;
}

interface QuickCustomerFormProps {
  fields: QuickCustomerFields;
  onChange: (fields: QuickCustomerFields) => void;
  save: Action;
  onCancel: () => void;
}

/** A customer in two fields, without leaving the counter. */
export function QuickCustomerForm({ fields, onChange, save, onCancel }: QuickCustomerFormProps) {
  const hasName = fields.name.trim() !== "";

  function submit(event: FormEvent) {
    event.preventDefault();
    if (hasName) save.run();
  }

  return (
    <form className={styles.form} onSubmit={submit}>
      <TextField
        label="Nombre o Razón Social:"
        placeholder="Ej. Bodega Doña Carmen"
        value={fields.name}
        onChange={(name) => onChange({ ...fields, name })}
        required
        autoFocus
      />
      <TextField
        label="DNI (8) o RUC (11):"
        placeholder="Número de documento"
        inputMode="numeric"
        value={fields.documentNumber}
        onChange={(text) => onChange({ ...fields, documentNumber: documentDigits(text) })}
      />
      {save.error && <Notice variant="danger">{save.error}</Notice>}
      <div className={styles.buttons}>
        <ActionButton label="Cancelar" variant="secondary" onClick={onCancel} />
        <SubmitButton
          label={save.isRunning ? "Guardando..." : "Guardar y Asignar"}
          disabled={save.isRunning || !hasName}
        />
      </div>
    </form>
  );
}

/*
 * Collects the name, category and price of a new pack item and hands them to onAdd as typed text.
 * Submitting runs the action, which awaits onAdd and then clears the fields for the next item; its
 * running flag drives the button, and its error the notice below.
 */
import { type FormEvent, useState } from "react";
import { SubmitButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import { MoneyField, TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import styles from "./CatalogPackEditor.module.css";
import type { PackItemForm } from "./packEditorRules";

/**
 * The form has no field for the unit, so each item added here goes out with UND.
 */
const blank: PackItemForm = { name: "", category: "", unit: "UND", price: "" };

/** Stays open for the next one, in the same category. */
export function AddPackItemForm({ onAdd }: { onAdd: (form: PackItemForm) => Promise<void> }) {
  const [form, setForm] = useState(blank);
  const add = useAction(async () => {
    // A rejection from onAdd skips the reset below, so what was typed stays for another try. An
    // onAdd that merely resolved with a message would count as saved.
    await onAdd(form);
    setForm({ ...blank, category: form.category });
  }, "No se pudo guardar en la nube.");

  function submit(event: FormEvent) {
    event.preventDefault();
    void add.run();
  }

  return (
    <form className={styles.add} onSubmit={submit}>
      <TextField
        label="Nombre del producto"
        isLabelHidden
        placeholder="Nombre del producto"
        value={form.name}
        onChange={(name) => setForm({ ...form, name })}
      />
      <TextField
        label="Categoria del producto"
        isLabelHidden
        placeholder="Categoria"
        value={form.category}
        onChange={(category) => setForm({ ...form, category })}
      />
      <MoneyField
        isCurrencyHidden
        label="Precio del producto"
        isLabelHidden
        placeholder="Precio S/"
        value={form.price}
        onChange={(price) => setForm({ ...form, price })}
      />
      <SubmitButton label={add.isRunning ? "Guardando..." : "Agregar"} isBusy={add.isRunning} />
      {add.error && <Notice variant="danger">{add.error}</Notice>}
    </form>
  );
}

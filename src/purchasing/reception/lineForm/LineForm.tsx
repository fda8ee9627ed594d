import type { FormEvent, ReactNode } from "react";
import { SubmitButton } from "#app/widgets/ActionButton";
import { currentFormFactor } from "#app/widgets/formFactor";
import type { Reception } from "../useReception";
import styles from "./LineForm.module.css";

interface LineFormProps {
  reception: Reception;
  search: ReactNode;
  fields: ReactNode;
  /** What is known of the chosen item. Before there is one, nothing can be added. */
  facts?: readonly string[];
  /** What the line would change. */
  children?: ReactNode;
}

/** Finds something and says how much of it came. Enter adds it, and the next one can be looked for. */
export function LineForm({ reception, search, fields, facts, children }: LineFormProps) {
  function addLine(event: FormEvent<HTMLFormElement>) {
    reception.handleAddLine(event);
    // A touch screen would raise its keyboard.
    if (!reception.isLineReady || currentFormFactor() !== "DESKTOP") return;
    event.currentTarget.querySelector<HTMLElement>("input[type=search]")?.focus();
  }

  return (
    <form noValidate className={styles.form} onSubmit={addLine}>
      {search}
      <div className={styles.fields}>{fields}</div>
      {facts && (
        <div className={styles.adding}>
          <p className={styles.facts}>
            {facts.map((fact) => (
              <span key={fact}>{fact}</span>
            ))}
          </p>
          <SubmitButton label="Agregar a factura" variant="secondary" />
        </div>
      )}
      {children}
    </form>
  );
}

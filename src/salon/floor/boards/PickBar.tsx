import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { pickPrompt, type TablePick } from "../tablePickRules";
import type { TablePicker } from "../useTablePicker";
import { BilledMergeDialog } from "./BilledMergeDialog";
import styles from "./PickBar.module.css";

/** Says which table has to be tapped now, or asks whether two accounts become one. */
export function PickBar({ pick, picker }: { pick: TablePick; picker: TablePicker }) {
  const { notice, question } = picker;
  const [isAsking, setIsAsking] = useState(false);
  if (question) {
    const { toLabel } = question;
    return (
      <div className={styles.bar}>
        <p role="status">
          {toLabel} ya tiene cuenta. ¿Juntar la cuenta de {pick.fromLabel} con la de {toLabel}?
        </p>
        <ActionButton label="Volver" variant="secondary" onClick={picker.dismissMerge} />
        <ActionButton
          label="Juntar las cuentas"
          onClick={() => (question.isBilled ? setIsAsking(true) : picker.confirmMerge())}
        />
        {isAsking && (
          <BilledMergeDialog onApproved={picker.confirmMerge} onClose={() => setIsAsking(false)} />
        )}
      </div>
    );
  }
  return (
    <div className={styles.bar}>
      <div>
        <p role="status">{pickPrompt(pick)}</p>
        {notice && (
          <p role="alert" className={styles.notice}>
            {notice}
          </p>
        )}
      </div>
      <ActionButton label="Cancelar" variant="secondary" onClick={picker.cancel} />
    </div>
  );
}

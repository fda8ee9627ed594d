import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { useBackClose } from "#app/widgets/backClose";
import { pickPrompt } from "../tablePickRules";
import type { TablePicker } from "../useTablePicker";
import { BilledMergeDialog } from "./BilledMergeDialog";
import styles from "./PickBar.module.css";

/** Says which table has to be tapped now, or asks whether two accounts become one. */
export function PickBar({ picker }: { picker: TablePicker }) {
  const { pick, notice, question } = picker;
  const [isAsking, setIsAsking] = useState(false);
  useBackClose(Boolean(pick ?? question), question ? picker.dismissMerge : picker.cancel);
  if (question) {
    return (
      <div className={styles.bar}>
        <p role="status">{question.text}</p>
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
  if (!pick) return null;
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

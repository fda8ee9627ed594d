import { Plus, Trash2 } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { IconButton } from "#app/widgets/IconButton";
import { Notice } from "#app/widgets/Notice";
import { TextareaField } from "#app/widgets/TextareaField";
import { TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import type { IgvPeriod } from "#core/db/records/tenant";
import { generateUuid } from "#core/uuid";
import { validateIgvSchedule } from "#einvoice/igvScheduleRules";
import styles from "./IgvScheduleEditor.module.css";
import {
  type IgvRow,
  igvPeriodFromRow,
  igvRowsOf,
  newIgvRow,
  shortestReason,
} from "./igvEditorRules";

interface IgvScheduleEditorProps {
  initial: readonly IgvPeriod[] | undefined;
  onSave: (schedule: readonly IgvPeriod[], reason: string) => Promise<void>;
  onCancel: () => void;
}

/** The periods in which a business charges another IGV than usual. */
export function IgvScheduleEditor({ initial, onSave, onCancel }: IgvScheduleEditorProps) {
  const [rows, setRows] = useState<readonly IgvRow[]>(() => igvRowsOf(initial, generateUuid));
  const [reason, setReason] = useState("");
  const schedule = rows.map(igvPeriodFromRow);
  const problems = validateIgvSchedule(schedule);
  const canSave = problems.length === 0 && reason.trim().length >= shortestReason;
  const save = useAction(async () => {
    await onSave(schedule, reason.trim());
    onCancel();
  }, "No se pudo guardar la tasa de IGV");
  const change = (key: string, changes: Partial<IgvRow>) =>
    setRows(rows.map((row) => (row.key === key ? { ...row, ...changes } : row)));

  return (
    <div className={styles.editor}>
      {rows.map(({ key, validFrom, validUntil, rate, note }, index) => {
        const period = `Periodo ${index + 1}`;
        return (
          <fieldset key={key} aria-label={period} className={styles.period}>
            <TextField
              label="Desde"
              aria-label={`${period}, desde`}
              type="date"
              value={validFrom}
              onChange={(day) => change(key, { validFrom: day })}
            />
            <TextField
              label="Hasta (vacio = sin fin)"
              aria-label={`${period}, hasta`}
              type="date"
              value={validUntil}
              onChange={(day) => change(key, { validUntil: day })}
            />
            <TextField
              label="Tasa total (%)"
              aria-label={`${period}, tasa`}
              inputMode="decimal"
              value={rate}
              onChange={(typed) => change(key, { rate: typed })}
            />
            <TextField
              label="Nota"
              aria-label={`${period}, nota`}
              maxLength={120}
              value={note}
              onChange={(typed) => change(key, { note: typed })}
            />
            <IconButton
              icon={Trash2}
              label="Quitar periodo"
              onClick={() => setRows(rows.filter((row) => row.key !== key))}
            />
          </fieldset>
        );
      })}
      <ActionButton
        label="Agregar periodo"
        icon={Plus}
        size="sm"
        variant="secondary"
        onClick={() => setRows([...rows, newIgvRow(generateUuid())])}
      />
      <TextareaField
        label="Motivo (obligatorio; verificar el valor con el contador)"
        rows={2}
        maxLength={300}
        value={reason}
        onChange={setReason}
      />
      {problems.length > 0 && (
        <Notice variant="danger">
          {problems.map((problem) => (
            <p key={problem}>{problem}</p>
          ))}
        </Notice>
      )}
      {save.error && <Notice variant="danger">{save.error}</Notice>}
      <div className={styles.actions}>
        <ActionButton label="Cancelar" variant="secondary" onClick={onCancel} />
        <ActionButton
          label={save.isRunning ? "Guardando..." : "Guardar tasa"}
          isBusy={save.isRunning}
          disabled={!canSave}
          onClick={() => void save.run()}
        />
      </div>
    </div>
  );
}

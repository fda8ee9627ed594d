import { useState } from "react";
import { CheckboxField } from "#app/widgets/CheckboxField";
import { SelectField } from "#app/widgets/SelectField";
import { TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import type { Station } from "#core/db/records/salon";
import { maxStationNameLength } from "../kitchen/stationRules";
import { CategoryToggles } from "./CategoryToggles";
import { ConfigForm } from "./ConfigForm";
import { offeredCategories } from "./configFormRules";

interface StationFormProps {
  station: Station;
  others: readonly Station[];
  categories: readonly string[];
  onSave: (station: Station, opened: Station) => Promise<void>;
  onClose: () => void;
}

const noBackup = "NONE";

/** What a kitchen prepares, and where its orders are printed. */
export function StationForm({ station, others, categories, onSave, onClose }: StationFormProps) {
  const [form, setForm] = useState(station);
  const [printer, setPrinter] = useState(station.printerTarget ?? "");
  const [backupId, setBackupId] = useState(station.backupStationId ?? noBackup);
  const change = (changes: Partial<Station>) => setForm((current) => ({ ...current, ...changes }));
  const [offered] = useState(() => offeredCategories(categories, station.categories));

  const save = useAction(async () => {
    const { printerTarget: _printer, backupStationId: _backup, ...rest } = form;
    const typed = {
      ...rest,
      ...(printer.trim() && { printerTarget: printer.trim() }),
      ...(backupId !== noBackup && { backupStationId: backupId }),
    };
    await onSave(typed, station);
    onClose();
  }, "No se pudo guardar el cambio");

  return (
    <ConfigForm
      label="Cocina"
      submitLabel="Guardar cocina"
      error={save.error}
      isBusy={save.isRunning}
      onSubmit={() => void save.run()}
      onCancel={onClose}
    >
      <TextField
        label="Nombre"
        maxLength={maxStationNameLength}
        placeholder="Cocina, Bar, Parrilla"
        value={form.name}
        onChange={(name) => change({ name })}
      />
      <CategoryToggles
        legend="Categorías que prepara"
        categories={offered}
        selected={form.categories}
        onChange={(selected) => change({ categories: selected })}
      />
      <TextField
        label="Impresora de red (opcional)"
        placeholder="10.0.0.50:9100"
        value={printer}
        onChange={setPrinter}
      />
      <SelectField
        label="Si su impresora falla, sale en"
        options={[
          { value: noBackup, label: "Ninguna" },
          ...others
            .filter(({ id, active }) => active || id === station.backupStationId)
            .map(({ id, name }) => ({ value: id, label: name })),
        ]}
        value={backupId}
        onChange={setBackupId}
      />
      <CheckboxField
        label="Activa"
        checked={form.active}
        onChange={(active) => change({ active })}
      />
    </ConfigForm>
  );
}

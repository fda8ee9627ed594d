/*
 * Collects the scope, the person in charge, a reason and optional remarks for a new stock count,
 * then hands them to the inventory it was given. The fields live in local state until the form is
 * submitted, so closing it leaves the open count as it was. Submitting starts the count, resets
 * the inventory's filters and then reports to the parent, in that order.
 */
import { ClipboardCheck } from "lucide-react";
import { useState } from "react";
import { useSession } from "#app/session";
import { FormDialog } from "#app/widgets/FormDialog";
import { Notice } from "#app/widgets/Notice";
import { SelectField } from "#app/widgets/SelectField";
import { TextareaField } from "#app/widgets/TextareaField";
import { TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import { CountScopePicker } from "./CountScopePicker";
import { allItemsCountScope, isCountScopeComplete } from "./countScopeRules";
import type { PhysicalInventory } from "./usePhysicalInventory";

/**
 * Each text is both the value and the label of its option, and it goes into the notes word for
 * word.
 */
const auditReasons = [
  "Auditoría Semanal de Rutina",
  "Cierre de Mes / Trimestre",
  "Entrega de Turno / Administración",
  "Investigación de Mermas / Descuadre",
];

interface StartCountDialogProps {
  inventory: PhysicalInventory;
  onStarted: () => void;
  onClose: () => void;
}

export function StartCountDialog({ inventory, onStarted, onClose }: StartCountDialogProps) {
  const { user } = useSession();
  const { count, countedCount, filters } = inventory;
  // This scope is complete from the outset, so the form can be submitted without touching the
  // picker.
  const [scope, setScope] = useState(allItemsCountScope);
  // The session's name is only the initial value: whoever fills in the form may name somebody
  // else.
  const [auditorName, setAuditorName] = useState(user.name);
  const [reason, setReason] = useState(auditReasons[0] ?? "");
  const [observations, setObservations] = useState("");
  const start = useAction(async () => {
    // The reason and the trimmed remarks become one text: "Entrega de Turno / Administración" and
    // " Falta luz " give "Entrega de Turno / Administración. Falta luz". Blank remarks are
    // dropped, so no separator is left dangling.
    count.start({
      scope,
      auditorName,
      notes: [reason, observations.trim()].filter(Boolean).join(". "),
    });
    // The filters belong to the inventory and outlive this dialog.
    filters.reset();
    onStarted();
  });

  return (
    <FormDialog
      title="Iniciar Nueva Auditoría Física"
      icon={ClipboardCheck}
      submitLabel="Comenzar Conteo Físico"
      canSubmit={isCountScopeComplete(scope)}
      action={start}
      onClose={onClose}
    >
      <p>Apertura formal de sesión de inventariado</p>
      {countedCount > 0 && (
        <Notice variant="warning">
          Hay un conteo sin finalizar: si comienzas otro, se borra lo que contaste de {countedCount}{" "}
          productos.
        </Notice>
      )}
      <CountScopePicker scope={scope} onChange={setScope} filters={filters} />
      <TextField label="Responsable / Auditor" value={auditorName} onChange={setAuditorName} />
      <SelectField
        label="Motivo de la Auditoría"
        options={auditReasons.map((text) => ({ value: text, label: text }))}
        value={reason}
        onChange={setReason}
      />
      <TextareaField
        label="Observaciones Iniciales (Opcional)"
        rows={2}
        placeholder="Notas del estado de los anaqueles o vitrinas..."
        value={observations}
        onChange={setObservations}
      />
    </FormDialog>
  );
}

import { Plus, Trash2 } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { CheckboxField } from "#app/widgets/CheckboxField";
import { FieldGrid, FieldHeading } from "#app/widgets/Field";
import { IconButton } from "#app/widgets/IconButton";
import { PhoneListGroup, PhoneListRow } from "#app/widgets/PhoneList";
import { TextareaField } from "#app/widgets/TextareaField";
import { NumberField, TextField } from "#app/widgets/TextField";
import { formatMoney, sumCents } from "#core/db/money/cents";
import type { Product } from "#core/db/records/product";
import { ServiceLineEditor } from "../lineEditor/ServiceLineEditor";
import { lineGrossCents, serviceLineKindLabels } from "../lines/serviceLineRules";
import type { IntakeForm } from "./intakeFormRules";

interface IntakeFaultStepProps {
  form: IntakeForm;
  products: readonly Product[];
  onChange: (changes: Partial<IntakeForm>) => void;
}

/** What is wrong, who mends it until when, and what that may cost. */
export function IntakeFaultStep({ form, products, onChange }: IntakeFaultStepProps) {
  const { budget } = form;
  const [isAdding, setIsAdding] = useState(false);
  const total = budget.length > 0 && formatMoney(sumCents(budget.map(lineGrossCents)));
  return (
    <>
      <TextareaField
        label="Falla que cuenta el cliente"
        rows={3}
        value={form.reportedFault}
        onChange={(reportedFault) => onChange({ reportedFault })}
      />
      <FieldGrid>
        <TextField
          label="Técnico"
          value={form.technicianName}
          onChange={(technicianName) => onChange({ technicianName })}
        />
        <TextField
          label="Fecha prometida"
          isOptional
          type="date"
          value={form.promisedAt}
          onChange={(promisedAt) => onChange({ promisedAt })}
        />
        <NumberField
          label="Días de garantía (vacío es sin garantía)"
          inputMode="numeric"
          value={form.warrantyDays}
          onChange={(warrantyDays) => onChange({ warrantyDays })}
        />
      </FieldGrid>
      <CheckboxField
        label="Es urgente"
        checked={form.urgent}
        onChange={(urgent) => onChange({ urgent })}
      />
      <TextareaField
        label="Notas internas"
        isOptional
        rows={2}
        value={form.notes}
        onChange={(notes) => onChange({ notes })}
      />
      <FieldHeading title={total ? `Presupuesto : ${total}` : "Presupuesto"}>
        <ActionButton
          label="Agregar línea"
          icon={Plus}
          variant="secondary"
          size="sm"
          onClick={() => setIsAdding(true)}
        />
      </FieldHeading>
      {budget.length === 0 && <p>Puedes agregarlo ahora o después del diagnóstico.</p>}
      {budget.length > 0 && (
        <PhoneListGroup label="Presupuesto">
          {budget.map((line) => (
            <PhoneListRow
              key={line.id}
              title={line.description}
              subtitle={`${serviceLineKindLabels[line.kind]} · ${line.quantity} x`}
              trailing={formatMoney(lineGrossCents(line))}
              actions={
                <IconButton
                  icon={Trash2}
                  label={`Quitar ${line.description}`}
                  onClick={() => onChange({ budget: budget.filter(({ id }) => id !== line.id) })}
                />
              }
            />
          ))}
        </PhoneListGroup>
      )}
      {isAdding && (
        <ServiceLineEditor
          products={products}
          onSave={(line) => {
            onChange({ budget: [...budget, line] });
            setIsAdding(false);
          }}
          onClose={() => setIsAdding(false)}
        />
      )}
    </>
  );
}

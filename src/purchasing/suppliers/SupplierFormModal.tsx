import { Contact } from "lucide-react";
import { type ReactNode, useState } from "react";
import { FieldGrid, FieldNote } from "#app/widgets/Field";
import { FilterChip } from "#app/widgets/FilterChip";
import { FormDialog } from "#app/widgets/FormDialog";
import { SelectField } from "#app/widgets/SelectField";
import { TextareaField } from "#app/widgets/TextareaField";
import { MoneyField, NumberField, TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import type { Supplier } from "#core/db/records/supplier";
import styles from "./SupplierFormModal.module.css";
import {
  emptySupplierForm,
  paymentTermOptions,
  type SupplierForm,
  supplierFormFromRecord,
  supplierFormToInput,
} from "./supplierFormRules";
import {
  type SupplierErrors,
  type SupplierInput,
  validateSupplierInput,
} from "./supplierInputRules";
import { supplierVisitDays } from "./supplierTermRules";

interface SupplierFormModalProps extends EditorProps {
  isOpen: boolean;
}

/** Creates a supplier or changes one. Every opening starts afresh. */
export const SupplierFormModal = ({ isOpen, ...props }: SupplierFormModalProps) =>
  isOpen && <SupplierEditor {...props} />;

interface EditorProps {
  /** Without one a new supplier is created. */
  supplier?: Supplier | undefined;
  /** What was already typed of a new one's name. */
  initialName?: string | undefined;
  onClose: () => void;
  /** Stores it and closes the form; the sentence of a failure is shown, and nothing typed is lost. */
  onSubmit: (input: SupplierInput) => Promise<void>;
}

function SupplierEditor({ supplier, initialName, onClose, onSubmit }: EditorProps) {
  const [form, setForm] = useState(() =>
    supplier ? supplierFormFromRecord(supplier) : emptySupplierForm(initialName),
  );
  const [errors, setErrors] = useState<SupplierErrors>({});
  const save = useAction(async () => {
    const input = supplierFormToInput(form);
    const found = validateSupplierInput(input);
    setErrors(found);
    const [problem] = Object.values(found);
    if (problem) throw new Error(problem);
    await onSubmit(input);
  }, "No se pudo guardar el proveedor.");

  function change(changes: Partial<SupplierForm>, field: keyof SupplierErrors) {
    setForm((current) => ({ ...current, ...changes }));
    setErrors(({ [field]: _mended, ...others }) => others);
    save.clearError();
  }

  /** What ties a field to the form. */
  const field = (name: Exclude<keyof SupplierForm, "visitDays" | "minimumOrder">) => ({
    value: form[name],
    onChange: (text: string) => change({ [name]: text }, name),
    error: errors[name],
  });

  return (
    <FormDialog
      title={supplier ? "Editar proveedor" : "Nuevo proveedor"}
      icon={Contact}
      submitLabel={save.isRunning ? "Guardando..." : "Guardar proveedor"}
      action={save}
      onClose={onClose}
      wide
    >
      <Section title="Datos">
        <FieldGrid>
          <TextField label="Razón social *" {...field("legalName")} />
          <TextField label="Nombre comercial" {...field("tradeName")} />
        </FieldGrid>
        <FieldGrid>
          <TextField label="RUC" placeholder="11 dígitos" inputMode="numeric" {...field("ruc")} />
          <TextField label="Dirección" {...field("address")} />
        </FieldGrid>
      </Section>
      <Section title="Contacto">
        <FieldGrid>
          <TextField label="Persona de contacto" {...field("contactName")} />
          <TextField
            label="Celular de WhatsApp"
            placeholder="9xxxxxxxx"
            type="tel"
            {...field("whatsapp")}
          />
          <TextField label="Correo" inputMode="email" {...field("email")} />
        </FieldGrid>
      </Section>
      <Section title="Compras">
        <FieldGrid>
          <NumberField
            label="Días que tarda en entregar"
            inputMode="numeric"
            {...field("leadTimeDays")}
          />
          <NumberField
            label="Se le pide cada (días)"
            inputMode="numeric"
            {...field("orderEveryDays")}
          />
        </FieldGrid>
        <FieldGrid>
          <MoneyField
            label="Pedido mínimo (S/)"
            placeholder="0.00"
            value={form.minimumOrder}
            onChange={(minimumOrder) => change({ minimumOrder }, "minimumOrderCents")}
            error={errors.minimumOrderCents}
          />
          <SelectField
            label="Condiciones de pago"
            options={paymentTermOptions(form.creditDays)}
            {...field("creditDays")}
          />
        </FieldGrid>
      </Section>
      <fieldset className={styles.days}>
        <legend className={styles.title}>Días de visita</legend>
        {supplierVisitDays.map(({ day, label }) => {
          const isOn = form.visitDays.includes(day);
          const others = form.visitDays.filter((other) => other !== day);
          return (
            <FilterChip
              key={day}
              label={label}
              isActive={isOn}
              onClick={() => change({ visitDays: isOn ? others : [...others, day] }, "visitDays")}
            />
          );
        })}
        <FieldNote error={errors.visitDays} />
      </fieldset>
      <TextareaField label="Notas" rows={2} {...field("notes")} />
    </FormDialog>
  );
}

const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <fieldset className={styles.section}>
    <legend className={styles.title}>{title}</legend>
    {children}
  </fieldset>
);

import { Contact } from "lucide-react";
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { FieldGrid } from "#app/widgets/Field";
import { FormDialog } from "#app/widgets/FormDialog";
import { SegmentedField } from "#app/widgets/MobileSegmented";
import { TextareaField } from "#app/widgets/TextareaField";
import { MoneyField, TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import type { Customer } from "#core/db/records/customer";
import { generateUuid } from "#core/uuid";
import { approvesCreditLimit } from "../credit/creditSaleRules";
import styles from "./CustomerFormDialog.module.css";
import {
  type CustomerForm,
  type CustomerFormErrors,
  cleanDocument,
  customerChanges,
  customerFormOf,
  documentFields,
  newCustomer,
  validateCustomerForm,
} from "./customerFormRules";
import { customerTypeLabels } from "./customerTextRules";

interface CustomerFormDialogProps {
  /** Without one a new customer is registered. */
  customer?: Customer | undefined;
  onClose: () => void;
}

const customerTypes = (["RETAIL", "WHOLESALE"] as const).map((value) => ({
  value,
  label: customerTypeLabels[value],
}));

const documentKinds = (["DNI", "RUC", "OTRO"] as const).map((value) => ({ value, label: value }));

/** Who buys here, and how much may be owed. */
export function CustomerFormDialog({ customer, onClose }: CustomerFormDialogProps) {
  const { user, storeId } = useSession();
  const canSetLimit = approvesCreditLimit(user.role);
  const [opened] = useState(() => customerFormOf(customer));
  const [form, setForm] = useState(opened);
  const [errors, setErrors] = useState<CustomerFormErrors>({});
  const documentField = documentFields[form.documentKind];

  const save = useAction(async () => {
    const found = validateCustomerForm(opened, form);
    setErrors(found);
    const [problem] = Object.values(found);
    if (problem) throw new Error(problem);

    const { customers } = serviceRegistry;
    if (customer) {
      const changes = customerChanges(opened, form);
      // Who only looked sends nothing to the other tills.
      if (Object.keys(changes).length > 0) {
        await customers.changeCustomer(customer.id, changes, customer.tenantId);
      }
    } else {
      const facts = { id: generateUuid(), tenantId: storeId, now: new Date().toISOString() };
      await customers.addCustomer(newCustomer(form, facts));
    }
    onClose();
  }, "Error al guardar el cliente");

  function change(changes: Partial<CustomerForm>) {
    setForm((current) => ({ ...current, ...changes }));
    setErrors({});
    save.clearError();
  }

  return (
    <FormDialog
      title={customer ? "Editar Ficha de Cliente" : "Nuevo Cliente"}
      icon={Contact}
      submitLabel={customer ? "Actualizar Cliente" : "Guardar Cliente"}
      canSubmit={form.name.trim() !== ""}
      action={save}
      onClose={onClose}
      wide
    >
      <p className={styles.purpose}>Datos de contacto y facturacion del cliente</p>
      <SegmentedField
        label="Tipo de Cliente *"
        options={customerTypes}
        value={form.customerType}
        onChange={(customerType) => change({ customerType })}
      />
      <FieldGrid>
        <TextField
          label="Nombre / Razon Social *"
          placeholder={
            form.customerType === "RETAIL" ? "Ej. María Flores" : "Ej. Bodega Doña Carmen"
          }
          required
          value={form.name}
          onChange={(name) => change({ name })}
          error={errors.name}
        />
        <TextField
          label="Celular / WhatsApp"
          type="tel"
          placeholder="987 654 321"
          hint="Contacto directo del cliente"
          value={form.phone}
          onChange={(phone) => change({ phone })}
        />
      </FieldGrid>
      <FieldGrid>
        <SegmentedField
          label="Tipo de documento"
          options={documentKinds}
          value={form.documentKind}
          onChange={(documentKind) => change({ documentKind })}
        />
        <TextField
          label="Documento de Identidad"
          placeholder={documentField.placeholder}
          hint={documentField.hint}
          maxLength={documentField.maxLength}
          inputMode={form.documentKind === "OTRO" ? "text" : "numeric"}
          value={form.documentNumber}
          onChange={(text) => change({ documentNumber: cleanDocument(text, form.documentKind) })}
          error={errors.documentNumber}
        />
      </FieldGrid>
      <MoneyField
        label="Límite de crédito para fiar (S/)"
        disabled={!canSetLimit}
        hint={
          canSetLimit
            ? "Cuánto puede deberte como máximo. Con 0, cada fiado necesita la autorización de un administrador."
            : "Solo un administrador o supervisor puede cambiarlo."
        }
        value={form.creditLimit}
        onChange={(creditLimit) => change({ creditLimit })}
        error={errors.creditLimit}
      />
      <TextareaField
        label="Observaciones / Horario de Reparto / Acuerdos"
        rows={2}
        placeholder="Ej. Entregar el pedido a las 9am. Paga semanalmente los sabados..."
        value={form.notes}
        onChange={(notes) => change({ notes })}
      />
    </FormDialog>
  );
}

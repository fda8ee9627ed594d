import { Pencil } from "lucide-react";
import { useState } from "react";
import { barcodeInputMarker } from "#app/scanner/useKeyboardWedgeScanner";
import { serviceRegistry } from "#app/serviceRegistry";
import { CheckboxField } from "#app/widgets/CheckboxField";
import { FieldGrid } from "#app/widgets/Field";
import { FormDialog } from "#app/widgets/FormDialog";
import { Notice } from "#app/widgets/Notice";
import { TextareaField } from "#app/widgets/TextareaField";
import { NumberField, TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import type { ServiceOrder } from "#core/db/records/serviceOrder";
import { isSamePerson } from "../orders/orderCustomerRules";
import { useServiceActor } from "../useServiceActor";
import { type OrderEditForm, orderEditChanges, orderEditForm } from "./orderEditRules";

interface ServiceOrderEditDialogProps {
  order: ServiceOrder;
  onClose: () => void;
}

export function ServiceOrderEditDialog({ order, onClose }: ServiceOrderEditDialogProps) {
  const { scope, actor } = useServiceActor();
  const [opened] = useState(() => orderEditForm(order));
  const [form, setForm] = useState(opened);

  const save = useAction(async () => {
    const changes = orderEditChanges(order, opened, form);
    if (Object.keys(changes).length > 0) {
      await serviceRegistry.serviceOrders.editOrder(scope, order.id, changes, actor());
    }
    onClose();
  });

  /** What ties a field of the dialog to the form. */
  const field = (name: Exclude<keyof OrderEditForm, "urgent">) => ({
    value: form[name],
    onChange: (text: string) => change({ [name]: text }),
  });

  function change(changes: Partial<OrderEditForm>) {
    setForm((current) => ({ ...current, ...changes }));
    save.clearError();
  }

  return (
    <FormDialog
      title="Editar datos"
      icon={Pencil}
      submitLabel="Guardar cambios"
      action={save}
      onClose={onClose}
      wide
    >
      <FieldGrid>
        <TextField label="Cliente" {...field("name")} />
        <TextField label="Celular" type="tel" {...field("phone")} />
      </FieldGrid>
      {form.name.trim() && !isSamePerson(order.customerName, form.name) && (
        <Notice variant="warning">
          Es otra persona: la orden pasa a su nombre, y {order.customerName} queda como está en
          Clientes.
        </Notice>
      )}
      <TextareaField label="Diagnóstico" rows={3} {...field("diagnosis")} />
      <TextareaField label="Falla que cuenta el cliente" rows={2} {...field("reportedFault")} />
      <FieldGrid>
        <TextField label="Técnico" {...field("technicianName")} />
        <TextField label="Fecha prometida" type="date" {...field("promisedAt")} />
        <NumberField
          label="Días de garantía (vacío es sin garantía)"
          inputMode="numeric"
          {...field("warrantyDays")}
        />
      </FieldGrid>
      <FieldGrid>
        <TextField
          label="IMEI o número de serie"
          {...field("imei")}
          {...{ [barcodeInputMarker]: true }}
        />
        <TextField label="Marca" {...field("brand")} />
        <TextField label="Modelo" {...field("model")} />
        <TextField label="Color" isOptional {...field("color")} />
      </FieldGrid>
      <CheckboxField
        label="Es urgente"
        checked={form.urgent}
        onChange={(urgent) => change({ urgent })}
      />
      <TextareaField label="Notas internas" rows={2} {...field("notes")} />
    </FormDialog>
  );
}

/*
 * Takes in a device again under the warranty of an earlier order by creating a new order from it.
 * The form collects the fault, the condition and the accessories, while the device and customer
 * shown come from the earlier order. On success the new id goes to the parent, which decides what
 * to show next.
 */
import { ShieldCheck } from "lucide-react";
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { FormDialog } from "#app/widgets/FormDialog";
import { TextareaField } from "#app/widgets/TextareaField";
import { useAction } from "#app/widgets/useAction";
import { displayDate } from "#core/calendar";
import type { ServiceAccessory, ServiceOrder, ServiceOrderId } from "#core/db/records/serviceOrder";
import { generateUuid } from "#core/uuid";
import { AccessoryField } from "../AccessoryField";
import { describeServiceDevice } from "../orders/serviceOrderRules";
import { useServiceActor } from "../useServiceActor";

interface WarrantyReentryDialogProps {
  order: ServiceOrder;
  onCreated: (orderId: ServiceOrderId) => void;
  onClose: () => void;
}

/** A repaired device is back within its warranty. */
export function WarrantyReentryDialog({ order, onCreated, onClose }: WarrantyReentryDialogProps) {
  const { user } = useSession();
  const { scope, author } = useServiceActor();
  // The function is passed and not called, so React keeps one id for as long as the dialog is
  // mounted. A second try after a failure sends the same id instead of a new one.
  const [id] = useState(generateUuid);
  const [reportedFault, setReportedFault] = useState("");
  const [intakeNote, setIntakeNote] = useState("");
  const [accessories, setAccessories] = useState<readonly ServiceAccessory[]>([]);
  const [accessoriesNote, setAccessoriesNote] = useState("");
  // Without an end date this holds no text and the sentence simply goes on without it.
  const until = order.warrantyUntil && `, garantía hasta el ${displayDate(order.warrantyUntil)}`;

  const create = useAction(async () => {
    // Text of spaces alone is refused, but what passes is sent as typed, untrimmed.
    if (!reportedFault.trim()) throw new Error("Escribe la falla que cuenta el cliente");
    // Read on submit, so the time is not the one at which the dialog was opened.
    const { createdBy, deviceId, now } = author();
    // The accessories note is sent only while OTRO is chosen. If it was typed and OTRO then
    // removed, the text stays in the form but is left out here.
    await serviceRegistry.serviceOrders.reenterWarranty(scope, order.id, {
      id,
      reportedFault,
      intakeNote,
      accessories,
      accessoriesNote: accessories.includes("OTRO") ? accessoriesNote : undefined,
      technicianName: user.name,
      receivedBy: createdBy,
      deviceId,
      now,
    });
    onCreated(id);
  });

  return (
    <FormDialog
      title="Reingreso por garantía"
      icon={ShieldCheck}
      submitLabel="Crear reingreso"
      cancelLabel="Volver"
      action={create}
      onClose={onClose}
    >
      <p>
        Nueva orden para {order.customerName} con el mismo {describeServiceDevice(order.device)}
        {until}. La mano de obra de {order.number} pasa en S/ 0.00.
      </p>
      <TextareaField
        label="Falla que cuenta el cliente"
        rows={2}
        value={reportedFault}
        onChange={(text) => {
          setReportedFault(text);
          create.clearError();
        }}
      />
      <TextareaField
        label="Estado al recibir"
        isOptional
        rows={2}
        value={intakeNote}
        onChange={setIntakeNote}
      />
      <AccessoryField
        accessories={accessories}
        onChange={setAccessories}
        note={accessoriesNote}
        onNoteChange={setAccessoriesNote}
      />
    </FormDialog>
  );
}

/*
 * Asks how much of one raw material there really is and saves the answer through the `inventory`
 * service. The text stays in state as it was typed and is parsed again in each render; the parsed
 * figure decides whether the form can be sent. The parent refreshes its lists in `onCounted` and
 * is told to close in `onClose`.
 */
import { ClipboardCheck } from "lucide-react";
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { FormDialog } from "#app/widgets/FormDialog";
import { NumberField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import { parseQuantityInput } from "#core/db/money/soles";
import type { RawMaterial } from "#core/db/records/product";
import { plainQuantity } from "../count/countTextRules";

interface CountMaterialDialogProps {
  material: RawMaterial;
  /** Resolves once the lists hold what was found. */
  onCounted: () => Promise<void>;
  onClose: () => void;
}

/** What there really is of a raw material, whatever the recipes have taken. */
export function CountMaterialDialog({ material, onCounted, onClose }: CountMaterialDialogProps) {
  const { user, storeId } = useSession();
  const [typed, setTyped] = useState("");
  const { id: materialId, name, currentStock, unitOfMeasure: unit } = material;
  const found = parseQuantityInput(typed, unit);

  // The order matters: save, wait for the lists, then close. If saving or refreshing rejects,
  // `onClose` isn't reached and the typed text stays.
  const count = useAction(async () => {
    const { inventory } = serviceRegistry;
    await inventory.countRawMaterial({ materialId, storeId, found, countedBy: user.name });
    await onCounted();
    onClose();
  }, "No se pudo guardar el conteo.");

  // Zero can be saved, as a material may have run out; a negative figure or NaN fails `found >=
  // 0`.
  return (
    <FormDialog
      title={`Contar ${name}`}
      icon={ClipboardCheck}
      submitLabel="Guardar conteo"
      canSubmit={found >= 0}
      action={count}
      onClose={onClose}
    >
      <NumberField
        label={`Cuánto hay ahora (${unit})`}
        countedIn={unit}
        hint={`En sistema: ${plainQuantity(currentStock)} ${unit}`}
        autoFocus
        value={typed}
        onChange={(text) => {
          // The message of a failed attempt no longer fits once the figure is edited.
          setTyped(text);
          count.clearError();
        }}
      />
    </FormDialog>
  );
}

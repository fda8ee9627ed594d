import { Trash2 } from "lucide-react";
import { useCallback, useMemo, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ChoiceField } from "#app/widgets/ChoiceField";
import { FieldGrid } from "#app/widgets/Field";
import { FormDialog } from "#app/widgets/FormDialog";
import { SegmentedField } from "#app/widgets/MobileSegmented";
import { TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import { isStocked } from "#catalog/menuItemRules";
import { parseNumberInput } from "#core/db/money/numbers";
import { moneyText } from "#core/db/money/soles";
import type { Product, RawMaterial } from "#core/db/records/product";
import { WastedItemFields } from "./WastedItemFields";
import styles from "./WasteEntryDialog.module.css";
import {
  estimatedLoss,
  newWasteEntry,
  type WasteEntry,
  wastedItem,
  wasteQuantityError,
} from "./wasteEntryRules";
import { wasteReasons } from "./wasteReasonRules";

interface WasteEntryDialogProps {
  products: readonly Product[];
  rawMaterials: readonly RawMaterial[];
  /** Its raw materials can be written off too. */
  isBakery: boolean;
  onRecorded: () => Promise<void>;
  onClose: () => void;
}

export function WasteEntryDialog(props: WasteEntryDialogProps) {
  const { rawMaterials, isBakery, onRecorded, onClose } = props;
  const products = useMemo(() => props.products.filter(isStocked), [props.products]);
  const { user, storeId } = useSession();
  const [entry, setEntry] = useState(newWasteEntry);
  const { itemType, quantity, reason, notes } = entry;
  const item = wastedItem(entry, products, rawMaterials);
  const { available, currentUnit, unitCost } = item;
  const steps = ["kind", "item", "quantity", "reason", "notes"].slice(isBakery ? 0 : 1);
  const numbered = (step: string, title: string) => `${steps.indexOf(step) + 1}. ${title}`;

  const record = useAction(async () => {
    const problem = wasteQuantityError(quantity, item);
    if (problem) throw new Error(problem);
    await serviceRegistry.waste
      .recordWasteAdjustment({
        tenantId: storeId,
        itemType,
        selectedProduct: item.selectedProduct,
        selectedMaterial: item.selectedMaterial,
        selectedItemId: entry.itemId,
        qty: parseNumberInput(quantity),
        currentUnit,
        unitCost,
        reason,
        notes,
        authorizedBy: user.name,
      })
      .catch((cause) => {
        const message = "Ocurrio un error al registrar la merma en la base de datos.";
        throw new Error(message, { cause });
      });
    await onRecorded();
    onClose();
  }, "No se pudo registrar la merma.");

  const { clearError } = record;
  const change = useCallback(
    (changes: Partial<WasteEntry>) => {
      setEntry((current) => ({ ...current, ...changes }));
      clearError();
    },
    [clearError],
  );
  const itemLabel = numbered(
    "item",
    isBakery ? "Selecciona el artículo" : "Selecciona el producto a mermar",
  );
  return (
    <FormDialog
      title="Registrar Merma / Desperdicio"
      icon={Trash2}
      submitLabel={record.isRunning ? "Guardando..." : "Confirmar Registro"}
      canSubmit={available > 0}
      action={record}
      onClose={onClose}
      wide
    >
      <p>Descuenta de stock y registra pérdida económica</p>
      {isBakery && (
        <SegmentedField
          label={numbered("kind", "¿Qué vas a mermar?")}
          options={[
            { value: "PRODUCT", label: "Producto para la Venta" },
            { value: "RAW_MATERIAL", label: "Insumo / Materia Prima" },
          ]}
          value={itemType}
          onChange={(kind) => change({ itemType: kind, itemId: "" })}
        />
      )}
      <WastedItemFields
        products={products}
        rawMaterials={rawMaterials}
        entry={entry}
        item={item}
        itemLabel={itemLabel}
        quantityLabel={numbered("quantity", "Cantidad a desechar")}
        isLocked={record.isRunning}
        onChange={change}
      />
      <ChoiceField
        label={numbered("reason", "Motivo del descarte")}
        options={wasteReasons.map(({ id, label }) => ({ value: id, label }))}
        value={reason}
        onChange={(chosen) => change({ reason: chosen })}
        layout="columns"
      />
      <FieldGrid>
        <TextField
          label={numbered("notes", "Observación / Nota (Opcional)")}
          placeholder="Ej: Empaque abollado, vencimiento cumplido, producto roto en traslado..."
          value={notes}
          onChange={(text) => change({ notes: text })}
        />
        <p className={styles.loss}>
          Pérdida estimada en costo: <strong>{moneyText(estimatedLoss(quantity, item))}</strong>
        </p>
      </FieldGrid>
    </FormDialog>
  );
}

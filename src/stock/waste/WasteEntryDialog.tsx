import { Trash2 } from "lucide-react";
import { useCallback, useMemo, useState } from "react";
import { CameraScanButton } from "#app/scanner/CameraScanButton";
import { scanBeep } from "#app/scanner/scanBeep";
import type { ScanResult } from "#app/scanner/scanRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ChoiceField } from "#app/widgets/ChoiceField";
import { FieldGrid, FieldHeading } from "#app/widgets/Field";
import { FilterChip } from "#app/widgets/FilterChip";
import { FormDialog } from "#app/widgets/FormDialog";
import { SegmentedField } from "#app/widgets/MobileSegmented";
import { LongSelectField } from "#app/widgets/SelectField";
import { NumberField, TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import { buildBarcodeIndex, lookupBarcode } from "#catalog/barcodeIndexRules";
import { useKeyboardWedgeScanner } from "#catalog/useKeyboardWedgeScanner";
import { formatFixed, parseNumberInput } from "#core/db/money/numbers";
import { moneyText } from "#core/db/money/soles";
import type { Product, RawMaterial } from "#core/db/records/product";
import styles from "./WasteEntryDialog.module.css";
import {
  estimatedLoss,
  newWasteEntry,
  type WasteEntry,
  wastedItem,
  wasteQuantityError,
} from "./wasteEntryRules";
import { wasteReasons } from "./wasteReasons";

interface WasteEntryDialogProps {
  products: readonly Product[];
  rawMaterials: readonly RawMaterial[];
  /** Its raw materials can be written off too. */
  isBakery: boolean;
  onRecorded: () => Promise<void>;
  onClose: () => void;
}

const quickQuantities = { PRODUCT: [1, 2, 5, 10], RAW_MATERIAL: [0.5, 1, 2, 5] } as const;

export function WasteEntryDialog(props: WasteEntryDialogProps) {
  const { products, rawMaterials, isBakery, onRecorded, onClose } = props;
  const { user, storeId } = useSession();
  const [entry, setEntry] = useState(newWasteEntry);
  const { itemType, quantity, reason, notes } = entry;
  const item = wastedItem(entry, products, rawMaterials);
  const { available, currentUnit, unitCost } = item;
  const codes = useMemo(() => buildBarcodeIndex(products), [products]);
  const options = useMemo(
    () => (itemType === "PRODUCT" ? products.map(productOption) : rawMaterials.map(materialOption)),
    [itemType, products, rawMaterials],
  );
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

  const [unknownCode, setUnknownCode] = useState("");
  const { clearError } = record;
  const change = useCallback(
    (changes: Partial<WasteEntry>) => {
      setEntry((current) => ({ ...current, ...changes }));
      setUnknownCode("");
      clearError();
    },
    [clearError],
  );
  const chooseItem = useCallback((itemId: string) => change({ itemId }), [change]);

  function takeCode(code: string): ScanResult {
    const found = lookupBarcode(codes, code);
    if (!found) return { ok: false, message: `No hay un producto con el código ${code}` };
    const { product, packaging } = found;
    change({
      itemType: "PRODUCT",
      itemId: product.id,
      ...(packaging && { quantity: String(packaging.unitsPerPackage) }),
    });
    return { ok: true, message: product.name };
  }

  useKeyboardWedgeScanner({
    enabled: !record.isRunning,
    onScan(code) {
      const { ok, message } = takeCode(code);
      scanBeep(ok ? "success" : "error");
      if (!ok) setUnknownCode(message);
    },
  });

  const itemLabel = numbered(
    "item",
    isBakery ? "Selecciona el artículo" : "Selecciona el producto a mermar",
  );
  const stockText = `Disponible: ${available} ${currentUnit}`;
  return (
    <FormDialog
      title="Registrar Merma / Desperdicio"
      icon={Trash2}
      submitLabel={record.isRunning ? "Guardando..." : "Confirmar Registro"}
      canSubmit={available > 0}
      action={record}
      onClose={onClose}
      wide
      ignoresClicksBeside
    >
      <p>Descuenta de stock y registra pérdida económica</p>
      {isBakery && (
        <SegmentedField
          label={numbered("kind", "¿Qué vas a merrmar?")}
          options={[
            { value: "PRODUCT", label: "Producto para la Venta" },
            { value: "RAW_MATERIAL", label: "Insumo / Materia Prima" },
          ]}
          value={itemType}
          onChange={(kind) => change({ itemType: kind, itemId: "" })}
        />
      )}
      <FieldGrid>
        <div className={styles.part}>
          <FieldHeading title={itemLabel}>
            {itemType === "PRODUCT" && (
              <CameraScanButton
                mode="SINGLE"
                label="Escanear"
                title="Escanear el producto de la merma"
                onCode={takeCode}
              />
            )}
          </FieldHeading>
          <LongSelectField
            label={itemLabel}
            isLabelHidden
            placeholder="Elige el artículo o lee su código"
            error={unknownCode || undefined}
            options={options}
            value={entry.itemId}
            onChange={chooseItem}
          />
        </div>
        <div className={styles.part}>
          <NumberField
            label={`${numbered("quantity", "Cantidad a desechar")} (${currentUnit})`}
            placeholder="0.00"
            value={quantity}
            onChange={(text) => change({ quantity: text })}
            {...(entry.itemId && (available > 0 ? { hint: stockText } : { error: stockText }))}
          />
          <div className={styles.quick}>
            {quickQuantities[itemType].map((amount) => (
              <FilterChip
                key={amount}
                label={`+${amount}`}
                isActive={quantity === String(amount)}
                onClick={() => change({ quantity: String(amount) })}
              />
            ))}
          </div>
        </div>
      </FieldGrid>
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
          Pérdida estimada en costo: <strong>{moneyText(estimatedLoss(quantity, unitCost))}</strong>
        </p>
      </FieldGrid>
    </FormDialog>
  );
}

const productOption = ({ id, name, currentStock, costPrice }: Product) => ({
  value: id,
  label: `${name} — Stock: ${currentStock} un. (Costo: ${moneyText(costPrice)})`,
});

const materialOption = ({ id, name, currentStock, costPerUnit, unitOfMeasure }: RawMaterial) => ({
  value: id,
  label: `${name} — Stock: ${formatFixed(currentStock, 2)} ${unitOfMeasure} (Costo: ${moneyText(costPerUnit)}/${unitOfMeasure})`,
});

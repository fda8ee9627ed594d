import { useCallback, useMemo, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { CameraScanButton } from "#app/scanner/CameraScanButton";
import { scanBeep } from "#app/scanner/scanBeep";
import type { ScanResult } from "#app/scanner/scanRules";
import { useKeyboardWedgeScanner } from "#app/scanner/useKeyboardWedgeScanner";
import { FieldGrid, FieldHeading } from "#app/widgets/Field";
import { FilterChip } from "#app/widgets/FilterChip";
import { LongSelectField } from "#app/widgets/SelectField";
import { NumberField } from "#app/widgets/TextField";
import { buildBarcodeIndex, lookupBarcode } from "#catalog/barcodeIndexRules";
import { countedUnit } from "#catalog/catalogScreen/stockTextRules";
import { unitCostText } from "#catalog/unitCostRules";
import { formatFixed } from "#core/db/money/numbers";
import type { Product, RawMaterial } from "#core/db/records/product";
import styles from "./WasteEntryDialog.module.css";
import { type WasteEntry, type wastedItem, withMoreWasted } from "./wasteEntryRules";

interface WastedItemFieldsProps {
  products: readonly Product[];
  rawMaterials: readonly RawMaterial[];
  entry: WasteEntry;
  item: ReturnType<typeof wastedItem>;
  itemLabel: string;
  quantityLabel: string;
  /** While it is stored, the reader chooses nothing else. */
  isLocked: boolean;
  onChange: (changes: Partial<WasteEntry>) => void;
}

const quickQuantities = { PRODUCT: [1, 2, 5, 10], RAW_MATERIAL: [0.5, 1, 2, 5] } as const;

/** What is written off, out of the list or by its code, and how much of it. */
export function WastedItemFields(props: WastedItemFieldsProps) {
  const { products, rawMaterials, entry, item, itemLabel, onChange } = props;
  const { itemType, itemId, quantity } = entry;
  const { available, currentUnit } = item;
  const codes = useMemo(() => buildBarcodeIndex(products), [products]);
  const options = useMemo(
    () => (itemType === "PRODUCT" ? products.map(productOption) : rawMaterials.map(materialOption)),
    [itemType, products, rawMaterials],
  );
  const chooseItem = useCallback((itemId: string) => onChange({ itemId }), [onChange]);
  /** The entry as it was when a code was read in vain: the next change takes the message away. */
  const [unknown, setUnknown] = useState<{ readonly entry: WasteEntry; readonly text: string }>();

  const quantityPart = useRef<HTMLDivElement>(null);

  function takeCode(code: string): ScanResult {
    const found = lookupBarcode(codes, code);
    if (!found) return { ok: false, message: `No hay un producto con el código ${code}` };
    const { product, packaging } = found;
    onChange({
      itemType: "PRODUCT",
      itemId: product.id,
      ...(packaging && { quantity: String(packaging.unitsPerPackage) }),
    });
    return { ok: true, message: product.name };
  }

  useKeyboardWedgeScanner({
    enabled: !props.isLocked,
    onScan(code) {
      const { ok, message } = flushSync(() => takeCode(code));
      scanBeep(ok ? "success" : "error");
      if (!ok) return setUnknown({ entry, text: message });
      const quantityField = quantityPart.current?.querySelector("input"); // it is the next question
      quantityField?.focus();
      quantityField?.select();
    },
  });

  const stockText = `Disponible: ${available} ${currentUnit}`;
  return (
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
          error={unknown?.entry === entry ? unknown.text : undefined}
          options={options}
          value={itemId}
          onChange={chooseItem}
        />
      </div>
      <div ref={quantityPart} className={styles.part}>
        <NumberField
          label={`${props.quantityLabel} (${currentUnit})`}
          placeholder="0.00"
          countedIn={item.countedIn}
          value={quantity}
          onChange={(text) => onChange({ quantity: text })}
          {...(itemId && (available > 0 ? { hint: stockText } : { error: stockText }))}
        />
        <div className={styles.quick}>
          {quickQuantities[itemType].map((amount) => (
            <FilterChip
              key={amount}
              label={`+${amount}`}
              onClick={() =>
                onChange({ quantity: withMoreWasted(quantity, amount, item.countedIn) })
              }
            />
          ))}
        </div>
      </div>
    </FieldGrid>
  );
}

const productOption = ({ id, name, barcode, currentStock, costPrice, unit }: Product) => ({
  value: id,
  searched: `${name} ${barcode ?? ""}`,
  label: `${name} — Stock: ${currentStock} ${countedUnit(unit, "un.")} (Costo: ${unitCostText(costPrice)})`,
});

const materialOption = ({ id, name, currentStock, costPerUnit, unitOfMeasure }: RawMaterial) => ({
  value: id,
  searched: name,
  label: `${name} — Stock: ${formatFixed(currentStock, 2)} ${unitOfMeasure} (Costo: ${unitCostText(costPerUnit)}/${unitOfMeasure})`,
});

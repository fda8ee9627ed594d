import { useEffect, useEffectEvent, useId, useState } from "react";
import { SubmitButton } from "#app/widgets/ActionButton";
import { SegmentedField } from "#app/widgets/MobileSegmented";
import { Notice } from "#app/widgets/Notice";
import { PhoneListGroup, PhoneListRow } from "#app/widgets/PhoneList";
import { PhoneSearchField } from "#app/widgets/PhoneSearchField";
import type { Product, RawMaterial } from "#core/db/records/product";
import { unitOf } from "../entryUnitRules";
import { EntryUnitFields, phoneTexts } from "../lineForm/EntryUnitFields";
import { formatLineQuantity } from "../receivedQuantityLabel";
import type { Reception } from "../useReception";
import { ReceptionSheet } from "./ReceptionSheet";
import styles from "./ReceptionSheet.module.css";
import { ReceptionTextField } from "./ReceptionTextField";

interface ReceptionLineSheetProps {
  reception: Reception;
  onClose: () => void;
}

const lineSheetResultLimit = 6;

/** One more line of the invoice, typed on the phone. */
export function ReceptionLineSheet({ reception, onClose }: ReceptionLineSheetProps) {
  const { activeMode, currentItems, lineErrors, errorMessage } = reception;
  const isProduct = activeMode === "PRODUCT";
  const selected = isProduct ? reception.selectedProduct : reception.selectedMaterial;
  const formId = useId();
  const [linesBefore] = useState(currentItems.length);
  const isAdded = currentItems.length > linesBefore;
  const close = useEffectEvent(onClose);
  useEffect(() => {
    if (isAdded) close();
  }, [isAdded]);
  const unit = unitLabel(reception);

  return (
    <ReceptionSheet
      isOpen
      onClose={() => {
        reception.startLine({}); // half a line that nobody sees would join the next one
        onClose();
      }}
      title={isProduct ? "Agregar producto" : "Agregar insumo"}
      footer={<SubmitButton form={formId} label="Agregar a la factura" disabled={!selected} />}
    >
      <form id={formId} noValidate className={styles.form} onSubmit={reception.handleAddLine}>
        {errorMessage && <Notice variant="danger">{errorMessage}</Notice>}
        {isProduct ? (
          <ProductChoice reception={reception} />
        ) : (
          <MaterialChoice {...{ reception }} />
        )}
        {selected && <strong>Elegido: {selected.name}</strong>}
        {isProduct && reception.selectedProduct && (
          <EntryUnitFields
            reception={reception}
            product={reception.selectedProduct}
            texts={phoneTexts}
          />
        )}
        {!isProduct && <EntryModeField reception={reception} />}
        <ReceptionTextField
          label={`Cantidad (${unit})`}
          inputMode="decimal"
          placeholder="10"
          value={reception.lineQuantity}
          onChange={reception.setLineQuantity}
          error={lineErrors.lineQuantity}
        />
        <ReceptionTextField
          label={`Costo por ${unit} (S/)`}
          inputMode="decimal"
          enterKeyHint="done"
          placeholder="3.90"
          value={reception.lineCost}
          onChange={reception.setLineCost}
          error={lineErrors.lineCost}
        />
      </form>
    </ReceptionSheet>
  );
}

function unitLabel(reception: Reception): string {
  const { activeMode, entryUnit, productEntryUnit, entryMode, packageInfo } = reception;
  if (activeMode === "PRODUCT") return entryUnit.packaging ? entryUnit.label : productEntryUnit;
  return entryMode === "UNIDADES" ? packageInfo.packageUnit : packageInfo.baseUnit || "KG";
}

const ProductChoice = ({ reception }: { reception: Reception }) => (
  <ItemChoice
    label="Buscar producto o código"
    search={reception.searchProduct}
    onSearch={reception.setSearchProduct}
    items={reception.filteredProducts}
    unitOf={unitOf}
    onPick={(product) => reception.changeLineProduct(product)}
  />
);

const MaterialChoice = ({ reception }: { reception: Reception }) => (
  <ItemChoice
    label="Buscar insumo"
    search={reception.searchMaterial}
    onSearch={reception.setSearchMaterial}
    items={reception.filteredMaterials}
    unitOf={({ unitOfMeasure }) => unitOfMeasure}
    onPick={reception.changeLineMaterial}
  />
);

interface ItemChoiceProps<Item> {
  label: string;
  search: string;
  onSearch: (search: string) => void;
  items: readonly Item[];
  unitOf: (item: Item) => string;
  onPick: (item: Item) => void;
}

const ItemChoice = <Item extends Product | RawMaterial>(props: ItemChoiceProps<Item>) => (
  <>
    <PhoneSearchField label={props.label} value={props.search} onChange={props.onSearch} />
    <PhoneListGroup label="Resultados">
      {props.items.slice(0, lineSheetResultLimit).map((item) => (
        <PhoneListRow
          key={item.id}
          title={item.name}
          subtitle={`Stock ${formatLineQuantity(item.currentStock)} ${props.unitOf(item)}`}
          onPress={() => props.onPick(item)}
        />
      ))}
    </PhoneListGroup>
  </>
);

function EntryModeField({ reception }: { reception: Reception }) {
  const { isPackaged, packageSize, packageUnit, baseUnit } = reception.packageInfo;
  return (
    isPackaged &&
    packageSize > 1 && (
      <SegmentedField
        label="Ingresar por"
        options={[
          { value: "UNIDADES", label: `Por ${packageUnit}` },
          { value: "KILOS", label: `Por ${baseUnit || "KG"}` },
        ]}
        value={reception.entryMode}
        onChange={reception.handleSwitchMode}
      />
    )
  );
}

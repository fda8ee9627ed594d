/*
 * Shows a sheet that adds one line to the invoice, for a product or a raw material depending on
 * activeMode. An item is searched and picked first; then the search gives way to the fields for
 * unit, quantity and cost, and "Cambiar" goes back by starting the line anew. The line lives in
 * reception, which also handles the submit. The sheet learns that a line was added by seeing
 * another currentItems than the one it opened with, and closes itself.
 */
import { useEffect, useEffectEvent, useId, useState } from "react";
import { ActionButton, SubmitButton } from "#app/widgets/ActionButton";
import { SegmentedField } from "#app/widgets/MobileSegmented";
import { Notice } from "#app/widgets/Notice";
import { PhoneListGroup, PhoneListRow } from "#app/widgets/PhoneList";
import { PhoneSearchField } from "#app/widgets/PhoneSearchField";
import { shortList } from "#app/widgets/shortList";
import { NumberField } from "#app/widgets/TextField";
import { useUnsavedDialog } from "#app/widgets/useUnsavedDialog";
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

/**
 * How many results ItemChoice asks of shortList. The text about the others stands below them.
 */
const lineSheetResultLimit = 6;

/** One more line of the invoice, typed on the phone. */
export function ReceptionLineSheet({ reception, onClose }: ReceptionLineSheetProps) {
  const { activeMode, currentItems, lineErrors, errorMessage } = reception;
  const isProduct = activeMode === "PRODUCT";
  // Only the selection of the active mode counts. One left over from the other mode doesn't bring
  // up the fields.
  const selected = isProduct ? reception.selectedProduct : reception.selectedMaterial;
  // Ties the submit button to the form. The button stands in the footer, outside the form element,
  // and would submit nothing without this id.
  const formId = useId();
  // The lines as they were on the first render. No setter is taken, so this stays the same for as
  // long as the sheet is mounted.
  const [linesBefore] = useState(currentItems);
  // The arrays are compared by identity, because the count stays the same when a quantity joins an
  // existing line. So currentItems must remain the same array while no line changes, or the sheet
  // would close too early.
  const isAdded = currentItems !== linesBefore; // more of what was there joins its line
  // Gives the effect the latest onClose without making it a dependency, so a new function on each
  // render doesn't run the effect again.
  const close = useEffectEvent(onClose);
  // Closing waits for the effect, since calling the parent during render isn't allowed. It goes to
  // onClose directly and not through the guard, so a line that was added raises no question.
  useEffect(() => {
    if (isAdded) close();
  }, [isAdded]);
  const unit = unitLabel(reception);
  // The callback is for leaving with the line given up. The guard stands in for onClose on the
  // sheet, and question is rendered along with the form.
  const { guard, question } = useUnsavedDialog(reception.isLineBegun, () => {
    reception.startLine(); // half a line that nobody sees would join the next one
    onClose();
  });

  return (
    <ReceptionSheet
      isOpen
      onClose={guard.onLeave}
      title={isProduct ? "Agregar producto" : "Agregar insumo"}
      footer={<SubmitButton form={formId} label="Agregar a la factura" disabled={!selected} />}
    >
      <form id={formId} noValidate className={styles.form} onSubmit={reception.handleAddLine}>
        {errorMessage && <Notice variant="danger">{errorMessage}</Notice>}
        {!selected &&
          (isProduct ? (
            <ProductChoice reception={reception} />
          ) : (
            <MaterialChoice reception={reception} />
          ))}
        {selected && (
          <>
            <div className={styles.chosen}>
              <strong>Elegido: {selected.name}</strong>
              <ActionButton
                label="Cambiar"
                variant="secondary"
                size="sm"
                onClick={() => reception.startLine()}
              />
            </div>
            {isProduct && reception.selectedProduct && (
              <EntryUnitFields
                reception={reception}
                product={reception.selectedProduct}
                texts={phoneTexts}
              />
            )}
            {!isProduct && <EntryModeField reception={reception} />}
            <NumberField
              label={`Cantidad (${unit})`}
              enterKeyHint="next"
              placeholder="10"
              countedIn={reception.lineUnit}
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
          </>
        )}
      </form>
      {question}
    </ReceptionSheet>
  );
}

/**
 * Names the unit in the labels of both quantity and cost. A product takes the label of its
 * packaging or else its entry unit. A raw material takes the package when entered by packages and
 * its base unit otherwise, with "KG" if that is empty.
 */
function unitLabel(reception: Reception): string {
  const { activeMode, entryUnit, productEntryUnit, entryMode, packageInfo } = reception;
  if (activeMode === "PRODUCT") return entryUnit.packaging ? entryUnit.label : productEntryUnit;
  return entryMode === "UNIDADES" ? packageInfo.packageUnit : packageInfo.baseUnit || "KG";
}

/**
 * A pick goes straight to reception, without the choice object that ProductLineForm takes. The
 * notice is worked out from the text as typed, without trimming it.
 */
const ProductChoice = ({ reception }: { reception: Reception }) => (
  <ItemChoice
    label="Buscar producto o código"
    search={reception.searchProduct}
    onSearch={reception.setSearchProduct}
    items={reception.filteredProducts}
    unitOf={unitOf}
    onPick={(product) => reception.changeLineProduct(product)}
    notice={reception.comboTextOf(reception.searchProduct)}
  />
);

/**
 * No notice is passed, as the text about combos concerns products only.
 */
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

/**
 * What differs between products and raw materials comes in through these props, such as unitOf,
 * since the two keep their unit in different places.
 */
interface ItemChoiceProps<Item> {
  label: string;
  search: string;
  onSearch: (search: string) => void;
  items: readonly Item[];
  unitOf: (item: Item) => string;
  onPick: (item: Item) => void;
  /** Why nothing is found. */
  notice?: string | undefined;
}

/**
 * Holds no state: the text and the items already filtered by it come from reception. The results
 * don't depend on there being text, so an empty search shows the first of whatever items holds.
 */
const ItemChoice = <Item extends Product | RawMaterial>(props: ItemChoiceProps<Item>) => {
  const { listed, moreText } = shortList(props.items, lineSheetResultLimit);
  return (
    <>
      <PhoneSearchField label={props.label} value={props.search} onChange={props.onSearch} />
      {props.notice && <Notice variant="warning">{props.notice}</Notice>}
      <PhoneListGroup label="Resultados">
        {listed.map((item) => (
          <PhoneListRow
            key={item.id}
            title={item.name}
            subtitle={`Stock ${formatLineQuantity(item.currentStock)} ${props.unitOf(item)}`}
            onPress={() => props.onPick(item)}
          />
        ))}
      </PhoneListGroup>
      {moreText && <p>{moreText}</p>}
    </>
  );
};

/**
 * Offers the switch only for a package of more than one unit, such as a sack of 50. Otherwise the
 * result is false, for which React renders nothing, and entryMode stays as it is.
 */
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

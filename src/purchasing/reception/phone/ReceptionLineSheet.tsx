import { useEffect, useEffectEvent, useId, useRef, useState } from "react";
import { CameraScanButton } from "#app/scanner/CameraScanButton";
import { SubmitButton } from "#app/widgets/ActionButton";
import { SegmentedField } from "#app/widgets/MobileSegmented";
import { Notice } from "#app/widgets/Notice";
import { PhoneListGroup, PhoneListRow } from "#app/widgets/PhoneList";
import { PhoneSearchField } from "#app/widgets/PhoneSearchField";
import { ProductFormModal } from "#catalog/productForm/ProductFormModal";
import { RawMaterialFormModal } from "#catalog/rawMaterialForm/RawMaterialFormModal";
import type { Product } from "#core/db/records/product";
import { unitOf } from "../entryUnitRules";
import { looksLikeCode } from "../lineEntryRules";
import { EntryUnitFields } from "../lineForm/EntryUnitFields";
import { NothingFound } from "../lineForm/NothingFound";
import { formatLineQuantity } from "../receivedQuantityLabel";
import { useItemChoice } from "../useItemChoice";
import type { Reception } from "../useReception";
import styles from "./ReceptionPhone.module.css";
import { ReceptionSheet } from "./ReceptionSheet";
import { ReceptionTextField } from "./ReceptionTextField";

interface ReceptionLineSheetProps {
  reception: Reception;
  products: readonly Product[];
  onRefresh: () => Promise<void>;
  isOpen: boolean;
  onClose: () => void;
}

/** One thing that came: found, counted, and on the invoice. */
export function ReceptionLineSheet(props: ReceptionLineSheetProps) {
  const { reception, isOpen, onClose } = props;
  const { currentItems, activeMode, selectedProduct, selectedMaterial } = reception;
  const isProduct = activeMode === "PRODUCT";
  const formId = useId();

  // A line that joined one of the list leaves the sheet open: the quantity is empty again, and nothing else says so.
  const lineCount = useRef(currentItems.length);
  const closeWithNewLine = useEffectEvent((count: number) => {
    if (isOpen && count > lineCount.current) onClose();
    lineCount.current = count;
  });
  useEffect(() => closeWithNewLine(currentItems.length), [currentItems.length]);

  return (
    <ReceptionSheet
      isOpen={isOpen}
      onClose={onClose}
      title={isProduct ? "Agregar producto" : "Agregar insumo"}
      footer={
        <SubmitButton
          form={formId}
          label="Agregar a la factura"
          size="lg"
          disabled={!(isProduct ? selectedProduct : selectedMaterial)}
        />
      }
    >
      <form
        id={formId}
        noValidate
        className={styles.form}
        onSubmit={(event) => reception.handleAddLine(event)}
      >
        {reception.errorMessage && <Notice variant="danger">{reception.errorMessage}</Notice>}
        {isProduct ? <ProductFields {...props} /> : <MaterialFields {...props} />}
      </form>
    </ReceptionSheet>
  );
}

const mostResults = 6;

function ProductFields({ reception, products, onRefresh }: ReceptionLineSheetProps) {
  const { searchProduct, setSearchProduct, filteredProducts, selectedProduct } = reception;
  const { entryUnit, productEntryUnit } = reception;
  const fields = useRef<HTMLDivElement>(null);
  const choice = useItemChoice(reception, products, fields);
  const [searched, setSearched] = useState<string | null>(null);
  return (
    <div ref={fields} className={styles.form}>
      <div className={styles.search}>
        <PhoneSearchField
          label="Buscar producto o código"
          value={searchProduct}
          onChange={setSearchProduct}
        />
        <CameraScanButton
          mode="SINGLE"
          title="Escanear el producto de la factura"
          onCode={choice.scan}
        />
      </div>
      {filteredProducts.length > 0 ? (
        <PhoneListGroup label="Resultados">
          {filteredProducts.slice(0, mostResults).map((product) => (
            <PhoneListRow
              key={product.id}
              title={product.name}
              subtitle={`Stock ${formatLineQuantity(product.currentStock)} ${unitOf(product)}`}
              onPress={() => choice.chooseProduct(product)}
            />
          ))}
        </PhoneListGroup>
      ) : (
        <NothingFound
          message="No se encontro ningun producto con ese criterio."
          onCreate={() => setSearched(searchProduct.trim())}
        />
      )}
      {selectedProduct && (
        <>
          <p>Elegido: {selectedProduct.name}</p>
          <EntryUnitFields reception={reception} product={selectedProduct} label="Presentación" />
          <AmountFields
            reception={reception}
            unit={entryUnit.packaging ? entryUnit.label : productEntryUnit}
          />
        </>
      )}
      {searched !== null && (
        <ProductFormModal
          isOpen
          isReceived
          products={products}
          productToEdit={null}
          initialDraft={looksLikeCode(searched) ? { barcode: searched } : { name: searched }}
          onClose={() => setSearched(null)}
          onSaved={onRefresh}
          onCreated={(product) => choice.chooseProduct(product)}
        />
      )}
    </div>
  );
}

function MaterialFields({ reception, onRefresh }: ReceptionLineSheetProps) {
  const { searchMaterial, setSearchMaterial, filteredMaterials, selectedMaterial } = reception;
  const { packageInfo, entryMode } = reception;
  const [isCreating, setIsCreating] = useState(false);
  const unit = selectedMaterial?.unitOfMeasure || "KG";
  return (
    <>
      <PhoneSearchField label="Buscar insumo" value={searchMaterial} onChange={setSearchMaterial} />
      {filteredMaterials.length > 0 ? (
        <PhoneListGroup label="Resultados">
          {filteredMaterials.slice(0, mostResults).map((material) => (
            <PhoneListRow
              key={material.id}
              title={material.name}
              subtitle={`Stock ${formatLineQuantity(material.currentStock)} ${material.unitOfMeasure}`}
              onPress={() => reception.handleSelectMaterial(material)}
            />
          ))}
        </PhoneListGroup>
      ) : (
        <NothingFound
          message="No se encontro ningun insumo con ese nombre."
          onCreate={() => setIsCreating(true)}
        />
      )}
      {selectedMaterial && (
        <>
          <p>Elegido: {selectedMaterial.name}</p>
          {packageInfo.isPackaged && packageInfo.packageSize > 1 && (
            <SegmentedField
              label="Ingresar por"
              options={[
                { value: "UNIDADES", label: `Por ${packageInfo.packageUnit}` },
                { value: "KILOS", label: `Por ${unit}` },
              ]}
              value={entryMode}
              onChange={reception.handleSwitchMode}
            />
          )}
          <AmountFields
            reception={reception}
            unit={entryMode === "UNIDADES" ? packageInfo.packageUnit : unit}
          />
        </>
      )}
      {isCreating && (
        <RawMaterialFormModal
          materialToEdit={null}
          onClose={() => setIsCreating(false)}
          onSaved={onRefresh}
          onCreated={reception.handleSelectMaterial}
        />
      )}
    </>
  );
}

const AmountFields = ({ reception, unit }: { reception: Reception; unit: string }) => (
  <div className={styles.amounts}>
    <ReceptionTextField
      name="quantity"
      label={`Cantidad (${unit})`}
      inputMode="decimal"
      placeholder="10"
      value={reception.lineQuantity}
      onChange={reception.setLineQuantity}
      error={reception.lineErrors.lineQuantity}
    />
    <ReceptionTextField
      label={`Costo por ${unit} (S/)`}
      inputMode="decimal"
      enterKeyHint="done"
      placeholder="3.90"
      value={reception.lineCost}
      onChange={reception.setLineCost}
      error={reception.lineErrors.lineCost}
    />
  </div>
);

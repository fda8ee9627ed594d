/*
 * Builds the form for one raw material line of a reception, entered by the package or by the
 * material's own unit. The search text, the entry mode and the typed values live in reception,
 * while the list, the Enter key and the select all choose through chooseMaterial. Without raw
 * materials there is only a button to register one, and until one is selected only the search and
 * the select are shown. From then on the entry mode decides the labels, the placeholder and
 * whether the facts explain the package.
 */
import { ActionButton } from "#app/widgets/ActionButton";
import { SegmentedField } from "#app/widgets/MobileSegmented";
import { SearchInput } from "#app/widgets/SearchInput";
import { MoneyField, NumberField } from "#app/widgets/TextField";
import { unitCostText } from "#catalog/unitCostRules";
import { formatFixed, multiplyRounded } from "#core/db/money/numbers";
import type { RawMaterial } from "#core/db/records/product";
import { DropDown, PickList } from "../DropDown";
import { searchMaterials } from "../lineEntryRules";
import { packageUnitPlural } from "../rawMaterialPackageRules";
import type { ItemChoice } from "../useItemChoice";
import type { Reception } from "../useReception";
import { ItemSelect } from "./ItemSelect";
import { LineForm } from "./LineForm";
import styles from "./LineForm.module.css";
import { NothingFound } from "./NothingFound";

interface RawMaterialLineFormProps {
  reception: Reception;
  choice: ItemChoice;
  rawMaterials: readonly RawMaterial[];
  /**
   * Gets nothing of what was looked for, unlike onNewProduct of the product form.
   */
  onNewMaterial: () => void;
}

/** The next raw material of the document, by the sack or by its own unit. */
export function RawMaterialLineForm(props: RawMaterialLineFormProps) {
  const { reception, rawMaterials, onNewMaterial } = props;
  const { chooseMaterial } = props.choice;
  const { selectedMaterial, entryMode, packageInfo, lineErrors } = reception;
  const { searchMaterial, setSearchMaterial, filteredMaterials } = reception;

  if (rawMaterials.length === 0) {
    return (
      <div className={styles.empty}>
        <p>
          <strong>No hay materias primas registradas en este negocio.</strong>
        </p>
        <ActionButton label="Registrar Primer Insumo" onClick={onNewMaterial} />
      </div>
    );
  }
  // Used with and without a selected material, so that another can be looked for at any time. The
  // list is there only while the field holds text.
  const search = (
    <DropDown
      list={
        searchMaterial !== "" &&
        (filteredMaterials.length > 0 ? (
          <PickList
            label="Insumos encontrados"
            items={filteredMaterials}
            listKey={searchMaterial}
            keyOf={({ id }) => id}
            title={({ name }) => name}
            detail={(material) =>
              `(${material.category}) ${unitCostText(material.costPerUnit)}/${material.unitOfMeasure}`
            }
            onPick={chooseMaterial}
          />
        ) : (
          <NothingFound
            message="No se encontro ningun insumo con ese nombre."
            onCreate={() => {
              // Emptying the text takes this message away before the creation of a material
              // begins.
              setSearchMaterial("");
              onNewMaterial();
            }}
          />
        ))
      }
    >
      <SearchInput
        value={searchMaterial}
        onChange={setSearchMaterial}
        placeholder="Buscar insumo por nombre (ej: Harina, Huevos, Levadura)..."
        onKeyDown={(event) => {
          if (event.key !== "Enter") return;
          event.preventDefault(); // the line isn't complete yet
          // Searches all the raw materials with the text as it is now. The list on the screen may
          // still belong to an earlier text, and Enter would then choose the wrong material.
          const [only, ...others] = searchMaterials(rawMaterials, searchMaterial);
          // Blank text is refused here, since a store with a single material could otherwise have
          // it chosen by an Enter in an empty field. With two or more hits others isn't empty, and
          // the choice is left to the user.
          if (searchMaterial.trim() && only && others.length === 0) chooseMaterial(only);
        }}
      />
    </DropDown>
  );
  const select = (
    <ItemSelect
      label="Insumo seleccionado"
      items={rawMaterials}
      selected={selectedMaterial}
      onSelect={chooseMaterial}
    />
  );
  // Below this line a material is certain, which its unit, stock and cost need. Without facts
  // LineForm shows no submit button.
  if (!selectedMaterial) return <LineForm reception={reception} search={search} fields={select} />;

  const { packageUnit, packageSize } = packageInfo;
  const unit = selectedMaterial.unitOfMeasure;
  // UNIDADES means that quantity and cost are those of packages. KILOS means the material's own
  // unit, whatever it is, which is why that option is labelled with unit and not with kilos.
  const isByPackage = entryMode === "UNIDADES";
  // The plural is for the switch and the quantity. The label of the cost takes packageUnit itself,
  // since the price is that of one package.
  const packages = packageUnitPlural(packageUnit);
  // The facts get a third entry only when entering by the package and with a size above 1: a
  // package of one unit has nothing to convert.
  return (
    <LineForm
      reception={reception}
      search={search}
      fields={
        <>
          {select}
          {packageInfo.isPackaged && ( // else three bags of yeast would be three kilos
            <SegmentedField
              label={`Ingresando por ${isByPackage ? packages : unit}`}
              options={[
                { value: "UNIDADES", label: `Por ${packages}` },
                { value: "KILOS", label: `Por ${unit}` },
              ]}
              value={entryMode}
              onChange={reception.handleSwitchMode}
            />
          )}
          <NumberField
            name="quantity"
            label={`Cantidad (${isByPackage ? packages : unit})`}
            placeholder={isByPackage ? "Ej.: 2" : "Ej.: 50.00"}
            countedIn={reception.lineUnit}
            value={reception.lineQuantity}
            onChange={reception.setLineQuantity}
            error={lineErrors.lineQuantity}
          />
          <MoneyField
            label={`Costo por ${isByPackage ? packageUnit : unit} (S/)`}
            placeholder="0.00"
            value={reception.lineCost}
            onChange={reception.setLineCost}
            error={lineErrors.lineCost}
          />
        </>
      }
      facts={[
        `Stock actual: ${formatFixed(selectedMaterial.currentStock, 2)} ${unit}`,
        `Costo: ${unitCostText(selectedMaterial.costPerUnit)}`,
        ...(isByPackage && packageSize > 1
          ? [packageHint(packageUnit, packageSize, unit, reception.countedQuantity)]
          : []),
      ]}
    />
  );
}

/** "1 Saco = 50 KG. Total: 100.00 KG." */
function packageHint(packageUnit: string, size: number, unit: string, quantity: number): string {
  const one = `1 ${packageUnit} = ${size} ${unit}.`;
  // Without a quantity above 0 only the content of one package is told. With 2 packages of 50 the
  // product is 100, rounded to 2 decimals and written as 100.00.
  return quantity > 0
    ? `${one} Total: ${formatFixed(multiplyRounded(quantity, size, 2), 2)} ${unit}.`
    : one;
}

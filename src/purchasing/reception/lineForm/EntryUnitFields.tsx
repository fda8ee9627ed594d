import { SelectField } from "#app/widgets/SelectField";
import { NumberField } from "#app/widgets/TextField";
import { packagingLabel } from "#catalog/packagingRules";
import type { Product } from "#core/db/records/product";
import { packagingEntryUnit, unitOf } from "../entryUnitRules";
import type { Reception } from "../useReception";

const plainUnits = [
  { value: "UND", label: "Unidad (UND)" },
  { value: "KG", label: "Kilogramo (KG)" },
  { value: "PQTE", label: "Paquete (PQTE)" },
  { value: "BOX", label: "Caja / Carton (BOX)" },
  { value: "BOLSA", label: "Bolsa (BOLSA)" },
  { value: "LT", label: "Litro (LT)" },
  { value: "MTR", label: "Metro (MTR)" },
];

interface EntryUnitFieldsProps {
  reception: Reception;
  product: Product;
  label?: string;
}

/** In what the product came: by the box that the shop knows, in a pack of any size, or loose. */
export function EntryUnitFields(props: EntryUnitFieldsProps) {
  const { reception, product, label = "Presentación / unidad" } = props;
  const { productEntryUnit, entryUnit, unitsPerPack, lineErrors } = reception;
  const own = unitOf(product);
  const isListed = plainUnits.some(({ value }) => value === own);
  return (
    <>
      <SelectField
        label={label}
        group={{
          label: "Empaques del producto",
          options: (product.packagings ?? []).map((packaging) => ({
            value: packagingEntryUnit(packaging),
            label: packagingLabel(packaging),
          })),
        }}
        options={isListed ? plainUnits : [{ value: own, label: own }, ...plainUnits]}
        value={productEntryUnit}
        onChange={reception.setProductEntryUnit}
      />
      {entryUnit.isFreePack && (
        <NumberField
          label={`Unidades por ${productEntryUnit}`}
          placeholder="Ej.: 12"
          inputMode="numeric"
          value={unitsPerPack}
          onChange={reception.setUnitsPerPack}
          error={lineErrors.unitsPerPack}
        />
      )}
    </>
  );
}

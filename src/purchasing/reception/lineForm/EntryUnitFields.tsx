import { SelectField } from "#app/widgets/SelectField";
import { NumberField } from "#app/widgets/TextField";
import { packagingLabel } from "#catalog/packagingRules";
import type { Product } from "#core/db/records/product";
import { canComeIn, packagingEntryUnit, unitOf } from "../entryUnitRules";
import type { Reception } from "../useReception";

/** What the fields are called at a desk and on a phone. */
const deskTexts = { unit: "Presentación / unidad", box: "Caja / Carton (BOX)", example: "Ej.: 12" };
export const phoneTexts = { unit: "Presentación", box: "Caja / Cartón (BOX)", example: "12" };

const plainUnits = ({ box }: typeof deskTexts) => [
  { value: "UND", label: "Unidad (UND)" },
  { value: "KG", label: "Kilogramo (KG)" },
  { value: "PQTE", label: "Paquete (PQTE)" },
  { value: "BOX", label: box },
  { value: "BOLSA", label: "Bolsa (BOLSA)" },
  { value: "LT", label: "Litro (LT)" },
  { value: "MTR", label: "Metro (MTR)" },
];

interface EntryUnitFieldsProps {
  reception: Reception;
  product: Product;
  texts?: typeof deskTexts;
}

/** In what the product came: by the box that the shop knows, in a pack of any size, or loose. */
export function EntryUnitFields(props: EntryUnitFieldsProps) {
  const { reception, product, texts = deskTexts } = props;
  const { productEntryUnit, entryUnit, unitsPerPack, lineErrors } = reception;
  const own = unitOf(product);
  const units = plainUnits(texts).filter(({ value }) => canComeIn(value, own));
  const isListed = units.some(({ value }) => value === own);
  return (
    <>
      <SelectField
        label={texts.unit}
        group={{
          label: "Empaques del producto",
          options: (product.packagings ?? []).map((packaging) => ({
            value: packagingEntryUnit(packaging),
            label: packagingLabel(packaging),
          })),
        }}
        options={isListed ? units : [{ value: own, label: own }, ...units]}
        value={productEntryUnit}
        onChange={reception.setProductEntryUnit}
      />
      {entryUnit.isFreePack && (
        <NumberField
          label={`Unidades por ${productEntryUnit}`}
          placeholder={texts.example}
          inputMode="numeric"
          value={unitsPerPack}
          onChange={reception.setUnitsPerPack}
          error={lineErrors.unitsPerPack}
        />
      )}
    </>
  );
}

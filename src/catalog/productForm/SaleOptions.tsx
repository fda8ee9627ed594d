/*
 * Puts the list of packages or sizes above the choice of sale mode and explains what the chosen
 * mode means. Both write to the same form: the mode decides whether the list is drawn and with
 * which texts, and the unit decides which notice QUANTITY gets.
 */
import { Notice } from "#app/widgets/Notice";
import { parseNumberOrZero } from "#core/db/money/numbers";
import { isDish } from "../menuItemRules";
import type { PackagingError } from "../packagingRules";
import { isMeasureUnit, unitWord } from "../saleModeRules";
import type { FieldsProps } from "./fieldsProps";
import { PackagingEditor } from "./PackagingEditor";
import { isSoldInParts } from "./productFormRules";
import { SaleModeSection } from "./SaleModeSection";

interface SaleOptionsProps extends FieldsProps {
  packagingErrors: readonly PackagingError[];
}

/** In what packages or sizes the product is sold, and what a touch on it does. */
export function SaleOptions(props: SaleOptionsProps) {
  const { form, subject, errors, onChange, packagingErrors } = props;
  const { saleMode, unit } = form;
  const isSizes = saleMode === "SIZES";
  // A stored dish gets no list of packages in DIRECT mode, only sizes once SIZES is chosen. A new
  // product has no record yet and so doesn't count as a dish here.
  const isEditedDish = subject.product !== null && isDish(subject.product);
  // The editor's change is applied to the packagings of the form as it is by then, so two quick
  // additions both stay. Switching the mode only hides the list: its rows remain in the form and
  // are there again on switching back.
  return (
    <>
      {(isSizes || (saleMode === "DIRECT" && !isEditedDish)) && (
        <PackagingEditor
          drafts={form.packagings}
          onChange={(change) => onChange(({ packagings }) => ({ packagings: change(packagings) }))}
          errors={packagingErrors}
          cost={parseNumberOrZero(form.cost)}
          isFractional={isSoldInParts(form)}
          isSizes={isSizes}
        />
      )}
      <SaleModeSection value={saleMode} onChange={(mode) => onChange({ saleMode: mode })}>
        {saleMode === "QUANTITY" &&
          (isMeasureUnit(unit) ? (
            <Notice>
              El precio de venta es por {unitWord(unit)}. Al tocarlo se escribe cuántos y se cobra
              el total.
            </Notice>
          ) : (
            <Notice variant="danger">
              Elige la unidad del producto: kilo, litro, metro o gramo.
            </Notice>
          ))}
        {isSizes && (
          <Notice>
            El precio de venta se oculta: cada tamaño lleva el suyo y nunca sale "Unidad".
          </Notice>
        )}
        {errors.saleMode && isSizes && <Notice variant="danger">{errors.saleMode}</Notice>}
      </SaleModeSection>
    </>
  );
}

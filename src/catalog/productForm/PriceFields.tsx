/*
 * Draws the column of the product form with the category, the prices, the stock and the codes.
 * Values are read from `form` and edits go back as partial changes through `onChange`, so nothing
 * typed is kept here. Which fields appear depends on the form, the subject and the store: the
 * price in soles needs a product with its own price, the one in dollars a store with dual
 * currency, and the stock can be typed only where an opening stock is taken.
 */
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { classNames } from "#app/widgets/classNames";
import { FieldHeading } from "#app/widgets/Field";
import { FilterChip } from "#app/widgets/FilterChip";
import { Notice } from "#app/widgets/Notice";
import { MoneyField, NumberField, TextField } from "#app/widgets/TextField";
import { exchangeRateOf } from "#core/db/money/exchangeRate";
import { CategoryProposal } from "../categories/CategoryProposal";
import type { CategoryUsage } from "../categories/categoryUsageRules";
import { CodeField } from "./CodeField";
import { type FieldsProps, textField } from "./fieldsProps";
import styles from "./ProductFormModal.module.css";
import {
  dollarsInSoles,
  hasOwnPrice,
  isBelowCost,
  isSoldInParts,
  takesOpeningStock,
  typedSunatCode,
} from "./productFormRules";
import { stockLabel, unitTexts } from "./unitTextRules";

interface PriceFieldsProps extends FieldsProps {
  categories: readonly CategoryUsage[];
  /**
   * Only asks for the category manager; the dialog belongs to the caller.
   */
  onManageCategories: () => void;
}

/** How the product is found, what it costs and what there is of it. */
export function PriceFields(props: PriceFieldsProps) {
  const { form, errors, onChange } = props;
  // Without a store there is no dollar field, as the optional chaining below gives undefined.
  const { store } = useSession();
  const texts = unitTexts(form.unit);
  // The notice about the cost follows each keystroke and stands apart from `errors`, which the
  // form leaves empty until the first try to save. The SUNAT code goes through `typedSunatCode`
  // before it reaches the form, so the form holds that result and not the raw text.
  return (
    <div className={styles.column}>
      <CategoryField {...props} />
      {store?.enableDualCurrency && <DollarPrice {...props} />}
      <div className={classNames(styles.pair, styles.prices)}>
        {hasOwnPrice(form) && (
          <MoneyField
            isCurrencyHidden
            label={texts.price}
            placeholder="0.00"
            {...textField(props, "price")}
          />
        )}
        {isBelowCost(form) && (
          <Notice variant="warning">
            El precio está por debajo del costo: pierdes en cada venta.
          </Notice>
        )}
        <MoneyField
          isCurrencyHidden
          label={texts.cost}
          placeholder="0.00"
          {...textField(props, "cost")}
        />
      </div>
      <StockField {...props} />
      <CodeField
        label="Código Barras"
        name="Código del producto"
        value={form.barcode}
        onChange={(barcode) => onChange({ barcode })}
      />
      <TextField
        label="Código de producto SUNAT"
        inputMode="numeric"
        placeholder="8 dígitos, opcional"
        value={form.sunatCode}
        onChange={(text) => onChange({ sunatCode: typedSunatCode(text) })}
        error={errors.sunatCode}
      />
    </div>
  );
}

/**
 * The chips, the text field and the proposal all write the same `category`, so the last one used
 * wins.
 */
function CategoryField(props: PriceFieldsProps) {
  const { form, onChange, categories, onManageCategories } = props;
  // Compared without outer spaces or case: " panes " lights up the chip "Panes". Accents still
  // count.
  const chosen = form.category.trim().toLowerCase();
  // The proposal compares exactly, apart from outer spaces. "panes" therefore lights up the chip
  // "Panes" and is still handed to the proposal, while "Panes" is not.
  const names = categories.map(({ name }) => name);
  return (
    <div className={styles.noted}>
      <FieldHeading title="Categoría *">
        <ActionButton
          label="Editar categorías"
          size="sm"
          variant="secondary"
          onClick={onManageCategories}
        />
      </FieldHeading>
      <div className={styles.chips}>
        {names.map((name) => (
          <FilterChip
            key={name}
            label={name}
            isActive={name.toLowerCase() === chosen}
            onClick={() => onChange({ category: name })}
          />
        ))}
      </div>
      <TextField
        label="Categoría"
        isLabelHidden
        placeholder="Escribe el nombre de la categoría..."
        {...textField(props, "category")}
      />
      {!names.includes(form.category.trim()) && (
        <CategoryProposal
          typed={form.category}
          categories={names}
          onUse={(category) => onChange({ category })}
        />
      )}
    </div>
  );
}

/**
 * Typing dollars leaves the price in soles alone; it is replaced only when the button is pressed.
 */
function DollarPrice(props: FieldsProps) {
  const { form, onChange } = props;
  const rate = exchangeRateOf(useSession().store);
  // Text such as "75.00" for "20" at a rate of 3.75, which can go straight into the form's price.
  // Without a price to convert it is undefined, and both the hint and the button disappear.
  const soles = dollarsInSoles(form.priceUsd, rate);
  return (
    <div className={styles.noted}>
      <MoneyField
        label="Precio Base en Dólares ($ USD)"
        currency="$"
        placeholder="0.00"
        {...textField(props, "priceUsd")}
        hint={soles && `≈ S/ ${soles} (TC: ${rate})`}
      />
      {soles && (
        <ActionButton
          label="Aplicar a Soles"
          size="sm"
          variant="secondary"
          onClick={() => onChange({ price: soles })}
        />
      )}
    </div>
  );
}

function StockField(props: FieldsProps) {
  const { form, subject } = props;
  const { product } = subject;
  const label = stockLabel(form.unit, takesOpeningStock(subject));
  // The only case in which the stock is an input. The decimal keyboard is offered just for what is
  // sold in parts, since pieces are counted in whole numbers.
  if (takesOpeningStock(subject)) {
    return (
      <NumberField
        label={label}
        countedIn={form.unit}
        inputMode={isSoldInParts(form) ? "decimal" : "numeric"}
        placeholder="0"
        {...textField(props, "stock")}
        hint="Lo que tienes hoy en tienda. Despues de guardar solo cambia con compras, ventas, traslados o inventariado."
      />
    );
  }
  // Here the stock is only shown. A stored product shows its amount with the unit; a new one shows
  // "0" whatever the form holds, because its stock comes in with the purchase.
  return (
    <TextField
      label={label}
      readOnly
      value={product ? `${form.stock} ${form.unit}` : "0"}
      hint={
        product ? "Para cambiarlo haz un inventariado." : "Entra con la recepcion de esta compra."
      }
    />
  );
}

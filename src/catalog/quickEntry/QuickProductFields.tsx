import { type RefObject, useId } from "react";
import { MoneyField, NumberField, TextField } from "#app/widgets/TextField";
import type { Product } from "#core/db/records/product";
import { BrandSelectField } from "../brands/BrandSelectField";
import { useCategoryManager } from "../categories/useCategoryManager";
import { CodeField } from "../productForm/CodeField";
import { QuickPhotoPicker } from "./QuickPhotoPicker";
import styles from "./QuickProductSheet.module.css";
import type { QuickProductDraft } from "./quickProductRules";
import type { QuickProductForm } from "./useQuickProductForm";

interface QuickProductFieldsProps {
  form: QuickProductForm;
  products: readonly Product[];
  /** The code is known already. */
  startsAtName: boolean;
  codeField: RefObject<HTMLInputElement | null>;
  nameField: RefObject<HTMLInputElement | null>;
}

export function QuickProductFields(props: QuickProductFieldsProps) {
  const { form, products, startsAtName, codeField, nameField } = props;
  const { draft, setField, errors } = form;
  const { usage } = useCategoryManager(products);
  const categoriesId = useId();
  const field = (name: keyof QuickProductDraft) => ({
    value: draft[name],
    onChange: (text: string) => setField(name, text),
    error: errors[name],
  });

  return (
    <>
      <CodeField
        label="Código de barras"
        placeholder="Escanea o escribe (opcional)"
        {...field("barcode")}
        field={codeField}
        startsFocused={!startsAtName}
        onDone={() => nameField.current?.focus()}
      />
      <TextField
        label="Nombre *"
        placeholder="Audífonos Bluetooth X200"
        ref={nameField}
        data-starts-focused={startsAtName || undefined}
        {...field("name")}
      />
      <div className={styles.pair}>
        <MoneyField
          isCurrencyHidden
          label="Precio S/ *"
          placeholder="0.00"
          {...field("price")}
          onFocus={form.seePrice}
        />
        <MoneyField isCurrencyHidden label="Costo S/" placeholder="0.00" {...field("costPrice")} />
        <NumberField
          label="Stock inicial"
          inputMode="numeric"
          placeholder="0"
          {...field("openingStock")}
        />
        <TextField
          label="Categoría"
          placeholder="General"
          list={categoriesId}
          {...field("category")}
        />
      </div>
      <datalist id={categoriesId}>
        {usage.map(({ name }) => (
          <option key={name} value={name} />
        ))}
      </datalist>
      <BrandSelectField
        value={draft.brand}
        onChange={(brand) => setField("brand", brand)}
        brands={form.brands}
        productName={draft.name}
      />
      <QuickPhotoPicker
        photo={draft.imageUrl}
        isCompressing={form.keepPhoto.isRunning}
        onPick={form.keepPhoto.run}
        onRemove={() => setField("imageUrl", "")}
      />
    </>
  );
}

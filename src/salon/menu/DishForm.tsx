import { useState } from "react";
import { FieldNote } from "#app/widgets/Field";
import { Notice } from "#app/widgets/Notice";
import { MoneyField, TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import { compressImageFile } from "#catalog/photos/compressImage";
import { OnlineImageSearchModal } from "#catalog/photos/OnlineImageSearchModal";
import { ProductPhotoSection } from "#catalog/photos/ProductPhotoSection";
import { SaleModeSection } from "#catalog/productForm/SaleModeSection";
import { type SaleMode, unitWord } from "#catalog/saleModeRules";
import type { Product } from "#core/db/records/product";
import { ConfigForm } from "../config/ConfigForm";
import { DishCategoryField } from "./DishCategoryField";
import { DishSizesEditor } from "./DishSizesEditor";
import { type DishFormState, dishFormOf, newDishForm, withSaleMode } from "./dishFormRules";
import { PromoSection } from "./PromoSection";
import { QuantityUnitPicker } from "./QuantityUnitPicker";
import type { MenuEditor } from "./useMenuEditor";

interface DishFormProps {
  /** Null for a new one. */
  dish: Product | null;
  categories: readonly string[];
  editor: MenuEditor;
}

const usualModes: readonly SaleMode[] = ["DIRECT", "SIZES"];

/** Creates a dish or changes one. It is filled when it opens, and saves only what was changed. */
export function DishForm({ dish, categories, editor }: DishFormProps) {
  const [opened] = useState(() => (dish ? dishFormOf(dish, categories) : newDishForm(categories)));
  const [form, setForm] = useState(opened);
  const [isSearchingPhoto, setIsSearchingPhoto] = useState(false);
  const change = (changes: Partial<DishFormState>) =>
    setForm((current) => ({ ...current, ...changes }));

  const keepPhoto = useAction(async (picture: Blob) => {
    const { dataUrl, sizeKb } = await compressImageFile(picture).catch((cause) => {
      throw new Error("No se pudo procesar la imagen. Intenta con otro archivo.", { cause });
    });
    change({ photo: dataUrl, photoSizeKb: sizeKb });
  });

  const { saleMode, unit } = form;
  return (
    <ConfigForm
      label="Plato"
      submitLabel={dish ? "Guardar plato" : "Crear plato"}
      error={editor.error}
      isBusy={editor.isBusy}
      canSubmit={!keepPhoto.isRunning}
      onSubmit={() => void editor.saveDish(opened, form, dish)}
      onCancel={editor.goList}
    >
      <TextField
        label="Nombre"
        maxLength={80}
        placeholder="Lomo saltado"
        value={form.name}
        onChange={(name) => change({ name })}
      />
      {saleMode !== "SIZES" && (
        <MoneyField
          label={saleMode === "QUANTITY" ? `Precio por ${unitWord(unit)}` : "Precio de venta"}
          placeholder="0.00"
          value={form.price}
          onChange={(price) => change({ price })}
        />
      )}
      <DishCategoryField
        value={form.category}
        categories={categories}
        onChange={(category) => change({ category })}
      />
      <FieldNote hint="Los platos no llevan stock: al vender no se descuenta inventario y las unidades vendidas se cuentan en Ventas." />
      <SaleModeSection
        value={saleMode}
        modes={opened.saleMode === "QUANTITY" ? undefined : usualModes}
        onChange={(mode) => setForm((current) => withSaleMode(current, mode))}
      >
        {saleMode === "SIZES" && (
          <DishSizesEditor rows={form.sizes} onChange={(sizes) => change({ sizes })} />
        )}
        {saleMode === "QUANTITY" && (
          <QuantityUnitPicker value={unit} onChange={(measure) => change({ unit: measure })} />
        )}
      </SaleModeSection>
      <PromoSection value={form.promo} onChange={(promo) => change({ promo })} />
      {keepPhoto.error && <Notice variant="danger">{keepPhoto.error}</Notice>}
      <ProductPhotoSection
        imageUrl={form.photo}
        imageSizeKb={form.photoSizeKb}
        isCompressing={keepPhoto.isRunning}
        productName={form.name}
        onImageBlob={(picture) => void keepPhoto.run(picture)}
        onRemoveImage={() => change({ photo: "", photoSizeKb: undefined })}
        onOpenOnlineSearch={() => setIsSearchingPhoto(true)}
      />
      {isSearchingPhoto && (
        <OnlineImageSearchModal
          productName={form.name}
          onClose={() => setIsSearchingPhoto(false)}
          onSelectImage={async (photo, photoSizeKb) => {
            keepPhoto.clearError();
            change({ photo, photoSizeKb });
          }}
        />
      )}
    </ConfigForm>
  );
}

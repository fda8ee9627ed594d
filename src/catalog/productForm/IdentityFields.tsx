import { useMemo, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ChoiceField } from "#app/widgets/ChoiceField";
import { SegmentedField } from "#app/widgets/MobileSegmented";
import { Notice } from "#app/widgets/Notice";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { TextField } from "#app/widgets/TextField";
import type { Action } from "#app/widgets/useAction";
import type { Product } from "#core/db/records/product";
import { SupplierFormModal } from "#purchasing/suppliers/SupplierFormModal";
import { useSupplierList } from "#purchasing/suppliers/useSupplierList";
import { BrandSelectField } from "../brands/BrandSelectField";
import { distinctBrands } from "../brands/brandRules";
import { OnlineImageSearchModal } from "../photos/OnlineImageSearchModal";
import { ProductPhotoSection } from "../photos/ProductPhotoSection";
import { namePlaceholderFor, unitOptionsFor } from "../productSuggestionRules";
import { type FieldsProps, textField } from "./fieldsProps";
import { MainSupplierSelect } from "./MainSupplierSelect";
import styles from "./ProductFormModal.module.css";
import { withUnit } from "./productFormRules";
import { unitTexts } from "./unitTextRules";

interface IdentityFieldsProps extends FieldsProps {
  products: readonly Product[];
  keepPhoto: Action<[picture: Blob]>;
}

/** What the product is, and where it comes from. */
export function IdentityFields(props: IdentityFieldsProps) {
  const { form, errors, onChange, products, keepPhoto } = props;
  const { store } = useSession();
  const { businessId, suppliers } = useSupplierList();
  const [isAddingSupplier, setIsAddingSupplier] = useState(false);
  const [isSearchingPhoto, setIsSearchingPhoto] = useState(false);
  const brands = useMemo(() => distinctBrands(products), [products]);
  const type = store?.businessType;

  return (
    <div className={styles.column}>
      <TextField
        label="Nombre del Producto *"
        placeholder={namePlaceholderFor(type)}
        {...textField(props, "name")}
      />
      <ProductPhotoSection
        imageUrl={form.photo}
        imageSizeKb={form.photoSizeKb}
        isCompressing={keepPhoto.isRunning}
        productName={form.name}
        onImageBlob={keepPhoto.run}
        onRemoveImage={() => {
          keepPhoto.clearError();
          onChange({ photo: "", photoSizeKb: undefined });
        }}
        onOpenOnlineSearch={() => setIsSearchingPhoto(true)}
      />
      {keepPhoto.error && <Notice variant="danger">{keepPhoto.error}</Notice>}
      {isSearchingPhoto && (
        <OnlineImageSearchModal
          productName={form.name}
          onClose={() => setIsSearchingPhoto(false)}
          onSelectImage={async (photo, photoSizeKb) => {
            keepPhoto.clearError();
            onChange({ photo, photoSizeKb });
          }}
        />
      )}
      <div className={styles.pair}>
        <BrandSelectField
          value={form.brand}
          onChange={(brand) => onChange({ brand })}
          brands={brands}
          productName={form.name}
        />
        <MainSupplierSelect
          value={form.supplierId}
          onChange={(supplierId) => onChange({ supplierId })}
          suppliers={suppliers}
          onRequestNew={() => setIsAddingSupplier(true)}
        />
      </div>
      <SupplierFormModal
        isOpen={isAddingSupplier}
        onClose={() => setIsAddingSupplier(false)}
        onSubmit={async (input) => {
          const { id } = await serviceRegistry.suppliers.save(businessId, input);
          onChange({ supplierId: id });
          setIsAddingSupplier(false);
        }}
      />
      {type === "FERRETERIA" && (
        <fieldset className={styles.box}>
          <legend>Detalles del producto (opcional)</legend>
          <TextField
            label="Medida"
            placeholder="ej: 1/2'' x 9m, 2x14 AWG, 42.5 kg..."
            {...textField(props, "technicalSpecs")}
          />
          <TextField
            label="Dónde está guardado"
            placeholder="ej: Pasillo 3, estante 2"
            {...textField(props, "location")}
          />
        </fieldset>
      )}
      <div className={styles.noted}>
        <SegmentedField
          label="Origen del Producto"
          options={[
            { value: "supplier", label: "Proveedor" },
            { value: "own", label: "Producción" },
          ]}
          value={form.isProducedInHouse ? "own" : "supplier"}
          onChange={(origin) => onChange({ isProducedInHouse: origin === "own" })}
        />
        <p>
          {form.isProducedInHouse
            ? "Elaboración propia en taller / cocina"
            : "Comprado a distribuidor / proveedor externo"}
        </p>
      </div>
      <div className={styles.noted}>
        <ChoiceField
          label="Unidad de Medida / Venta *"
          options={unitOptionsFor(type).map(({ id, label }) => ({ value: id, label, detail: id }))}
          value={form.unit}
          onChange={(unit) => onChange((current) => withUnit(current, unit))}
          layout="tiles"
        />
        {errors.unit && <Notice variant="danger">{errors.unit}</Notice>}
        <div>
          <StatusBadge variant="brand">{unitTexts(form.unit).badge}</StatusBadge>
        </div>
      </div>
    </div>
  );
}

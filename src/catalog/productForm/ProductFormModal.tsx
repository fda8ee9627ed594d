/*
 * Holds the state of the product form and saves it. What the product looked like on opening is
 * fixed once and serves as the baseline; the sections get the current form with one `change`
 * function that merges their edits into it. Saving validates, stores, reloads the lists, closes
 * and then reports a new product, in that order. Photo compression, the barcode scanner and the
 * category manager feed the same form from the side.
 */
import { Tag } from "lucide-react";
import { useMemo, useState } from "react";
import { useKeyboardWedgeScanner } from "#app/scanner/useKeyboardWedgeScanner";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { FormDialog } from "#app/widgets/FormDialog";
import { Notice } from "#app/widgets/Notice";
import { useAction } from "#app/widgets/useAction";
import type { Product } from "#core/db/records/product";
import { CategoryManagerDialog } from "../categories/CategoryManagerDialog";
import { useCategoryManager } from "../categories/useCategoryManager";
import { isSameName } from "../nameRules";
import { PublishPhotoButton } from "../packs/PublishPhotoButton";
import { compressImageFile } from "../photos/compressImage";
import type { ChangeForm, FieldsProps } from "./fieldsProps";
import { IdentityFields } from "./IdentityFields";
import { PriceFields } from "./PriceFields";
import styles from "./ProductFormModal.module.css";
import { codesOfOthers } from "./packagingDraftRules";
import {
  type FormSubject,
  formOfProduct,
  newProductForm,
  packagingErrors,
  productFormErrors,
  productPayloadOf,
  type QuickDraft,
} from "./productFormRules";
import { SaleOptions } from "./SaleOptions";

interface ProductFormModalProps extends EditorProps {
  isOpen: boolean;
}

/** Creates a product or changes one. It is filled when it opens, and never again while somebody types. */
export function ProductFormModal({ isOpen, ...props }: ProductFormModalProps) {
  // The key gives each product its own editor, so going from one to another starts with fresh
  // state. Closing unmounts the editor and drops what was typed.
  return isOpen && <ProductEditor key={props.productToEdit?.id ?? "new"} {...props} />;
}

interface EditorProps {
  /** The frame's list: its brands, codes and categories. */
  products: readonly Product[];
  /** Null for a new one. */
  productToEdit: Product | null;
  /** For a new one that a supplier is just bringing: the products screen decides in which ways it is sold. */
  isReceived?: boolean | undefined;
  /** What was already typed about a new product. */
  initialDraft?: QuickDraft | undefined;
  /**
   * Also called by the form itself after a successful save, not just when somebody cancels.
   */
  onClose: () => void;
  /** Also called when products moved to another category. */
  onSaved: () => Promise<void>;
  /** Once the product is in the lists and the form is closed. */
  onCreated?: ((product: Product) => void) | undefined;
}

function ProductEditor(props: EditorProps) {
  const { products, productToEdit, isReceived = false, onClose, onSaved } = props;
  const { storeId, store, user } = useSession();
  // State without a setter: the function runs on mount only, so a reload of `products` or a new
  // `productToEdit` object can't shift the baseline under the user.
  const [{ subject, opened }] = useState(() => {
    const type = store?.businessType;
    return {
      subject: { product: productToEdit, isReceived } satisfies FormSubject,
      opened: productToEdit
        ? formOfProduct(productToEdit, type)
        : newProductForm(props.initialDraft ?? {}, type, isReceived),
    };
  });
  // Starts as the very object in `opened`. The form counts as begun once the two are different
  // objects, so typing a letter and deleting it again still counts.
  const [form, setForm] = useState(opened);
  // Keeps an untouched form from opening full of errors. After the first try they are worked out
  // again on each render and go away as they are corrected.
  const [wasTried, setWasTried] = useState(false);
  const [isManagingCategories, setIsManagingCategories] = useState(false);
  // A rename in the dialog is also put into this form if it holds the old name; otherwise saving
  // would bring that name back.
  const categories = useCategoryManager(products);
  // Goes through all products, so it is kept until the list changes instead of being built on each
  // keystroke.
  const otherCodes = useMemo(() => codesOfOthers(products, subject.product), [products, subject]);
  const errors = wasTried ? productFormErrors(form, subject, otherCodes) : {};

  // A failed reload is logged and goes no further. Thrown inside `save`, it would pass for a
  // failed save although the product is stored.
  const showChanges = () => onSaved().catch((cause) => console.error("[productos]", cause));
  const save = useAction(async () => {
    setWasTried(true);
    // Checked anew because `errors` is still empty on the first try. Only the first message is
    // thrown, in the order of the keys: with category and price both missing, the one about the
    // category. Throwing here ends the action before anything is sent.
    const [problem] = Object.values(productFormErrors(form, subject, otherCodes));
    if (problem) throw new Error(problem);

    const { product } = subject;
    // An edit also sends the payload of the form as it was opened. Both go through the same
    // conversion, so a difference between them comes from an edit and not from rounding or
    // trimming. For a new product `productToEdit` is null.
    const saved = await serviceRegistry.inventory.saveProduct({
      productPayload: productPayloadOf(form, subject, products),
      productToEdit: product && {
        id: product.id,
        opened: productPayloadOf(opened, subject, products),
      },
      tenantId: storeId,
    });
    // The product is stored, whatever comes after: a form that stayed open would create it again.
    await showChanges();
    onClose();
    if (!product) props.onCreated?.(saved);
  }, "Error al guardar el producto en la base de datos.");

  // An action apart from `save`. While it runs the form can't be submitted, or the product would
  // be stored without the picture just chosen.
  const keepPhoto = useAction(async (picture: Blob) => {
    const { dataUrl, sizeKb } = await compressImageFile(picture).catch((cause) => {
      throw new Error("No se pudo procesar la imagen. Intenta con otro archivo.", { cause });
    });
    // `change` is declared further down, which works because this runs only after the render has
    // finished.
    change({ photo: dataUrl, photoSizeKb: sizeKb });
  });

  // Merges into the form as it is by then and not as this render saw it, so a scan and a keystroke
  // that come together both stay. Changes that depend on other fields come as a function for the
  // same reason.
  const change: ChangeForm = (changes) => {
    setForm((current) => ({
      ...current,
      ...(typeof changes === "function" ? changes(current) : changes),
    }));
    // The message of a failed save refers to the form before this edit.
    save.clearError();
  };

  // A scan fills in the product's own barcode, not that of a package. It is off while categories
  // are managed, when the form lies behind another dialog.
  useKeyboardWedgeScanner({
    enabled: !isManagingCategories,
    onScan: (barcode) => change({ barcode }),
  });

  const fields: FieldsProps = { form, subject, errors, onChange: change };
  return (
    <FormDialog
      title={productToEdit ? "Editar Producto / Precio" : "Nuevo Producto para la Venta"}
      icon={Tag}
      submitLabel={productToEdit ? "Guardar Cambios" : "Crear Producto"}
      canSubmit={!keepPhoto.isRunning}
      isBegun={form !== opened || props.initialDraft !== undefined}
      action={save}
      onClose={onClose}
      wide
      otherActions={user.role === "SUPERADMIN" && form.photo && <PublishPhotoButton {...form} />}
    >
      <div className={styles.columns}>
        <IdentityFields {...fields} products={products} keepPhoto={keepPhoto} />
        <PriceFields
          {...fields}
          categories={categories.usage}
          onManageCategories={() => setIsManagingCategories(true)}
        />
      </div>
      {isReceived ? (
        <Notice>Los empaques y sus precios se configuran en Productos y precios.</Notice>
      ) : (
        <SaleOptions
          {...fields}
          packagingErrors={wasTried ? packagingErrors(form, subject, otherCodes) : []}
        />
      )}
      {isManagingCategories && (
        <CategoryManagerDialog
          usage={categories.usage}
          onClose={() => setIsManagingCategories(false)}
          onMove={async (from, to) => {
            // If the move fails, the error goes to the dialog and nothing is reloaded. Once it has
            // worked, its result is returned even if the reload fails, since `showChanges` catches
            // that.
            const moved = await categories.moveCategory(from, to);
            await showChanges();
            return moved;
          }}
          onHide={categories.hideSuggestion}
          onRenamed={(from, to) =>
            setForm((current) =>
              isSameName(current.category, from) ? { ...current, category: to.trim() } : current,
            )
          }
        />
      )}
    </FormDialog>
  );
}

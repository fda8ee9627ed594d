import { Trash2 } from "lucide-react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ConfirmDialog } from "#app/widgets/ConfirmDialog";
import { showToast } from "#app/widgets/toasts";
import { useAction } from "#app/widgets/useAction";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { Product, RawMaterial } from "#core/db/records/product";
import { ProductFormModal } from "../productForm/ProductFormModal";
import { RawMaterialFormModal } from "../rawMaterialForm/RawMaterialFormModal";
import { deletionWarning } from "./stockTextRules";

/** What somebody is about to do. Without an item a form is for a new one. */
export type CatalogDialog =
  | { readonly kind: "PRODUCT"; readonly item: Product | null }
  | { readonly kind: "MATERIAL"; readonly item: RawMaterial | null }
  | { readonly kind: "DELETE_PRODUCT"; readonly item: Product; readonly question?: string }
  | { readonly kind: "DELETE_MATERIAL"; readonly item: RawMaterial };

/** The frame's lists of the store. */
export interface StoreCatalog {
  readonly products: readonly Product[];
  readonly rawMaterials: readonly RawMaterial[];
  /** Resolve once the lists hold what was stored. */
  readonly onRefreshProducts: () => Promise<void>;
  readonly onRefreshInventory: () => Promise<void>;
}

interface CatalogDialogsProps {
  dialog: CatalogDialog | null;
  store: StoreCatalog;
  onClose: () => void;
}

/** The forms of the catalogue, and its two questions. */
export function CatalogDialogs({ dialog, store, onClose }: CatalogDialogsProps) {
  const { onRefreshProducts, onRefreshInventory } = store;
  if (!dialog) return null;
  if (dialog.kind === "PRODUCT") {
    return (
      <ProductFormModal
        isOpen
        productToEdit={dialog.item}
        products={store.products}
        onClose={onClose}
        onSaved={onRefreshProducts}
        onCreated={({ name }) => showToast(`Producto creado: ${name}`)}
      />
    );
  }
  if (dialog.kind === "MATERIAL") {
    return (
      <RawMaterialFormModal
        materialToEdit={dialog.item}
        onClose={onClose}
        onSaved={onRefreshInventory}
        onCreated={({ name }) => showToast(`Insumo creado: ${name}`)}
      />
    );
  }
  const onDeleted = dialog.kind === "DELETE_PRODUCT" ? onRefreshProducts : onRefreshInventory;
  return <DeleteDialog dialog={dialog} onClose={onClose} onDeleted={onDeleted} />;
}

interface DeleteDialogProps {
  dialog: Extract<CatalogDialog, { kind: "DELETE_PRODUCT" | "DELETE_MATERIAL" }>;
  onClose: () => void;
  onDeleted: () => Promise<void>;
}

/** Also says why something can't be deleted: a product may be part of a combo. */
function DeleteDialog({ dialog, onClose, onDeleted }: DeleteDialogProps) {
  const { kind, item } = dialog;
  const { storeId } = useSession();
  const remove = useAction(async () => {
    const { inventory } = serviceRegistry;
    if (kind === "DELETE_PRODUCT") await inventory.deleteProduct(item.id, storeId);
    else await inventory.deleteRawMaterial(item.id, storeId);
    await onDeleted();
    onClose();
  });
  const isProduct = kind === "DELETE_PRODUCT";
  const orders = useLiveQuery(
    async () =>
      isProduct ? serviceRegistry.inventory.getOrdersBringing(item.id, storeId) : undefined,
    [isProduct, item.id, storeId],
  );
  const warning = deletionWarning(item, orders ?? []);
  const question = isProduct
    ? (dialog.question ?? `¿Esta seguro de eliminar el producto "${item.name}" del catalogo?`)
    : `¿Esta seguro de eliminar el insumo "${item.name}"?`;
  return (
    <ConfirmDialog
      title={isProduct ? "Eliminar producto" : "Eliminar insumo"}
      icon={Trash2}
      confirmLabel="Eliminar"
      isDanger
      action={remove}
      onClose={onClose}
    >
      <p>{question}</p>
      {warning && (
        <>
          <br />
          <p>
            <strong>{warning}</strong>
          </p>
        </>
      )}
    </ConfirmDialog>
  );
}

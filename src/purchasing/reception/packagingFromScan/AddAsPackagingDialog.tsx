/*
 * Asks for a product, a name and a number of units, and saves the given code as that of a new
 * packaging. The chosen product is kept as an id and looked up on each render, so the price shown
 * follows the products passed in. That price is only a preview: addPackagingToProduct works it out
 * again from the stored product. After saving, the dialog closes first, and then the caller gets
 * the product and the id of its new packaging.
 */
import { PackagePlus } from "lucide-react";
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { FieldGrid } from "#app/widgets/Field";
import { FormDialog } from "#app/widgets/FormDialog";
import { NumberField, TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import { moneyText, parseQuantityInput } from "#core/db/money/soles";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import { generateUuid } from "#core/uuid";
import { ItemSelect } from "../lineForm/ItemSelect";
import styles from "./AddAsPackagingDialog.module.css";
import { addPackagingToProduct } from "./addPackagingToProduct";
import { packagingSalePrice } from "./packagingPriceRules";

interface AddAsPackagingDialogProps {
  /** What stands on the box. */
  code: string;
  products: readonly Product[];
  onClose: () => void;
  /**
   * Called after onClose, with the product that already has the packaging.
   */
  onAdded: (product: Product, packagingId: string) => Promise<void>;
}

/** A code that nobody knew is that of a box of something that the store sells by the piece. */
export function AddAsPackagingDialog(props: AddAsPackagingDialogProps) {
  const { code, products, onClose, onAdded } = props;
  const { storeId } = useSession();
  // Products that may be sold in fractions can't be chosen. If no others are left, a message takes
  // the place of the fields and the form can't be submitted.
  const candidates = products.filter((product) => !product.allowFractionalSale);
  const [productId, setProductId] = useState<ProductId>();
  const [name, setName] = useState("Paquete");
  // Kept as typed. It is parsed for the preview on each render and once more on saving.
  const [units, setUnits] = useState("");
  // An id whose product is no longer among the candidates counts as no choice.
  const chosen = candidates.find(({ id }) => id === productId);
  // Undefined without a product or with units that can't be used, and then a dash is shown. A
  // product at 2.50 with 6 units gives 15.
  const price = chosen && packagingSalePrice(chosen.price, parseQuantityInput(units));

  const save = useAction(async () => {
    // canSubmit looks only at whether there are candidates, so the form can be sent before one is
    // chosen.
    if (!chosen) throw new Error("Elige el producto que trae este empaque.");
    // No price is set here, as addPackagingToProduct adds it. The id is made here because onAdded
    // needs it afterwards to name the new packaging.
    const packaging = {
      id: generateUuid(),
      name: name.trim(),
      unitsPerPackage: parseQuantityInput(units),
      barcode: code,
    };
    const { inventory } = serviceRegistry;
    const product = await addPackagingToProduct(inventory, storeId, chosen.id, packaging);
    // Reached only once the packaging is saved. If saving throws, onClose isn't called and what
    // was typed is still there.
    onClose();
    await onAdded(product, packaging.id);
  }, "No se pudo guardar el empaque en la base de datos.");

  return (
    <FormDialog
      title="Agregar como empaque"
      icon={PackagePlus}
      submitLabel="Guardar empaque"
      canSubmit={candidates.length > 0}
      action={save}
      onClose={onClose}
    >
      <p>Codigo {code}</p>
      {candidates.length === 0 ? (
        <p>No hay productos que admitan empaques en esta tienda.</p>
      ) : (
        <>
          <ItemSelect
            label="Producto"
            items={candidates}
            selected={chosen}
            onSelect={({ id }) => setProductId(id)}
          />
          <FieldGrid>
            <TextField label="Nombre" value={name} onChange={setName} />
            <NumberField
              label="Unidades"
              placeholder="6"
              inputMode="numeric"
              value={units}
              onChange={setUnits}
            />
          </FieldGrid>
          <p className={styles.price}>
            Precio de venta: <strong>{price === undefined ? "-" : moneyText(price)}</strong> (precio
            de la unidad por las unidades). Se cambia en Productos y precios.
          </p>
        </>
      )}
    </FormDialog>
  );
}

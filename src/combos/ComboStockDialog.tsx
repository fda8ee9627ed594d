/*
 * Asks how many packages of one combo to put together or take apart, and shows what that does to
 * the stock of each component. The typed text becomes a whole number, which is checked against a
 * limit that depends on the direction; submitting is possible just within it. On submit the combo
 * service moves the stock, then the lists are refreshed, and the dialog closes last.
 */
import { PackageMinus, PackagePlus } from "lucide-react";
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { FormDialog } from "#app/widgets/FormDialog";
import { NumberField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import { finiteOrZero, multiplyRounded } from "#core/db/money/numbers";
import { parseQuantityInput } from "#core/db/money/soles";
import type { Product } from "#core/db/records/product";
import { virtualComboAvailability } from "#stock/comboStockRules";
import styles from "./ComboStockDialog.module.css";
import type { ComboProduct } from "./comboListRules";

/** Packages are to be made, or taken apart. */
export interface PackTask {
  readonly combo: ComboProduct;
  readonly mode: "ASSEMBLE" | "DISASSEMBLE";
}

interface ComboStockDialogProps extends PackTask {
  products: readonly Product[];
  onMoved: () => Promise<void>;
  onClose: () => void;
}

export function ComboStockDialog({
  mode,
  products,
  onMoved,
  onClose,
  ...task
}: ComboStockDialogProps) {
  const { storeId, user } = useSession();
  const [typed, setTyped] = useState("1");
  const productsById = new Map(products.map((product) => [product.id, product]));
  const combo = productsById.get(task.combo.id) ?? task.combo; // sold meanwhile, perhaps
  // The quantities per package come from the combo as it was when the dialog opened, while the
  // stock figures come from the current product list.
  const { components } = task.combo.combo;
  const isAssembly = mode === "ASSEMBLE";
  // Assembly is limited by what the components in stock allow, disassembly by the packages that
  // already exist. With 2 packages made, 3 cannot be taken apart, however many components there
  // are.
  const limit = isAssembly
    ? virtualComboAvailability(components, productsById, combo.tenantId)
    : combo.currentStock;
  // Packages are whole: "2.7" counts as 2. Text that gives no finite number becomes 0, which fails
  // the check below and blocks the submit button.
  const amount = Math.floor(finiteOrZero(parseQuantityInput(typed)));
  const isValid = amount >= 1 && amount <= limit;

  const move = useAction(async () => {
    const { combos } = serviceRegistry;
    const packs = {
      tenantId: storeId,
      comboProductId: combo.id,
      quantity: amount,
      actorId: user.id,
    };
    await (isAssembly ? combos.assembleCombo(packs) : combos.disassembleCombo(packs));
    // The refresh is awaited before closing, so the screen behind has the new stock by then. If
    // the move or the refresh throws, the lines after it are skipped and the dialog stays open.
    await onMoved();
    onClose();
  }, "No se pudo completar la accion");

  return (
    <FormDialog
      title={isAssembly ? "Armar paquetes" : "Desarmar paquetes"}
      formName="Armar o desarmar"
      icon={isAssembly ? PackagePlus : PackageMinus}
      submitLabel={isAssembly ? "Armar" : "Desarmar"}
      canSubmit={isValid}
      action={move}
      onClose={onClose}
    >
      <p>
        {isAssembly
          ? `Salen del inventario los productos de cada paquete de "${combo.name}". Puedes armar hasta ${limit}.`
          : `Los productos vuelven al inventario. Hay ${combo.currentStock} paquetes armados.`}
      </p>
      <NumberField
        label="Cantidad de paquetes"
        inputMode="numeric"
        value={typed}
        onChange={setTyped}
      />
      <ul aria-label="Productos" className={styles.parts}>
        {components.map(({ productId, quantity }) => {
          const product = productsById.get(productId);
          // Shows 0 while the amount is not valid, so no impossible movement is displayed. With 2
          // units per package and 3 packages it shows 6.
          const units = multiplyRounded(quantity, isValid ? amount : 0, 3);
          return (
            <li key={productId}>
              <span>{product?.name ?? "Producto"}</span>
              <span>
                <strong>
                  {isAssembly ? "-" : "+"}
                  {units}
                </strong>{" "}
                (stock {product?.currentStock ?? 0})
              </span>
            </li>
          );
        })}
      </ul>
    </FormDialog>
  );
}

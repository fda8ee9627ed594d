import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useAction } from "#app/widgets/useAction";
import { listMenuCategories } from "#catalog/menuItemRules";
import { withOwnChanges } from "#core/changedFieldsRules";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import { generateUuid } from "#core/uuid";
import { type DishFormState, dishPayloadOf, validateDishForm } from "./dishFormRules";
import {
  type MenuComboForm,
  menuComboDefinition,
  menuComboFormOf,
  menuComboSku,
  validateMenuCombo,
} from "./menuComboRules";
import { manualCategoryMerge } from "./menuListRules";

/** The page that is open, with the product that it is about; null for a new one. */
export type MenuMode =
  | { readonly kind: "LIST" | "ADD" | "MERGE" }
  | { readonly kind: "DISH" | "COMBO"; readonly product: Product | null };

interface MenuEditorOptions {
  readonly products: readonly Product[];
  /** Dish categories, those that are usual included. */
  readonly dishCategories: readonly string[];
  /** Resolves once `products` holds what was stored. */
  readonly onProductsChanged: () => Promise<void>;
}

/** What can be done to the menu, one thing at a time. */
export function useMenuEditor(options: MenuEditorOptions) {
  const { products, dishCategories, onProductsChanged } = options;
  const { storeId, user } = useSession();
  const [mode, setMode] = useState<MenuMode>({ kind: "LIST" });
  const [search, setSearch] = useState("");
  const [lastId, setLastId] = useState<ProductId | null>(null);

  const action = useAction(async (operation: () => Promise<void>) => {
    await operation();
    await onProductsChanged();
    goList();
  }, "No se pudo guardar el cambio");
  const finish = action.run;

  function open(next: MenuMode) {
    action.clearError();
    if (next.kind === "LIST" || next.kind === "ADD") setSearch("");
    if (next.kind !== "LIST") setLastId("product" in next ? (next.product?.id ?? null) : null);
    setMode(next);
  }
  const goList = () => open({ kind: "LIST" });

  const saveDish = (opened: DishFormState, form: DishFormState, dish: Product | null) =>
    finish(async () => {
      const problem = validateDishForm(form);
      if (problem) throw new Error(problem);
      const categories = [...dishCategories, ...listMenuCategories(products)];
      const saved = await serviceRegistry.inventory.saveProduct({
        productPayload: dishPayloadOf(form, dish, categories),
        productToEdit: dish && { id: dish.id, opened: dishPayloadOf(opened, dish, categories) },
        tenantId: storeId,
      });
      setLastId(saved.id);
    });

  const saveCombo = (opened: MenuComboForm, form: MenuComboForm, combo: Product | null) =>
    finish(async () => {
      const problem = validateMenuCombo(form);
      if (problem) throw new Error(problem);
      const { combos } = serviceRegistry;
      const common = { tenantId: storeId, actorId: user.id, isMenuItem: true };
      if (!combo) {
        const sku = menuComboSku(form.name, generateUuid());
        const definition = menuComboDefinition(form);
        const saved = await combos.saveCombo({ ...common, ...definition, type: "VIRTUAL", sku });
        setLastId(saved.id);
        return;
      }
      await combos.editCombo(storeId, combo.id, (stored) => ({
        ...common,
        ...menuComboDefinition(withOwnChanges(opened, form, menuComboFormOf(stored))),
        productId: stored.id,
        type: stored.combo.type,
        sku: stored.combo.sku,
        barcode: stored.barcode,
      }));
    });

  async function setMenuFlag(productIds: readonly ProductId[], isMenuItem: boolean) {
    const updatedAt = new Date().toISOString();
    for (const id of productIds) {
      await serviceRegistry.inventory.updateProduct(id, { isMenuItem, updatedAt }, storeId);
    }
  }

  return {
    mode,
    /** The dish or combo whose form was open: there its list goes on. */
    lastId,
    search,
    setSearch,
    isBusy: action.isRunning,
    error: action.error,
    open,
    goList,
    saveDish,
    saveCombo,
    addToMenu: (productIds: readonly ProductId[]) =>
      finish(async () => {
        if (productIds.length === 0) throw new Error("Elige al menos un producto.");
        await setMenuFlag(productIds, true);
      }),
    async removeFromMenu({ id }: Product) {
      await setMenuFlag([id], false);
      await onProductsChanged();
    },
    mergeCategories: (first: string, second: string) =>
      finish(async () => {
        const merge = manualCategoryMerge(products, first, second);
        if (!merge) throw new Error("Elige dos categorías distintas.");
        const scope = { tenantId: storeId, storeId };
        await serviceRegistry.kitchenConfig.mergeCategories(scope, [merge]);
      }),
  };
}

export type MenuEditor = ReturnType<typeof useMenuEditor>;

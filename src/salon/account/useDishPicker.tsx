import { useState } from "react";
import { productSaleMode } from "#catalog/saleModeRules";
import type { Packaging, Product } from "#core/db/records/product";
import { questionsFor } from "../kitchen/modifierRules";
import { type SoldOutKey, soldOutSizeIds } from "../soldOut/soldOutRules";
import { DishOptionsDialog } from "./DishOptionsDialog";
import { canTakeKitchenNote } from "./kitchenNoteRules";
import type { OpenOrderState } from "./useOpenOrder";
import type { SalonMenu } from "./useSalonMenu";

interface Choice {
  readonly product: Product;
  readonly size?: Packaging | undefined;
  readonly quantity?: number | undefined;
}

/** Drinks go on the account at once; what a kitchen prepares can be asked for in many ways. */
export function useDishPicker(
  account: OpenOrderState,
  accountLabel: string,
  { menu, modifierGroups }: SalonMenu,
  soldOutIds: ReadonlySet<SoldOutKey>,
) {
  const [choice, setChoice] = useState<Choice | null>(null);
  const sizesOf = ({ product, size }: Choice): readonly Packaging[] =>
    !size && productSaleMode(product) === "SIZES" ? (product.packagings ?? []) : [];

  const questionsOf = (product: Product) =>
    questionsFor(modifierGroups, product, menu.productsById);

  function select(product: Product, size?: Packaging, quantity?: number) {
    if (!account.canAdd) return;
    const chosen: Choice = { product, size, quantity };
    const isAsked =
      sizesOf(chosen).length > 0 || questionsOf(product).length > 0 || canTakeKitchenNote(product);
    if (isAsked) setChoice(chosen);
    else void account.addProduct(chosen, menu);
  }

  const dialog = choice && (
    <DishOptionsDialog
      accountLabel={accountLabel}
      product={choice.product}
      sizes={sizesOf(choice)}
      soldOutSizeIds={soldOutSizeIds(choice.product, soldOutIds)}
      groups={questionsOf(choice.product)}
      canNote={!menu.onlyDishesToKitchen || canTakeKitchenNote(choice.product)}
      fixedQuantity={choice.quantity}
      onConfirm={({ size = choice.size, ...asked }) => {
        setChoice(null);
        void account.addProduct({ ...asked, product: choice.product, size }, menu);
      }}
      onClose={() => setChoice(null)}
    />
  );
  return { select, dialog };
}

import { useEffect, useEffectEvent, useState } from "react";
import { productSaleMode } from "#catalog/saleModeRules";
import type { Packaging, Product } from "#core/db/records/product";
import { questionsFor } from "../kitchen/modifierRules";
import { type SoldOutKey, soldOutSizeIds } from "../soldOut/soldOutRules";
import { DishOptionsDialog } from "./DishOptionsDialog";
import { canTakeKitchenNote } from "./kitchenNoteRules";
import type { ChosenProduct } from "./orderEntryRules";
import type { OpenOrderState } from "./useOpenOrder";
import type { SalonMenu } from "./useSalonMenu";

interface Choice {
  readonly product: Product;
  readonly size?: Packaging | undefined;
  readonly quantity?: number | undefined;
}

const closedText = "Esta cuenta ya se cerró: vuelve al salón y abre la mesa de nuevo.";

/** Drinks go on the account at once; what a kitchen prepares can be asked for in many ways. */
export function useDishPicker(
  account: OpenOrderState,
  accountLabel: string,
  { menu, modifierGroups, isLoaded }: SalonMenu,
  soldOutIds: ReadonlySet<SoldOutKey>,
) {
  /** One is asked for after the other. */
  const [asked, setAsked] = useState<readonly Choice[]>([]);
  /** A quick finger is there before the account and the kitchens are. */
  const [early, setEarly] = useState<readonly Choice[]>([]);
  const isReady = isLoaded && !account.isLoading;
  const sizesOf = ({ product, size }: Choice): readonly Packaging[] =>
    !size && productSaleMode(product) === "SIZES" ? (product.packagings ?? []) : [];

  const questionsOf = (product: Product) =>
    questionsFor(modifierGroups, product, menu.productsById);

  function select(product: Product, size?: Packaging, quantity?: number): undefined {
    const chosen: Choice = { product, size, quantity };
    if (isReady) take(chosen);
    else setEarly((current) => [...current, chosen]);
  }

  /** Another device can have charged the account meanwhile, or joined it with another one. */
  async function add(chosen: ChosenProduct) {
    if (account.canAdd) await account.addProduct(chosen, menu);
    else if (account.order && !account.isLive) {
      await account.attempt(() => Promise.reject(new Error(closedText)));
    }
  }

  function take(chosen: Choice) {
    const { product } = chosen;
    const isAsked =
      sizesOf(chosen).length > 0 || questionsOf(product).length > 0 || canTakeKitchenNote(product);
    if (isAsked && account.canAdd) setAsked((current) => [...current, chosen]);
    else void add(chosen);
  }

  const takeEarly = useEffectEvent(() => {
    early.forEach(take);
    setEarly([]);
  });
  useEffect(() => {
    if (isReady) takeEarly();
  }, [isReady]);

  const [choice] = asked;
  const askNext = () => setAsked(([_done, ...rest]) => rest);
  const dialog = choice && (
    <DishOptionsDialog
      key={asked.length}
      accountLabel={accountLabel}
      product={choice.product}
      sizes={sizesOf(choice)}
      soldOutSizeIds={soldOutSizeIds(choice.product, soldOutIds)}
      groups={questionsOf(choice.product)}
      canNote={!menu.onlyDishesToKitchen || canTakeKitchenNote(choice.product)}
      fixedQuantity={choice.quantity}
      onConfirm={({ size = choice.size, ...asked }) => {
        askNext();
        void add({ ...asked, product: choice.product, size });
      }}
      onClose={askNext}
    />
  );
  return { select, dialog };
}

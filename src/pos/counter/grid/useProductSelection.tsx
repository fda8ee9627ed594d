import { type ReactNode, useCallback, useLayoutEffect, useRef, useState } from "react";
import { productSaleMode, type SaleMode } from "#catalog/saleModeRules";
import type { ProductId } from "#core/db/records/ids";
import type { Packaging, Product } from "#core/db/records/product";
import { QuantityEntryDialog } from "./QuantityEntryDialog";
import { SizePickerDialog } from "./SizePickerDialog";

/** Says why nothing was added, where that is known at once. */
export type SelectProduct = (
  product: Product,
  packaging?: Packaging,
  quantity?: number,
) => string | undefined;

interface Question {
  readonly asks: Exclude<SaleMode, "DIRECT">;
  readonly product: Product;
}

/** Asks for the size or the quantity that a product needs, then hands the choice on. */
export function useProductSelection(onSelectProduct: SelectProduct, sizesHandledOutside = false) {
  const [question, setQuestion] = useState<Question | null>(null);
  const handOn = useRef(onSelectProduct);
  useLayoutEffect(() => {
    handOn.current = onSelectProduct;
  });

  // The same function for good: a card is drawn again only when its product changes.
  const select = useCallback<SelectProduct>(
    (product, packaging, quantity) => {
      const mode = productSaleMode(product);
      const asksSize = mode === "SIZES" && !packaging && !sizesHandledOutside;
      // How much of it is no question as long as it has no price.
      const asksQuantity = mode === "QUANTITY" && quantity === undefined && product.price > 0;
      if (asksSize || asksQuantity) {
        setQuestion({ asks: mode, product });
        return undefined;
      }
      return handOn.current(product, packaging, quantity);
    },
    [sizesHandledOutside],
  );

  /** The open question, if there is one. */
  function render(
    allowNegativeStock: boolean,
    reservedUnitsOf: (id: ProductId) => number,
  ): ReactNode {
    if (!question) return null;
    const { asks, product } = question;
    const close = () => setQuestion(null);

    if (asks === "QUANTITY") {
      return (
        <QuantityEntryDialog
          product={product}
          onClose={close}
          onConfirm={(quantity) => {
            close();
            onSelectProduct(product, undefined, Number(quantity));
          }}
        />
      );
    }
    return (
      <SizePickerDialog
        product={product}
        allowNegativeStock={allowNegativeStock}
        reservedUnits={reservedUnitsOf(product.id)}
        onClose={close}
        onPick={(size) => {
          close();
          onSelectProduct(product, size);
        }}
      />
    );
  }

  return { select, render };
}

import type { RefObject } from "react";
import { flushSync } from "react-dom";
import type { ScanResult } from "#app/scanner/scanRules";
import { findByBarcode } from "#catalog/productCodeRules";
import { useKeyboardWedgeScanner } from "#catalog/useKeyboardWedgeScanner";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { Reception } from "./useReception";

/** How somebody says what came: out of a list, or with the reader or the camera, whatever is on the screen. */
export function useItemChoice(
  reception: Reception,
  products: readonly Product[],
  card: RefObject<HTMLElement | null>,
) {
  /** How much of it is the next question. */
  function askQuantityAfter(choose: () => void): void {
    flushSync(choose);
    card.current?.querySelector<HTMLElement>("[name=quantity]")?.focus();
  }

  function chooseProduct(product: Product, packagingId?: string): void {
    askQuantityAfter(() => {
      reception.setReceptionType("PRODUCT");
      reception.handleSelectProduct(product, packagingId);
    });
  }

  function scan(code: string): ScanResult {
    const found = findByBarcode(products, code);
    if (found) {
      chooseProduct(found.product, found.packaging?.id);
      return { ok: true, message: `Agregado: ${found.product.name}` };
    }
    // What can be done with it stands below the search.
    reception.setReceptionType("PRODUCT");
    reception.setSearchProduct(code);
    return { ok: false, message: `El código ${code} no está en la tienda`, close: true };
  }
  useKeyboardWedgeScanner({ enabled: true, onScan: scan });

  return {
    chooseProduct,
    chooseMaterial: (material: RawMaterial) =>
      askQuantityAfter(() => reception.handleSelectMaterial(material)),
    scan,
  };
}

export type ItemChoice = ReturnType<typeof useItemChoice>;

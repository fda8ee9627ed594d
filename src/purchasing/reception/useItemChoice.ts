import { type RefObject, useMemo } from "react";
import { flushSync } from "react-dom";
import { scanBeep } from "#app/scanner/scanBeep";
import type { ScanResult } from "#app/scanner/scanRules";
import { useKeyboardWedgeScanner } from "#app/scanner/useKeyboardWedgeScanner";
import { buildBarcodeIndex, lookupBarcode } from "#catalog/barcodeIndexRules";
import type { Product, RawMaterial } from "#core/db/records/product";
import { begunLineText, type Reception } from "./useReception";

const refused: ScanResult = { ok: false, message: begunLineText, close: true };

/** How somebody says what came: out of a list, or with the reader or the camera, whatever is on the screen. */
export function useItemChoice(
  reception: Reception,
  products: readonly Product[],
  card: RefObject<HTMLElement | null>,
) {
  const barcodes = useMemo(() => buildBarcodeIndex(products), [products]);
  const findByCode = (code: string) => lookupBarcode(barcodes, code);

  /** How much of it is the next question, unless the line before it still has one. */
  function askQuantityAfter(choose: () => boolean): boolean {
    const isChosen = flushSync(choose);
    const find = (field: string) => card.current?.querySelector<HTMLElement>(field);
    if (isChosen) find("[name=quantity]")?.focus();
    else {
      // What is typed next is meant for the new item: it must not land in the line before.
      if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
      find("[aria-invalid]")?.scrollIntoView({ block: "nearest" });
    }
    return isChosen;
  }

  const chooseProduct = (product: Product, packagingId?: string): boolean =>
    askQuantityAfter(() => reception.handleSelectProduct(product, packagingId));

  function scan(code: string): ScanResult {
    const found = findByCode(code);
    if (found) {
      return chooseProduct(found.product, found.packaging?.id)
        ? { ok: true, message: `Agregado: ${found.product.name}` }
        : refused;
    }
    // What can be done with it stands below the search.
    if (!reception.setReceptionType("PRODUCT")) return refused;
    reception.setSearchProduct(code);
    const message = reception.comboTextOf(code) ?? `El código ${code} no está en la tienda`;
    return { ok: false, message, close: true };
  }
  useKeyboardWedgeScanner({
    enabled: true,
    onScan(code) {
      if (!scan(code).ok) scanBeep("error");
    },
  });

  return {
    chooseProduct,
    chooseMaterial: (material: RawMaterial) =>
      askQuantityAfter(() => reception.handleSelectMaterial(material)),
    findByCode,
    scan,
  };
}

export type ItemChoice = ReturnType<typeof useItemChoice>;

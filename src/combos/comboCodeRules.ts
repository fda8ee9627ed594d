import { barcodeVariants } from "#catalog/barcodeIndexRules";
import { barcodesInUse, trimOrEmpty } from "#catalog/productCodeRules";
import type { Product } from "#core/db/records/product";

/** A combo's own code as it is stored. */
export const comboSkuOf = (typed: string): string => typed.trim().toUpperCase();

export const hasComboSku = ({ combo }: Product, sku: string): boolean =>
  sku !== "" && combo?.sku.toUpperCase() === sku;

/** Whether the barcode reader would find this product, or one of its packagings, by the code. */
export function hasBarcode(product: Product, code: string | null): boolean {
  if (!code || !(product.barcode || product.packagings)) return false;
  const codes = barcodesInUse([product], "");
  return barcodeVariants(trimOrEmpty(code)).some((variant) => codes.has(variant));
}

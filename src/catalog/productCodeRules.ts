import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";

export const trimOrEmpty = (text: string | null | undefined): string => text?.trim() ?? "";

/** Readers, spreadsheets and people put blanks into codes; no code has any. */
export const withoutBlanks = (code: string | null | undefined): string =>
  (code ?? "").replace(/\s/g, "");

type CodedProduct = Pick<Product, "id" | "barcode" | "packagings">;

/** Every barcode that the other products and their packagings carry. A new product excludes "". */
export function barcodesInUse(
  products: readonly CodedProduct[],
  excludedProductId: ProductId,
): ReadonlySet<string> {
  const others = products.filter((product) => product.id !== excludedProductId);
  const codes = others.flatMap(({ barcode, packagings = [] }) =>
    [barcode, ...packagings.map((packaging) => packaging.barcode)].map(trimOrEmpty),
  );
  return new Set(codes.filter((code) => code !== ""));
}

/** No code is fine too. */
export const isValidSunatProductCode = (text: string | null | undefined): boolean =>
  /^([0-9]{8})?$/.test(withoutBlanks(text));

export const sunatProductCodeError = (text: string | null | undefined): string | undefined =>
  isValidSunatProductCode(text)
    ? undefined
    : "El codigo de producto SUNAT debe tener 8 digitos (catalogo 25).";

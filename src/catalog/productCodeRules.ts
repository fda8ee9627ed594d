import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";

export const trimOrEmpty = (text: string | null | undefined): string => text?.trim() ?? "";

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

export const normalizeSunatProductCode = (text: string | null | undefined): string =>
  (text ?? "").replace(/\s/g, "");

/** No code is fine too. */
export const isValidSunatProductCode = (text: string | null | undefined): boolean =>
  /^([0-9]{8})?$/.test(normalizeSunatProductCode(text));

export const sunatProductCodeError = (text: string | null | undefined): string | undefined =>
  isValidSunatProductCode(text)
    ? undefined
    : "El codigo de producto SUNAT debe tener 8 digitos (catalogo 25).";

import type { ProductId } from "#core/db/records/ids";
import type { Packaging, Product } from "#core/db/records/product";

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

/** Finds exactly this code; a product's own code goes before that of a packaging. */
export function findByBarcode(
  products: readonly Product[],
  code: string,
): { readonly product: Product; readonly packaging?: Packaging } | undefined {
  const wanted = code.trim();
  if (!wanted) return undefined;

  const owner = products.find((product) => trimOrEmpty(product.barcode) === wanted);
  if (owner) return { product: owner };

  for (const product of products) {
    const packaging = product.packagings?.find(({ barcode }) => trimOrEmpty(barcode) === wanted);
    if (packaging) return { product, packaging };
  }
  return undefined;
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

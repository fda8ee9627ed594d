import type { Product } from "#core/db/records/product";
import { type BarcodeIndex, buildBarcodeIndex, lookupBarcode } from "../barcodeIndexRules";
import { nameKey } from "../nameRules";
import { withoutBlanks } from "../productCodeRules";
import type { QuickProductDraft } from "./quickProductRules";

/** A product that the store has already, and what gives it away. */
export interface ProductDuplicate {
  readonly kind: "CODE" | "NAME";
  readonly product: Product;
}

/** Finds the product that somebody is about to create a second time. The first of the list keeps a code or a name. */
export class ProductDuplicateIndex {
  readonly #byCode: BarcodeIndex;
  readonly #byName = new Map<string, Product>();

  constructor(products: readonly Product[]) {
    this.#byCode = buildBarcodeIndex(products);
    for (const product of products) {
      const key = nameKey(product.name);
      if (!this.#byName.has(key)) this.#byName.set(key, product);
    }
  }

  byCode(code: string): Product | undefined {
    return lookupBarcode(this.#byCode, withoutBlanks(code))?.product;
  }

  find({
    barcode,
    name,
  }: Pick<QuickProductDraft, "barcode" | "name">): ProductDuplicate | undefined {
    const sameCode = this.byCode(barcode);
    if (sameCode) return { kind: "CODE", product: sameCode };
    const key = nameKey(name);
    const sameName = key ? this.#byName.get(key) : undefined;
    return sameName && { kind: "NAME", product: sameName };
  }
}

export const duplicateMessage = ({ kind, product }: ProductDuplicate): string =>
  kind === "CODE"
    ? `El codigo ya es de "${product.name}".`
    : `Ya existe "${product.name}" con ese nombre.`;

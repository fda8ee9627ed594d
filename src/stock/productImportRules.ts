import { nameKey } from "#catalog/nameRules";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";

/** What an import may fill in on a product that the store has already. */
type Completion = Partial<Pick<Product, "imageUrl" | "barcode" | "brand" | "supplierId">>;

export interface ProductMerge {
  readonly toInsert: readonly Product[];
  readonly completions: ReadonlyMap<ProductId, Completion>;
}

/**
 * Tells the new products of a list from those that the store has under the same id, code or name. These get only what
 * they lack: nothing that somebody entered is overwritten.
 */
export function mergeImportedProducts(
  existing: readonly Product[],
  incoming: readonly Product[],
): ProductMerge {
  const known = new KnownProducts(existing);
  const toInsert = new Map<ProductId, Product>();
  const completions = new Map<ProductId, Completion>();

  for (const product of incoming) {
    const match = known.find(product);
    if (!match) {
      const added = withCleanCode(product);
      toInsert.set(added.id, added);
      known.add(added);
    } else if (!toInsert.has(match.id)) {
      const done = completions.get(match.id);
      const missing = missingFields({ ...match, ...done }, product, known);
      if (Object.keys(missing).length > 0) completions.set(match.id, { ...done, ...missing });
      if (missing.barcode) known.addCode(missing.barcode, match);
    }
  }
  return { toInsert: [...toInsert.values()], completions };
}

/**
 * The products by id, by code and by name. Of two with the same code or name the later one is found; a box's code counts
 * where no product has it.
 */
class KnownProducts {
  readonly #byId = new Map<ProductId, Product>();
  readonly #byCode = new Map<string, Product>();
  readonly #byName = new Map<string, Product>();

  constructor(products: readonly Product[]) {
    for (const product of products) this.add(product);
  }

  add(product: Product): void {
    this.#byId.set(product.id, product);
    for (const { barcode } of product.packagings ?? []) {
      const code = stripWhitespace(barcode);
      if (!this.hasCode(code)) this.addCode(code, product);
    }
    this.addCode(stripWhitespace(product.barcode), product);
    this.#byName.set(nameKey(product.name), product);
  }

  addCode(code: string, product: Product): void {
    if (code) this.#byCode.set(code, product);
  }

  hasCode = (code: string): boolean => this.#byCode.has(code);

  find({ id, barcode, name }: Product): Product | undefined {
    const byCode = this.#byCode.get(stripWhitespace(barcode));
    return this.#byId.get(id) ?? byCode ?? this.#byName.get(nameKey(name));
  }
}

function missingFields(product: Product, incoming: Product, known: KnownProducts): Completion {
  const { imageUrl, brand, supplierId } = incoming;
  const barcode = stripWhitespace(incoming.barcode);
  return {
    ...(!product.imageUrl && imageUrl && { imageUrl }),
    ...(!product.barcode && barcode && !known.hasCode(barcode) && { barcode }),
    ...(!product.brand && brand && { brand }),
    ...(!product.supplierId && supplierId && { supplierId }),
  };
}

const withCleanCode = (product: Product): Product => ({
  ...product,
  barcode: stripWhitespace(product.barcode) || null,
});

/** Spreadsheets write codes in groups of digits. */
const stripWhitespace = (code: string | null | undefined): string =>
  (code ?? "").replace(/\s/g, "");

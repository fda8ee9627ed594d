/*
 * Adds a packaging to a product of a store and prices it by its units. The products are read
 * afresh, the new list of packagings is built and checked as a whole, and only then is it written,
 * so a refusal leaves the product as it was.
 */
import { validatePackagings } from "#catalog/packagingRules";
import { barcodesInUse } from "#catalog/productCodeRules";
import { productSaleMode } from "#catalog/saleModeRules";
import type { ProductId, TenantId } from "#core/db/records/ids";
import type { Packaging, Product } from "#core/db/records/product";
import type { InventoryService } from "#stock/inventoryService";
import { packagingSalePrice } from "./packagingPriceRules";

type Products = Pick<InventoryService, "getProducts" | "updateProduct">;

/** Gives a product another packaging, sold at the price of its units. Answers the product as it is then. */
export async function addPackagingToProduct(
  inventory: Products,
  storeId: TenantId,
  productId: ProductId,
  packaging: Omit<Packaging, "price">,
): Promise<Product> {
  // The whole store is read rather than one product, because the check below needs the barcodes in
  // use.
  const products = await inventory.getProducts(storeId);
  const product = products.find(({ id }) => id === productId);
  if (!product) throw new Error("El producto ya no existe en esta tienda.");

  // A price that can't be worked out becomes 0 and is left to the validation below.
  const price = packagingSalePrice(product.price, packaging.unitsPerPackage) ?? 0;
  const packagings = [...(product.packagings ?? []), { ...packaging, price }];
  // Set only for the validation: a product sold by sizes is checked as a menu item, but the flag
  // isn't written.
  const isMenuItem = product.isMenuItem || productSaleMode(product) === "SIZES";
  const [error, ...others] = validatePackagings(
    { ...product, packagings, isMenuItem },
    barcodesInUse(products, productId),
  );
  if (error) {
    // The complaint about a price needn't come first, so every message is searched for "precio".
    // Rewording those messages would break this.
    const lacksPrice = [error, ...others].some(({ message }) => message.includes("precio"));
    throw new Error(
      lacksPrice && !(product.price > 0)
        ? "El producto no tiene precio de venta; cargalo en Productos y precios."
        : error.message,
    );
  }
  const updatedAt = new Date().toISOString();
  await inventory.updateProduct(productId, { packagings, updatedAt }, storeId);
  return { ...product, packagings, updatedAt };
}

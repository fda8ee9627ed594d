import { centsToSoles } from "#core/db/money/cents";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { OrderLine, OrderLineId } from "#core/db/records/salon";
import type { CartLine } from "#pos/sales/cartRules";
import { lineAmountCents, lineUnitPriceCents } from "./orderLineRules";

/** A line of the checkout that pays a line of an account. */
export interface OrderCartLine extends CartLine {
  readonly lineId: OrderLineId;
}

/** The account's lines as the checkout takes them. Their sum is what `closeToSale` expects. */
export function orderLinesToCart(
  lines: readonly OrderLine[],
  products: readonly Product[],
): OrderCartLine[] {
  const byId = new Map<ProductId, Product>(products.map((product) => [product.id, product]));
  return lines.map((line) => {
    const product = byId.get(line.productId) ?? deletedProduct(line);
    if (product.tenantId && product.tenantId !== line.tenantId) {
      throw new Error(`El producto ${line.productId} es de otro negocio`);
    }
    const price = centsToSoles(lineUnitPriceCents(line));
    return {
      // What was ordered as a dish takes nothing out of stock, although it left the menu since.
      product: {
        ...product,
        name: `${product.name}${optionsText(line)}`,
        price,
        ...(line.isDish && { isMenuItem: true }),
      },
      quantity: line.quantity,
      subtotal: centsToSoles(lineAmountCents(line)),
      lineId: line.id,
      ...(line.packagingId &&
        line.packagingName && {
          packaging: {
            id: line.packagingId,
            name: line.packagingName,
            unitsPerPackage: line.unitsPerPackage ?? 1,
            price,
          },
        }),
    };
  });
}

const deletedText = "Producto eliminado";

/** Guests pay what they ate, whatever became of it. It has no stock any more. */
const deletedProduct = (line: OrderLine): Product => ({
  id: line.productId,
  tenantId: line.tenantId,
  name: line.productName ?? deletedText,
  ...{ category: "", price: 0, costPrice: 0, currentStock: 0, barcode: null, unit: "UND" },
  ...{ isProducedInHouse: false, isMenuItem: true, currency: "PEN" },
  createdAt: line.createdAt,
  updatedAt: line.createdAt,
});

/** What a dish is called today, or was when it was ordered. */
export const orderedProductName = (
  { productId, productName = deletedText }: Pick<OrderLine, "productId" | "productName">,
  productNames: ReadonlyMap<ProductId, string>,
): string => productNames.get(productId) ?? productName;

type NamedLine = Pick<OrderLine, "packagingName" | "modifiers">;

/** "Lomo saltado Grande (Extra huevo)" */
export const orderLineName = (productName: string, line: NamedLine): string =>
  `${lineNameWithPackaging(productName, line)}${optionsText(line)}`;

/** "Lomo saltado Grande" */
export const lineNameWithPackaging = (
  productName: string,
  { packagingName }: Pick<OrderLine, "packagingName">,
): string => (packagingName ? `${productName} ${packagingName}` : productName);

const optionsText = ({ modifiers }: Pick<OrderLine, "modifiers">): string =>
  modifiers.length > 0 ? ` (${modifiers.map(({ name }) => name).join(", ")})` : "";

import { centsToSoles, toCentsOrZero } from "#core/db/money/cents";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { SaleItem } from "#core/db/records/sale";
import type { ServiceLineId, ServiceOrder, ServiceOrderLine } from "#core/db/records/serviceOrder";
import type { CartLine } from "#pos/sales/cartRules";
import { lineUnitCostCents } from "../lines/partCostRules";
import { isInventoryLineKind, lineNetCents } from "../lines/serviceLineRules";
import { givenWarrantyDays } from "../orders/serviceDateRules";
import { describeServiceDevice } from "../orders/serviceOrderRules";

/** A line of the checkout that pays a line of a repair. */
export interface ServiceCartLine extends CartLine {
  readonly lineId: ServiceLineId;
}

/** What sale items name as their product. Labour and parts from outside are in no catalogue. */
export function saleProductIdForLine({ id, kind, productId }: ServiceOrderLine): ProductId {
  if (isInventoryLineKind(kind) && !productId) {
    throw new Error("El repuesto no tiene producto del inventario");
  }
  return productId ?? `servicio-${id}`;
}

/** "Mano de obra: cambio de pantalla" */
export function labourLineName(description: string): string {
  const text = description.trim();
  return /^mano de obra/i.test(text) ? text : `Mano de obra: ${text}`;
}

const saleLineName = ({ kind, description }: ServiceOrderLine): string =>
  kind === "LABOR" ? labourLineName(description) : description;

export function serviceLinesToCart(
  lines: readonly ServiceOrderLine[],
  products: readonly Product[],
): ServiceCartLine[] {
  const byId = new Map<ProductId, Product>(products.map((product) => [product.id, product]));
  return lines.map((line) => ({
    product: productOfLine(line, byId.get(line.productId ?? "")),
    quantity: line.quantity,
    subtotal: centsToSoles(lineNetCents(line)),
    ...(line.discountCents && { discount: centsToSoles(line.discountCents) }),
    lineId: line.id,
    ...(line.kind === "LABOR" && { isService: true }),
  }));
}

function productOfLine(line: ServiceOrderLine, product: Product | undefined): Product {
  const isFromStock = isInventoryLineKind(line.kind);
  const own = product?.tenantId === line.tenantId ? product : undefined;
  if (isFromStock && !own) throw new Error(`"${line.description}" ya no esta en el inventario`);
  const {
    packagings: _packagings,
    combo,
    isMenuItem: _dish,
    ...rest
  } = own ?? unlistedProduct(line);
  return {
    ...rest,
    name: saleLineName(line),
    price: centsToSoles(line.unitPriceCents),
    ...(isFromStock ? combo && { combo } : { isMenuItem: true }),
  };
}

/** For what is in no catalogue. */
export const unlistedProduct = (line: ServiceOrderLine): Product => ({
  id: saleProductIdForLine(line),
  tenantId: line.tenantId,
  name: line.description,
  category: "Servicios",
  price: centsToSoles(line.unitPriceCents),
  costPrice: centsToSoles(lineUnitCostCents(line)),
  currentStock: 0,
  barcode: null,
  isProducedInHouse: false,
  unit: "UND",
  currency: "PEN",
  createdAt: line.createdAt,
  updatedAt: line.updatedAt,
});

/** The items of the sale, each with its line. They must be the chosen lines, one by one. */
export function bindSaleItemsToLines(
  items: readonly SaleItem[],
  lines: readonly ServiceOrderLine[],
): SaleItem[] {
  if (items.length !== lines.length) {
    throw new Error("La venta no tiene las mismas lineas que el cobro");
  }
  return lines.map((line, place) => {
    const item = items[place];
    const isSame =
      item?.productId === saleProductIdForLine(line) &&
      item.quantity === line.quantity &&
      toCentsOrZero(item.subtotal) === lineNetCents(line) &&
      toCentsOrZero(item.discount ?? 0) === (line.discountCents ?? 0);
    if (!isSame)
      throw new Error(`La linea "${line.description}" de la venta no coincide con la orden`);
    const { noStock: _fromCart, ...rest } = item;
    return {
      ...rest,
      productName: saleLineName(line),
      serviceOrderLineId: line.id,
      ...(line.kind === "LABOR" && { isService: true }),
      ...(!isInventoryLineKind(line.kind) && { noStock: true }),
    };
  });
}

/** What receipts print of the repair. */
export function serviceOrderSaleFields(order: ServiceOrder) {
  const { device } = order;
  const warrantyDays = givenWarrantyDays(order);
  return {
    serviceOrderId: order.id,
    serviceOrderNumber: order.number,
    serviceDeviceLabel: describeServiceDevice(device),
    ...(device.imei && { serviceDeviceImei: device.imei }),
    ...(warrantyDays && { serviceWarrantyDays: warrantyDays }),
  };
}

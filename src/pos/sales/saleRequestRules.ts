import { checkPackagedSaleLine } from "#catalog/saleLineRules";
import { centsDifference, multiplySoles, sumSoles } from "#core/db/money/soles";
import type { TenantId } from "#core/db/records/ids";
import type { Sale, SaleItem } from "#core/db/records/sale";

/** A sale that is to be stored. */
export interface SaleTransactionRequest {
  /** Its number is a preview: the stored sale gets its own. Its shift is the one whose drawer took the money. */
  readonly sale: Sale;
  /** The store that is open on this device. */
  readonly tenantId: TenantId;
  /** Refuse the sale when the stock doesn't hold it; it does unless this is false. */
  readonly validateStock?: boolean | undefined;
  /** The operation number of a digital payment. */
  readonly referenceCode?: string | undefined;
}

/** Throws the first thing that is wrong with a request, before anything is written. */
export function validateSaleInput({ sale, tenantId }: SaleTransactionRequest): void {
  if (!tenantId.trim()) {
    throw new Error("Violacion de seguridad multi-tenant: tenantId invalido o ausente");
  }
  if (sale.tenantId !== tenantId) {
    throw new Error(
      "Violacion de seguridad multi-tenant: tenantId de la venta no coincide con la sesion activa",
    );
  }
  if (sale.items.length === 0) throw new Error("No se puede procesar una venta sin items");
  for (const item of sale.items) {
    const problem = checkSaleItem(item);
    if (problem) throw new Error(problem);
  }
}

function checkSaleItem(item: SaleItem): string | undefined {
  const { productId, quantity } = item;
  if (!productId.trim()) return "Item de venta invalido: productId requerido";
  if (!Number.isFinite(quantity) || quantity <= 0) {
    return `Cantidad invalida para el producto ${productId}: ${quantity}`;
  }
  const packagingProblem = checkPackagedSaleLine(item);
  if (packagingProblem) return packagingProblem;
  const discountProblem = checkLineDiscount(item);
  return discountProblem && `${discountProblem} (producto ${productId})`;
}

function checkLineDiscount(item: SaleItem): string | undefined {
  const { unitPrice, quantity, subtotal, discount } = item;
  if (discount === undefined) return undefined;
  if (!Number.isFinite(discount) || discount < 0) return `Descuento invalido: ${discount}`;

  const listAmount = multiplySoles(unitPrice, quantity);
  if (centsDifference(discount, listAmount) > 0) return "El descuento supera el precio de la linea";
  if (centsDifference(sumSoles([subtotal, discount]), listAmount) !== 0) {
    return "El descuento no cuadra con lo cobrado en la linea";
  }
  return undefined;
}

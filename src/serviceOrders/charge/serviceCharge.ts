import type { LocalDatabase } from "#core/db/localDatabase";
import { type Cents, formatCents, sumCents, toCents } from "#core/db/money/cents";
import type {
  ServiceLineId,
  ServiceOrder,
  ServiceOrderId,
  ServiceOrderLine,
} from "#core/db/records/serviceOrder";
import type { Scope } from "#core/db/scopeRules";
import { creditSaleTables } from "#customers/credit/creditSaleTransaction";
import { type SaleTransactionRequest, validateSaleInput } from "#pos/sales/saleRequestRules";
import type { StoredSale } from "#pos/sales/salesService";
import {
  isLineChargeable,
  lineNetCents,
  markLineCharged,
  serviceOrderTotals,
} from "../lines/serviceLineRules";
import { deliveredOrder } from "../orders/serviceDateRules";
import {
  buildServiceOrderEvent,
  loadServiceLines,
  loadServiceOrder,
  type ServiceActor,
  serviceOrderTables,
} from "../orders/serviceOrderRecords";
import { isClosedServiceStatus, isNotCancelledOrAbandoned } from "../orders/serviceStatusRules";
import { consumeFreeParts, deliveryTables } from "./deliveredParts";
import { bindSaleItemsToLines, serviceOrderSaleFields } from "./serviceCartRules";

export interface ServiceCharge {
  readonly scope: Scope;
  readonly orderId: ServiceOrderId;
  /** In the order of the sale's items. */
  readonly lineIds: readonly ServiceLineId[];
  readonly sale: SaleTransactionRequest;
  readonly actor: ServiceActor;
  /** The device stays in the workshop although everything is paid. */
  readonly keepInShop?: boolean | undefined;
}

export interface ServiceOrderWithLines {
  readonly order: ServiceOrder;
  readonly lines: readonly ServiceOrderLine[];
}

/** Stores the sale itself, inside the transaction of the charge. */
export type SaleRunner<Stored extends StoredSale> = (
  request: SaleTransactionRequest,
) => Promise<Stored>;

const chargeTables = [
  ...new Set([...creditSaleTables, ...serviceOrderTables, ...deliveryTables]),
] as const satisfies readonly (keyof LocalDatabase)[];

/**
 * Charges lines of an order: the sale, the marked lines and, once nothing is left to pay, the delivery. All of it is
 * stored, or nothing.
 */
export async function chargeServiceLines<Stored extends StoredSale>(
  db: LocalDatabase,
  runSale: SaleRunner<Stored>,
  { scope, orderId, lineIds, sale, actor, keepInShop }: ServiceCharge,
  isCredit: boolean,
): Promise<Stored & ServiceOrderWithLines> {
  validateSaleInput(sale);
  if (sale.tenantId !== scope.tenantId || sale.tenantId !== scope.storeId) {
    throw new Error(
      "Violacion de seguridad multi-tenant: la venta es de otro negocio que la orden",
    );
  }
  return db.transaction("rw", chargeTables, async () => {
    const order = await loadServiceOrder(db, scope, orderId);
    if (!isNotCancelledOrAbandoned(order.status)) {
      throw new Error("No se cobra una orden anulada o abandonada");
    }
    if (isCredit && sale.sale.customerId !== order.customerId) {
      throw new Error("El fiado debe ir al cliente de la orden");
    }
    const lines = await loadServiceLines(db, scope, orderId);
    const chosen = pickLinesToCharge(lines, lineIds);
    const amount = amountToCharge(chosen);
    if (toCents(sale.sale.totalAmount) !== amount) {
      throw new Error("El total de la venta no coincide con las lineas que cobra");
    }
    const stored = await runSale({
      ...sale,
      sale: {
        ...sale.sale,
        ...serviceOrderSaleFields(order),
        items: bindSaleItemsToLines(sale.sale.items, chosen),
      },
    });

    const charged = new Map(
      chosen.map((line) => [line.id, markLineCharged(line, stored.saleId, actor.now)]),
    );
    await db.serviceOrderLines.bulkPut([...charged.values()]);
    const payload = {
      saleId: stored.saleId,
      receipt: stored.receiptNumber,
      amount: formatCents(amount),
      lines: chosen.length,
      credit: isCredit,
    };
    await db.serviceOrderEvents.add(buildServiceOrderEvent(order, "CHARGE", actor, payload));
    const after = lines.map((line) => charged.get(line.id) ?? line);
    const delivered = keepInShop ? order : await deliverAfterCharge(db, order, after, actor);
    return { ...stored, order: delivered, lines: after };
  });
}

function pickLinesToCharge(
  lines: readonly ServiceOrderLine[],
  lineIds: readonly ServiceLineId[],
): ServiceOrderLine[] {
  if (lineIds.length === 0) throw new Error("Elige al menos una linea para cobrar");
  if (new Set(lineIds).size < lineIds.length) throw new Error("Una linea se repite en el cobro");
  return lineIds.map((lineId) => {
    const line = lines.find(({ id }) => id === lineId);
    if (!line || line.saleId || !isLineChargeable(line)) {
      throw new Error("Alguna linea ya fue cobrada, anulada o no es de esta orden");
    }
    if (lineNetCents(line) <= 0) {
      throw new Error(`"${line.description}" no tiene precio y no se cobra`);
    }
    return line;
  });
}

function amountToCharge(lines: readonly ServiceOrderLine[]): Cents {
  const amount = sumCents(lines.map(lineNetCents));
  if (amount <= 0) throw new Error("No hay monto que cobrar en las lineas elegidas");
  return amount;
}

/** Who paid everything takes his device along. */
async function deliverAfterCharge(
  db: LocalDatabase,
  order: ServiceOrder,
  lines: readonly ServiceOrderLine[],
  actor: ServiceActor,
): Promise<ServiceOrder> {
  if (isClosedServiceStatus(order.status) || serviceOrderTotals(lines).pending !== 0) return order;
  const { now } = actor;
  const closed = {
    status: "ENTREGADO",
    readyAt: order.readyAt ?? now,
    closedAt: now,
    statusAt: now,
    updatedAt: now,
  } as const;
  const delivered = deliveredOrder(order, { ...order, ...closed }, now);
  await db.serviceOrders.put(delivered);
  const freeParts = await consumeFreeParts(db, order, lines, actor);
  const payload = {
    from: order.status,
    to: delivered.status,
    byCharge: true,
    ...(freeParts > 0 && { freeParts }),
  };
  await db.serviceOrderEvents.add(buildServiceOrderEvent(order, "STATUS", actor, payload));
  return delivered;
}

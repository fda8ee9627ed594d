import type { CashMovement } from "#core/db/records/cashShift";
import type {
  ServiceOrder,
  ServiceOrderEvent,
  ServiceOrderLine,
} from "#core/db/records/serviceOrder";
import { doubleChargeWarnings } from "../charge/doubleChargeRules";
import { isReadyServiceStatus } from "../orders/serviceStatusRules";
import { doublePartPaymentWarnings, pendingPartPurchases } from "../outsideParts/partPurchaseRules";

interface KnownOfOrder {
  readonly order: ServiceOrder;
  readonly lines: readonly ServiceOrderLine[];
  readonly events: readonly ServiceOrderEvent[];
  readonly partMovements: readonly CashMovement[];
}

/** What somebody has to put right. */
export function orderWarnings({ order, lines, events, partMovements }: KnownOfOrder): string[] {
  const isBought = isReadyServiceStatus(order.status) || order.status === "ENTREGADO";
  return [
    ...doubleChargeWarnings(order, lines, events),
    ...doublePartPaymentWarnings(lines, partMovements),
    ...(isBought && pendingPartPurchases(lines).length > 0
      ? ["Falta marcar con qué pagaste un repuesto."]
      : []),
  ];
}

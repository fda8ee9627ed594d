import type {
  ServiceOrder,
  ServiceOrderEvent,
  ServiceOrderLine,
} from "#core/db/records/serviceOrder";
import { doubleChargeWarnings } from "../charge/doubleChargeRules";
import { isReadyServiceStatus } from "../orders/serviceStatusRules";
import { pendingPartPurchases } from "../outsideParts/partPurchaseRules";

interface KnownOfOrder {
  readonly order: ServiceOrder;
  readonly lines: readonly ServiceOrderLine[];
  readonly events: readonly ServiceOrderEvent[];
}

/** What somebody has to put right elsewhere. */
export function orderWarnings({ order, lines, events }: KnownOfOrder): string[] {
  const isBought = isReadyServiceStatus(order.status) || order.status === "ENTREGADO";
  return [
    ...doubleChargeWarnings(order, lines, events),
    ...(isBought && pendingPartPurchases(lines).length > 0
      ? ["Falta marcar con qué pagaste un repuesto."]
      : []),
  ];
}

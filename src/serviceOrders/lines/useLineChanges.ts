import { serviceRegistry } from "#app/serviceRegistry";
import { errorMessage } from "#app/widgets/errorMessage";
import { useAction } from "#app/widgets/useAction";
import type { CashShift } from "#core/db/records/cashShift";
import type { ServiceLineId, ServiceOrderId } from "#core/db/records/serviceOrder";
import type { PartPaymentChoice } from "../outsideParts/usePartPayment";
import { usePayPart } from "../outsideParts/usePayPart";
import type { Reasoned } from "../ReasonDialog";
import { useServiceActor } from "../useServiceActor";
import type { LineDiscounts } from "./serviceLineChangeRules";
import type { ServiceLineFields } from "./serviceLineRules";

/** Everything that happens to the lines of an order before they are charged. */
export function useLineChanges(orderId: ServiceOrderId, currentShift: CashShift | null) {
  const { serviceOrders } = serviceRegistry;
  const { scope, actor, author } = useServiceActor();
  const parts = usePayPart(currentShift);

  async function add(fields: ServiceLineFields, partPaidWith = fields.partPaidWith): Promise<void> {
    await serviceOrders.addLines(scope, orderId, [{ ...fields, partPaidWith, ...author() }]);
  }

  return {
    ...parts,
    /** What goes on after its dialog is closed. Its failure is told on the page. */
    later: useAction((change: () => Promise<void>) => change()),
    add,
    /** The drawer pays for what an order names: the line comes first, and stays when the money doesn't come. */
    async addFromDrawer(fields: ServiceLineFields, choice: PartPaymentChoice): Promise<void> {
      await add(fields, "PENDING");
      await parts.payPart(fields.id, choice).catch((cause: unknown) => {
        throw new Error(`La línea quedó guardada con "Aún no lo compro". ${errorMessage(cause)}`);
      });
    },
    async replace(lineId: ServiceLineId, fields: ServiceLineFields, given?: Reasoned) {
      const input = { ...fields, ...author() };
      await serviceOrders.replaceLine(scope, lineId, input, given?.reason, given?.authorizedBy);
    },
    async voidLine(lineId: ServiceLineId, given: Reasoned) {
      const { actorId: by, now: at } = actor();
      await serviceOrders.voidLine(scope, lineId, { by, at, ...given });
    },
    async discount(discounts: LineDiscounts, given?: Reasoned) {
      const { deviceId } = author();
      const discounting = { ...actor(), deviceId, ...given };
      await serviceOrders.discountLines(scope, orderId, discounts, discounting);
    },
  };
}

export type LineChanges = ReturnType<typeof useLineChanges>;

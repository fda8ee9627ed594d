/*
 * Joins the signed-in user, this device's shift and the choice made on screen into the calls of
 * the payment service. The actor is asked for anew in each call, so the time is that of the action
 * and not of the render. The service does the checks, and its errors reach the caller through the
 * awaited promises.
 */
import type { Authorization } from "#access/approvals/approvalRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import type { Cents } from "#core/db/money/cents";
import type { CashShift } from "#core/db/records/cashShift";
import type { UserId } from "#core/db/records/ids";
import type { ServiceLineId, ServiceOrderLine } from "#core/db/records/serviceOrder";
import type { Reasoned } from "../ReasonDialog";
import { useServiceActor } from "../useServiceActor";
import type { DrawerContext } from "./servicePartPaymentService";
import type { StrayPartPayment } from "./strayPaymentRules";
import type { PartPaymentChoice } from "./usePartPayment";

/** Pays parts from outside, and takes them back, with the drawer of this device where it is open. */
export function usePayPart(currentShift: CashShift | null) {
  const { servicePartPayments } = serviceRegistry;
  const { user } = useSession();
  const { scope, actor } = useServiceActor();

  // Passes the shift on even when it is null or closed; the service refuses it then. Refunds call
  // this without an authorization, which the service doesn't read for them.
  const drawer = (authorization?: Authorization): DrawerContext => ({
    shift: currentShift,
    cashierId: user.id,
    cashierName: user.name,
    cashierRole: user.role,
    authorization,
  });

  return {
    hasOpenShift: currentShift?.status === "OPEN",
    /** Without an amount it cost what the line says. */
    async payPart(
      lineId: ServiceLineId,
      choice: PartPaymentChoice,
      amountCents?: Cents,
      authorizedBy?: UserId,
    ) {
      const { paidWith, authorization } = choice;
      // Only cash needs the drawer, so a part paid otherwise can be recorded with no shift open.
      const cash = paidWith === "CASH_DRAWER" ? drawer(authorization) : undefined;
      await servicePartPayments.payOutsidePart(
        scope,
        lineId,
        { paidWith, amountCents, cash },
        { ...actor(), authorizedBy },
      );
    },
    /** Voids a part that the drawer paid. `isRecovered`: its money is back. */
    async voidPaidPart({ id }: ServiceOrderLine, isRecovered: boolean, given?: Reasoned) {
      const { actorId, now } = actor();
      // `given` is spread first, so the fields below win over any of the same name.
      await servicePartPayments.voidPaidOutsidePart(scope, id, {
        ...given,
        by: actorId,
        at: now,
        recovered: isRecovered,
        cash: isRecovered ? drawer() : undefined,
      });
    },
    async settleStrayPayment(payment: StrayPartPayment, isRecovered: boolean) {
      const { actorId: by, now: at } = actor();
      const cash = isRecovered ? drawer() : undefined;
      const answer = { by, at, recovered: isRecovered, cash };
      await servicePartPayments.settleStrayPayment(scope, payment, answer);
    },
  };
}

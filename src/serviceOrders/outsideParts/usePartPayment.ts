import { useState } from "react";
import type { Authorization } from "#access/approvals/approvalRules";
import { useCashierApprovalFlow } from "#access/approvals/flow/useCashierApprovalFlow";
import type { PartPaidWith } from "#core/db/records/serviceOrder";

/** How somebody paid a part that was bought outside. */
export interface PartPaymentChoice {
  readonly paidWith: PartPaidWith;
  /** Of a payment from the drawer, where an administrator has to allow it. */
  readonly authorization?: Authorization | undefined;
}

interface PartPaymentInput {
  readonly initial: PartPaidWith;
  /** This device has a drawer that is open. */
  readonly hasOpenShift: boolean;
  /** Off where nobody is asked how the part was paid. */
  readonly isAsked?: boolean;
}

/** The answer to "Lo pagaste con" while it is given, with the code that cash from the drawer may need. */
export function usePartPayment({ initial, hasOpenShift, isAsked = true }: PartPaymentInput) {
  const [paidWith, setPaidWith] = useState(initial);
  const flow = useCashierApprovalFlow({
    action: "CASH_WITHDRAWAL",
    prefersCode: true,
    enabled: isAsked,
  });

  return {
    paidWith,
    setPaidWith,
    hasOpenShift,
    flow,
    /** What was chosen. Fails with a sentence while something is missing. */
    choice(): PartPaymentChoice {
      if (paidWith !== "CASH_DRAWER") return { paidWith };
      if (!hasOpenShift) {
        throw new Error("Abre la caja en este equipo para pagar con efectivo del cajón");
      }
      if (flow.mode === "LOADING") throw new Error("Espera un momento y vuelve a intentar");
      return { paidWith, authorization: flow.authorization() };
    },
  };
}

export type PartPaymentEntry = ReturnType<typeof usePartPayment>;

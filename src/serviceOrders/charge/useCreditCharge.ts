/*
 * Charges an order to the customer's account, and decides whether that takes an approval code. The
 * hook compares the total with the money already left and paid, then with the credit limit. A
 * first attempt without a valid code only reveals the field and throws; a later one sends the code
 * along with the sale. The typed code and the flag that reveals its field live here, for the form
 * to show.
 */
import { useState } from "react";
import { isApprovalCode } from "#access/approvals/approvalRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { lookForNews } from "#app/sync/lookForNews";
import { useAction } from "#app/widgets/useAction";
import { centsToSoles, type Soles } from "#core/db/money/cents";
import { sumSoles } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import type { Customer } from "#core/db/records/customer";
import type { Sale } from "#core/db/records/sale";
import type { ServiceOrder } from "#core/db/records/serviceOrder";
import { buildCreditSaleRequest } from "#customers/credit/creditSaleRequest";
import { approvesCreditLimit, checkCreditLimit } from "#customers/credit/creditSaleRules";
import type { ServiceOrderDetailData } from "../detail/useServiceOrderDetail";
import { useServiceActor } from "../useServiceActor";
import type { ServiceCartLine } from "./serviceCartRules";

interface CreditChargeInput {
  readonly detail: ServiceOrderDetailData;
  /**
   * Both the line ids and the sale request are built from this one cart, so they cover the same
   * lines.
   */
  readonly cart: readonly ServiceCartLine[];
  readonly total: Soles;
  readonly keepInShop: boolean;
  readonly customers: readonly Customer[];
  readonly currentShift: CashShift | null;
  readonly onCharged: (sale: Sale, order: ServiceOrder) => void;
}

/** Lets the customer of an order owe what it costs. Beyond his limit a cashier needs an administrator's code. */
export function useCreditCharge(input: CreditChargeInput) {
  const { detail, cart, total, keepInShop, customers, currentShift, onCharged } = input;
  const { order, creditLedger } = detail;
  const { user, store, storeId } = useSession();
  const { scope, actor } = useServiceActor();
  const [code, setCode] = useState("");
  const [asksCode, setAsksCode] = useState(false);
  const customer = customers.find(({ id }) => id === order.customerId);
  // Without a ledger the balance stored on the customer stands in, and nothing counts as being in
  // his favour.
  const { balance, favorBalance } = creditLedger?.ledger ?? {
    balance: customer?.currentBalance ?? 0,
    favorBalance: 0,
  };
  // For a total of S/ 100, S/ 60 left before and S/ 40 paid now cover it, so no code is needed.
  // With S/ 20 paid now, 80 is below 100 and the limit decides. A missing customer gives false
  // here, but the charge itself refuses him.
  const needsCode = (paidNow: Soles) =>
    customer !== undefined &&
    !approvesCreditLimit(user.role) &&
    sumSoles([centsToSoles(detail.unappliedCents), paidNow]) < total &&
    !checkCreditLimit(customer.creditLimit, balance, total, sumSoles([favorBalance, paidNow]))
      .withinLimit;

  /** What was paid a moment ago isn't in the ledger of this page yet. */
  const charge = useAction(async (paidNow: Soles = 0) => {
    const isCodeNeeded = needsCode(paidNow);
    if (!currentShift) throw new Error("Abre un turno de caja para registrar el fiado.");
    if (!customer) {
      throw new Error("El cliente de la orden no está en Clientes: no se le puede fiar.");
    }
    if (isCodeNeeded && !isApprovalCode(code)) {
      setAsksCode(true);
      throw new Error("Pide el código de 4 dígitos a un administrador.");
    }
    await lookForNews();
    // Asked for only after the checks above have passed, so a refused attempt requests no number.
    const number = await serviceRegistry.sales.getNextCorrelative(storeId, "NOTA_VENTA");
    const charged = await serviceRegistry.serviceOrders.chargeToSale({
      scope,
      orderId: order.id,
      lineIds: cart.map(({ lineId }) => lineId),
      sale: buildCreditSaleRequest({
        ...number,
        tenantId: storeId,
        shiftId: currentShift.id,
        user,
        customer,
        cart,
        tenant: store,
      }),
      actor: actor(),
      keepInShop,
      credit: { actor: user, authorization: isCodeNeeded ? { kind: "CODE", code } : undefined },
    });
    // Reached only when the charge succeeded; after a failure the code stays typed for another
    // try.
    setCode("");
    onCharged(charged.sale, charged.order);
  });

  return {
    charge,
    /** Not before somebody wants to owe: most pay at once. */
    asksCode: asksCode && needsCode(0),
    code,
    setCode(text: string) {
      setCode(text);
      charge.clearError();
    },
  };
}

export type CreditCharge = ReturnType<typeof useCreditCharge>;

import { HandCoins } from "lucide-react";
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import { formatMoney } from "#core/db/money/cents";
import { CreditPaymentDialog } from "#customers/receivables/CreditPaymentDialog";
import type { ServiceCash } from "../detail/ServiceOrderDetail";
import type { ServiceOrderDetailData } from "../detail/useServiceOrderDetail";

interface OrderDebtProps {
  detail: ServiceOrderDetailData;
  cash: ServiceCash;
}

/** The customer took his repair on credit: whoever hands it over can take the money at once. */
export function OrderDebt({ detail, cash }: OrderDebtProps) {
  const { order, creditLedger, owedCents } = detail;
  const { isReadOnly } = useSession();
  const [isPaying, setIsPaying] = useState(false);
  if (!creditLedger || owedCents === 0) return null;
  return (
    <>
      <Notice
        variant="warning"
        action={
          cash.canUseCredit &&
          !isReadOnly && (
            <ActionButton
              label="Cobrar saldo"
              icon={HandCoins}
              variant="secondary"
              size="sm"
              onClick={() => setIsPaying(true)}
            />
          )
        }
      >
        {order.customerName} todavía debe {formatMoney(owedCents)} de esta orden.
      </Notice>
      {isPaying && (
        <CreditPaymentDialog
          debtor={creditLedger}
          hasShift={cash.currentShift !== null}
          mayActAsTill={cash.mayActAsTill}
          onPay={(payment) =>
            serviceRegistry.customers.recordCustomerPayment(payment, cash.currentShift)
          }
          onClose={() => setIsPaying(false)}
        />
      )}
    </>
  );
}
